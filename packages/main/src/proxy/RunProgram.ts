/** Runs a program of the operating system and gives what it prints. */
export type RunProgram = (program: string, args: string[]) => Promise<{ stdout: string }>;
