import { context, env, type ProviderConnectionStatus } from '@velkor-desktop/api';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { queryVelkor } from '../engine/queryVelkor.ts';
import { stderrOf } from '../engine/stderrOf.ts';
import type { VelkorBinary } from '../engine/VelkorBinary.ts';
import { REFUSAL_HOLDS, type WinPlatform } from '../platforms/WinPlatform.ts';
import { isLibkrunSupported, isMachineListAllProvidersSupported } from '../versions/engineFeatures.ts';
import type { MachineInfo, MachineJSON } from './MachineInfo.ts';
import type { Machine, Machines } from './Machines.ts';
import { VMTYPE } from './machineTypes.ts';

export interface MachineJSONListOutput {
  list: MachineJSON[];
  /** What the engine's program complained about while it listed them. */
  error: string;
}

/** The machines in which engines run: as the engine's program lists them now, and as they were seen last. */
export class VelkorMachines implements Machines {
  /** By name, like the records. */
  readonly velkorMachinesStatuses = new Map<string, ProviderConnectionStatus>();
  readonly velkorMachinesInfo = new Map<string, MachineInfo>();
  #wslEnabled = false;
  #wslAndHypervEnabled = false;
  #hypervEnabled = Promise.resolve(false);
  #hypervHoldsUntil = 0;

  constructor(
    private readonly velkorBinary: Pick<VelkorBinary, 'getBinaryInfo'>,
    private readonly winPlatform: Pick<WinPlatform, 'isWSLEnabled' | 'isHyperVEnabled'>,
  ) {}

  /** As the last listing found it. */
  get wslEnabled(): boolean {
    return this.#wslEnabled;
  }

  /** The machines of every provider that this system has. */
  async getJSONMachineList(): Promise<MachineJSONListOutput> {
    const version = (await this.velkorBinary.getBinaryInfo())?.version;
    const platforms = this.#findPlatforms();
    if (isMachineListAllProvidersSupported(version)) {
      // The first answer of Windows takes seconds.
      platforms.catch((error: unknown) => console.error('Unable to tell what can run machines', error));
      return getJSONMachineListByProvider();
    }

    const hypervEnabled = await platforms;
    const providers: (string | undefined)[] = [
      ...(isLibkrunSupported(version) ? [VMTYPE.APPLEHV, VMTYPE.LIBKRUN] : []),
      ...(this.#wslEnabled ? [VMTYPE.WSL] : []),
      ...(hypervEnabled ? [VMTYPE.HYPERV] : []),
    ];
    if (providers.length === 0) providers.push(undefined);
    const output: MachineJSONListOutput = { list: [], error: '' };
    for (const provider of providers) {
      try {
        const { list, error } = await getJSONMachineListByProvider(provider);
        output.list.push(...list);
        output.error += `${error}\n`;
      } catch (error: unknown) {
        output.error += `${stderrOf(error) ?? messageOf(error)}\n`;
      }
    }
    return output;
  }

  /** Notes what Windows has for machines, and resolves with whether Hyper-V is among it. */
  async #findPlatforms(): Promise<boolean> {
    this.#wslEnabled = await this.winPlatform.isWSLEnabled();
    const hypervEnabled = await this.#isHyperVEnabled();
    this.updateWSLHyperVEnabledContextValue(this.#wslEnabled && hypervEnabled);
    if (hypervEnabled) updateSizeContextValues(true);
    return hypervEnabled;
  }

  #isHyperVEnabled(): Promise<boolean> {
    if (performance.now() >= this.#hypervHoldsUntil) this.#hypervEnabled = this.#askForHyperV();
    return this.#hypervEnabled;
  }

  /** A yes stays one: fields that the creation form has shown mustn't go with an answer that was missed. */
  async #askForHyperV(): Promise<boolean> {
    this.#hypervHoldsUntil = Number.POSITIVE_INFINITY;
    let isEnabled = false;
    try {
      isEnabled = await this.winPlatform.isHyperVEnabled();
      return isEnabled;
    } finally {
      if (!isEnabled) this.#hypervHoldsUntil = performance.now() + REFUSAL_HOLDS;
    }
  }

  async findRunningMachine(): Promise<MachineJSON | undefined> {
    const { list } = await this.getJSONMachineList();
    return list.find(({ Running }) => Running);
  }

  /** Tells the creation form whether there is a choice between the two. */
  updateWSLHyperVEnabledContextValue(value: boolean): void {
    if (value === this.#wslAndHypervEnabled) return;
    this.#wslAndHypervEnabled = value;
    context.setValue('velkor.wslHypervEnabled', value);
  }

  /** Tells the creation form whether the size of a machine can be chosen here. */
  async calcVelkorMachineSetting(): Promise<void> {
    updateSizeContextValues(!env.isWindows || (await this.winPlatform.isHyperVEnabled()));
  }

  async list(): Promise<Machine[]> {
    return (await this.getJSONMachineList()).list;
  }

  async run({ Name, VMType }: Machine, command: string): Promise<string> {
    return (await queryVelkor(['machine', 'ssh', Name, command], VMType)).stdout;
  }
}

function updateSizeContextValues(isSupported: boolean): void {
  context.setValue('velkor.velkorMachineCpuSupported', isSupported);
  context.setValue('velkor.velkorMachineMemorySupported', isSupported);
  context.setValue('velkor.velkorMachineDiskSupported', isSupported);
}

async function getJSONMachineListByProvider(
  containerMachineProvider?: string,
): Promise<MachineJSONListOutput> {
  const { stdout, stderr } = await queryVelkor(
    ['machine', 'list', '--format', 'json'],
    containerMachineProvider,
  );
  const list: unknown = JSON.parse(stdout);
  if (!Array.isArray(list)) throw new Error(`The engine's program listed no machines, but ${stdout}`);
  return { list, error: stderr };
}
