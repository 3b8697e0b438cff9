/** A command that prints twenty megabytes in long lines and stays. */
export const PRINT_MUCH = ['sh', '-c', `yes ${'x'.repeat(1000)} | head -c 20000000; sleep 1000`];
