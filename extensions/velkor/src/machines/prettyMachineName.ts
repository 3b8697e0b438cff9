const PREFIX = 'velkor-machine-';

/** The name that the user sees of a machine. */
export function prettyMachineName(machineName: string): string {
  if (!machineName.startsWith(PREFIX)) return machineName;
  const rest = machineName.slice(PREFIX.length);
  return rest === 'default' ? 'Velkor Machine' : `Velkor Machine ${rest}`;
}
