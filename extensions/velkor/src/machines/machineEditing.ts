import { type ConnectionParameters, context, env } from '@velkor-desktop/api';
import { isVelkor6OrLater } from '../versions/engineFeatures.ts';
import type { MachineInfo } from './MachineInfo.ts';
import { VMTYPE } from './machineTypes.ts';

const MEBIBYTE = 2 ** 20;
const GIBIBYTE = 2 ** 30;

interface Property {
  /** Names the machines of which it can be changed; the when-clauses of the settings ask for it. */
  contextKey: string;
  isEditable(machine: Pick<MachineInfo, 'vmType'>, engineVersion: string | undefined): boolean;
  /** For `machine set`. */
  toArguments(value: unknown, machine: Pick<MachineInfo, 'vmType'>): string[];
}

const isHyperV = ({ vmType }: Pick<MachineInfo, 'vmType'>): boolean =>
  env.isWindows && vmType === VMTYPE.HYPERV;

/** What can be changed of a machine, by the id of its setting. */
const PROPERTIES = {
  'velkor.machine.memory': {
    contextKey: 'velkor.velkorMachineEditMemorySupported',
    isEditable: machine => env.isMac || isHyperV(machine),
    toArguments: (value, machine) => {
      // Hyper-V takes even numbers only.
      const step = isHyperV(machine) ? 2 : 1;
      return ['--memory', String(step * Math.floor(Number(value) / MEBIBYTE / step))];
    },
  },
  'velkor.machine.cpus': {
    contextKey: 'velkor.velkorMachineEditCPUSupported',
    isEditable: machine => env.isMac || isHyperV(machine),
    toArguments: value => ['--cpus', String(value)],
  },
  'velkor.machine.diskSize': {
    contextKey: 'velkor.velkorMachineEditDiskSizeSupported',
    isEditable: () => env.isMac,
    toArguments: value => ['--disk-size', String(Math.floor(Number(value) / GIBIBYTE))],
  },
  'velkor.machine.rootful': {
    contextKey: 'velkor.velkorMachineEditRootfulSupported',
    isEditable: () => !env.isLinux,
    toArguments: value => [`--rootful=${Boolean(value)}`],
  },
  'velkor.machine.importNativeCA': {
    contextKey: 'velkor.velkorMachineEditImportNativeCASupported',
    isEditable: (_, engineVersion) => isVelkor6OrLater(engineVersion),
    toArguments: value => [`--import-native-ca=${Boolean(value)}`],
  },
} satisfies Record<string, Property>;

export type EditableProperties = ReadonlyMap<string, Property>;

export function getEditableProperties(
  machine: Pick<MachineInfo, 'vmType'>,
  engineVersion: string | undefined,
): EditableProperties {
  const properties = Object.entries<Property>(PROPERTIES);
  return new Map(properties.filter(([, property]) => property.isEditable(machine, engineVersion)));
}

/** Tells each machine's form which fields it has, by the names of the machines. */
export function publishEditableProperties(editable: ReadonlyMap<string, EditableProperties>): void {
  for (const [key, { contextKey }] of Object.entries<Property>(PROPERTIES)) {
    const machines = [...editable].filter(([, properties]) => properties.has(key));
    context.setValue(
      contextKey,
      machines.map(([name]) => name),
    );
  }
}

/** None when the form holds nothing that can be changed of the machine. */
export function getEditArguments(
  machine: Pick<MachineInfo, 'vmType'>,
  parameters: ConnectionParameters,
  editable: EditableProperties,
): string[] {
  return Object.entries(parameters).flatMap(
    ([key, value]) => editable.get(key)?.toArguments(value, machine) ?? [],
  );
}
