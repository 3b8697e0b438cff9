/** What runs a machine, as the engine's program names it. */
export const VMTYPE = {
  WSL: 'wsl',
  HYPERV: 'hyperv',
  APPLEHV: 'applehv',
  LIBKRUN: 'libkrun',
  QEMU: 'qemu',
} as const;

const LABELS = new Map<string, string>([
  [VMTYPE.WSL, 'WSL'],
  [VMTYPE.HYPERV, 'Hyper-V'],
  [VMTYPE.APPLEHV, 'Apple HyperVisor'],
  [VMTYPE.LIBKRUN, 'default GPU enabled (LibKrun)'],
  [VMTYPE.QEMU, 'QEMU'],
]);

/** Other texts stay as they are, here and below. */
export function getProviderLabel(type: string): string {
  return LABELS.get(type) ?? type;
}

export function getProviderByLabel(label: string): string {
  return [...LABELS].find(([, known]) => known === label)?.[0] ?? label;
}
