/** For `kind` to use engines of the type. */
export function getKindEnvironment(engineType: string): Record<string, string> {
  return {
    ...(engineType === 'velkor' && { KIND_EXPERIMENTAL_PROVIDER: 'velkor' }),
    // A sandboxed application would otherwise look where the system does by default.
    PATH: process.env.PATH ?? '',
  };
}
