/** The named pipe on which the engine in a machine answers on Windows. */
export function calcPipeName(machineName: string): string {
  return `//./pipe/${machineName.startsWith('velkor') ? '' : 'velkor-'}${machineName}`;
}
