/*
 * Turns the values of the creation form into one `machine init` command and runs it. The provider
 * is chosen first, because the limit on CPUs, the WSL check and the embedded image depend on it;
 * the engine's version then decides which arguments it understands. A telemetry record is filled
 * alongside the arguments and sent once, whether the command succeeds or fails. After a success
 * Rosetta is set up on a Mac, and then the onboarding context and the notification are brought up
 * to date.
 */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { arch } from 'node:process';
import {
  type CancellationToken,
  type ConnectionParameters,
  context,
  env,
  type Logger,
} from '@velkor-desktop/api';
import type { VelkorConfiguration } from '../configuration/VelkorConfiguration.ts';
import { execVelkor } from '../engine/execVelkor.ts';
import { queryVelkor } from '../engine/queryVelkor.ts';
import { stderrOf } from '../engine/stderrOf.ts';
import type { VelkorBinary } from '../engine/VelkorBinary.ts';
import type { ExtensionNotifications } from '../notifications/ExtensionNotifications.ts';
import type { WinPlatform } from '../platforms/WinPlatform.ts';
import { ROSETTA_ENABLE_FILE, type RosettaProvisioner } from '../rosetta/RosettaProvisioner.ts';
import type { MachineTelemetry, TelemetryRecord } from '../telemetry/MachineTelemetry.ts';
import {
  isPlaybookMachineInitSupported,
  isRootfulMachineInitSupported,
  isVelkor5OrLater,
  isVelkor6OrLater,
} from '../versions/engineFeatures.ts';
import { getProviderByLabel, VMTYPE } from './machineTypes.ts';

const MEBIBYTE = 2 ** 20;
const GIBIBYTE = 2 ** 30;
/** More can't be given to a machine that LibKrun runs. */
const MAXIMUM_LIBKRUN_CPUS = 8;

/** What the engine's program says, and how telemetry calls it. */
const ERROR_CODES = [
  ['VM already exists', 'ErrVMAlreadyExists'],
  ['VM already running or starting', 'ErrVMAlreadyRunning'],
  ['only one VM can be active at a time', 'ErrMultipleActiveVM'],
] as const;

/**
 * `kind` goes to telemetry in place of the path or address. `image` is absent for `default` alone,
 * and then the engine picks its own image.
 */
interface ImageChoice {
  kind: 'custom' | 'custom-url' | 'custom-registry' | 'embedded' | 'default';
  image?: string;
}

/** Makes machines from the values of the creation form. */
export class MachineCreation {
  constructor(
    private readonly velkorBinary: Pick<VelkorBinary, 'getBinaryInfo'>,
    private readonly winPlatform: Pick<
      WinPlatform,
      'wslVelkorVersionCheck' | 'isWSLEnabled' | 'isHyperVEnabled'
    >,
    private readonly velkorConfiguration: VelkorConfiguration,
    private readonly rosettaProvisioner: RosettaProvisioner,
    private readonly extensionNotifications: Pick<ExtensionNotifications, 'disposeNotification'>,
    private readonly telemetry: Pick<MachineTelemetry, 'sendTelemetryRecords'>,
    /** With the machine images that come with the application. */
    private readonly assetsFolder: string,
  ) {}

  /**
   * Rejects when WSL is refused or the engine fails, and then the context and the notification
   * stay as they were. The order of the pushes matters: the name is a positional argument after
   * the options, as in `--rootful dev --now`.
   */
  async createMachine(
    parameters: ConnectionParameters,
    logger?: Logger,
    token?: CancellationToken,
  ): Promise<void> {
    const form = new MachineForm(parameters);
    // Shared with the helpers, which add to this same object, so an early failure reports what was
    // gathered up to then.
    const record: TelemetryRecord = {};
    const provider = await this.#selectProvider(form);
    if (provider) record.provider = provider;
    const args = ['machine', 'init', ...getSizeArguments(form, provider, record)];
    // Undefined when no binary is found; the feature checks below take that as well, and the WSL
    // check and Rosetta are skipped.
    const version = (await this.velkorBinary.getBinaryInfo())?.version;
    if (env.isWindows && provider === VMTYPE.WSL && version) await this.#requireWSL(version, record);

    const { kind, image } = this.#chooseImage(form, provider, version);
    record.imagePath = kind;
    // The name of the option changed with version 5: 4.5.0 gets `--image-path p`, 5.3.0 gets
    // `--image p`.
    if (image) args.push(isVelkor5OrLater(version) ? '--image' : '--image-path', image);
    if (isPlaybookMachineInitSupported(version)) {
      args.push('--playbook', await this.velkorConfiguration.registryConfiguration.getPlaybookScriptPath());
    }
    // An unticked box must differ from a form without one. `rootful: false` gives a rootless
    // machine, while an absent value follows what the engine's version supports.
    const isRootful = form.has('rootful') ? form.flag('rootful') : isRootfulMachineInitSupported(version);
    if (isRootful) args.push('--rootful');
    Object.assign(record, { rootful: isRootful, rootless: !isRootful });
    if (form.flag('user-mode-networking')) {
      args.push('--user-mode-networking');
      record.userModeNetworking = true;
    }
    // A ticked box is dropped for engines before version 6, and telemetry records what was really
    // asked for.
    record.importNativeCA = form.flag('import-native-ca') && isVelkor6OrLater(version);
    if (record.importNativeCA) args.push('--import-native-ca');
    const name = form.text('name');
    if (name) args.push(name);
    Object.assign(record, { ...(name && { customName: name }), defaultName: !name });
    const start = form.flag('now');
    if (start) args.push('--now');
    record.start = start;

    await this.#init(args, provider, record, logger, token);
    // Comes after the creation, since it needs the machine. It logs its own failures, so the lines
    // below run regardless.
    if (env.isMac && version) await this.#setUpRosetta({ name, provider, version, start, logger });
    context.setValue('velkorMachineExists', true, 'onboarding');
    this.extensionNotifications.disposeNotification();
  }

  /**
   * A label wins over the Windows choice, and that one over detection. A Mac without a label wants
   * libkrun, but x64 takes applehv instead. Where a label or a Mac decides, the provider is also
   * written to the engine's settings; elsewhere it is just handed to the command. Undefined leaves
   * the choice to the engine.
   */
  async #selectProvider(form: MachineForm): Promise<string | undefined> {
    const label = form.text('provider');
    const windowsProvider = form.text('win.provider');
    if (!label && windowsProvider) return windowsProvider;
    if (!label && env.isWindows) {
      // A provider set in the environment wins, and Windows isn't asked at all.
      return process.env.CONTAINERS_MACHINE_PROVIDER ?? (await this.#findWindowsProvider());
    }
    if (!label && !env.isMac) return undefined;
    const wanted = label ? getProviderByLabel(label) : VMTYPE.LIBKRUN;
    const provider = arch === 'x64' ? VMTYPE.APPLEHV : wanted;
    await this.velkorConfiguration.updateMachineProviderSettings(provider);
    return provider;
  }

  /** The form offers a choice only where Windows has both. */
  async #findWindowsProvider(): Promise<string> {
    const { winPlatform } = this;
    // Hyper-V is asked about only when WSL is off. With both or neither the answer is WSL.
    const hasOnlyHyperV = !(await winPlatform.isWSLEnabled()) && (await winPlatform.isHyperVEnabled());
    return hasOnlyHyperV ? VMTYPE.HYPERV : VMTYPE.WSL;
  }

  async #requireWSL(version: string, record: TelemetryRecord): Promise<void> {
    const check = await this.winPlatform.wslVelkorVersionCheck.executeFor(version);
    if (check.successful) return;
    // Sent here because the throw keeps `#init`, which otherwise sends the record, from being
    // reached.
    this.telemetry.sendTelemetryRecords('velkor.machine.init', {
      ...record,
      errorCode: 'ErrUnsupportedWSLVersion',
    });
    throw new Error(`${check.description} ${check.docLinksDescription}`);
  }

  #chooseImage(form: MachineForm, provider: string | undefined, version: string | undefined): ImageChoice {
    const path = form.text('image');
    if (path) return { kind: 'custom', image: path };
    const uri = form.text('image-uri')?.trim();
    if (uri && /^https?:\/\//.test(uri)) return { kind: 'custom-url', image: uri };
    if (uri) return { kind: 'custom-registry', image: `docker://${uri}` };
    const embedded = join(this.assetsFolder, `velkor-image-${arch}.zst`);
    // Hyper-V and Linux don't get the embedded image; they fall through to the engine's default.
    const isUsable = env.isMac || (env.isWindows && provider === VMTYPE.WSL);
    if (isUsable && isVelkor5OrLater(version) && existsSync(embedded)) {
      return { kind: 'embedded', image: embedded };
    }
    return { kind: 'default' };
  }

  async #init(
    args: string[],
    provider: string | undefined,
    record: TelemetryRecord,
    logger?: Logger,
    token?: CancellationToken,
  ): Promise<void> {
    const start = performance.now();
    try {
      await execVelkor(args, provider, { logger, token });
    } catch (error: unknown) {
      const stderr = stderrOf(error) ?? '';
      // Without a match the empty list leaves `errorCode` undefined, and the record then carries
      // the error alone.
      const [, errorCode] = ERROR_CODES.find(([words]) => stderr.includes(words)) ?? [];
      Object.assign(record, { error, ...(errorCode && { errorCode }) });
      // Something thrown that isn't an Error gives empty texts, so stderr alone can still make the
      // message.
      const { name = '', message = '' } = error instanceof Error ? error : {};
      const text = withoutRepetition([name, message, stderr])
        .map(part => `${part}\n`)
        .join('');
      // The cause keeps the first error for callers that look deeper. With nothing to tell, that
      // error itself goes on.
      throw text ? new Error(text, { cause: error }) : error;
    } finally {
      // Runs after the catch block, so a failed creation is sent with its error and duration in
      // the same single record.
      record.duration = performance.now() - start;
      this.telemetry.sendTelemetryRecords('velkor.machine.init', record);
    }
  }

  /** The machine is there, with or without it. */
  async #setUpRosetta({ name, provider, version, start, logger }: RosettaSetUp): Promise<void> {
    try {
      // A machine the user wanted started is left to the provisioner, which restarts it. One that
      // should stay stopped is started just long enough to create the file.
      if (start) {
        const options = { logger };
        await this.rosettaProvisioner.provisionAndRestartForRosetta(name ?? '', provider, version, options);
      } else if (await this.rosettaProvisioner.needsRosettaEnableFile(version, provider)) {
        const machine = name ? [name] : [];
        await execVelkor(['machine', 'start', ...machine], provider, { logger });
        try {
          // The stop is in `finally` so that a failed ssh doesn't leave a machine running that the
          // user didn't ask to start.
          await queryVelkor(['machine', 'ssh', ...machine, `sudo touch ${ROSETTA_ENABLE_FILE}`], provider);
        } finally {
          await execVelkor(['machine', 'stop', ...machine], provider);
        }
      }
    } catch (error: unknown) {
      console.warn(`Failed to set up Rosetta enable file during machine creation: ${error}`);
    }
  }
}

interface RosettaSetUp {
  name: string | undefined;
  provider: string | undefined;
  version: string;
  start: boolean;
  logger: Logger | undefined;
}

/** The form's values by the ends of their settings' ids. */
class MachineForm {
  constructor(private readonly parameters: ConnectionParameters) {}

  /**
   * An explicit `false` counts as present, which `flag` alone couldn't tell from an absent value.
   */
  has(key: string): boolean {
    return this.#get(key) !== undefined;
  }

  /**
   * Empty texts and values of other types become undefined, so callers need a single check.
   */
  text(key: string): string | undefined {
    const value = this.#get(key);
    return typeof value === 'string' && value ? value : undefined;
  }

  /** The form sends a ticked box as `on`. */
  flag(key: string): boolean {
    return Boolean(this.#get(key));
  }

  /** A number, or the text of one. */
  bytes(key: string): number | undefined {
    // Zero, an empty text and anything that isn't a number become undefined, and the argument is
    // then left out.
    return Number(this.#get(key)) || undefined;
  }

  #get(key: string): unknown {
    return this.parameters[`velkor.factory.machine.${key}`];
  }
}

/**
 * Adds to `record` the sizes it turns into arguments. A size the form doesn't give is in neither,
 * and the engine's default holds.
 */
function getSizeArguments(
  form: MachineForm,
  provider: string | undefined,
  record: TelemetryRecord,
): string[] {
  const args: string[] = [];
  const wanted = form.text('cpus');
  if (wanted) {
    // With libkrun, `12` becomes `8`, in the arguments and in telemetry alike; other providers get
    // the number as typed.
    const isTooMany = provider === VMTYPE.LIBKRUN && Number.parseInt(wanted, 10) > MAXIMUM_LIBKRUN_CPUS;
    record.cpus = isTooMany ? String(MAXIMUM_LIBKRUN_CPUS) : wanted;
    args.push('--cpus', String(record.cpus));
  }
  const memory = form.bytes('memory');
  if (memory) {
    // Telemetry keeps the bytes, the engine gets MiB rounded to the nearest even number, with odd
    // ones going up: for 1001 MiB, (1001 + 1) / 2 is 501, which gives 1002.
    record.memory = memory;
    // Hyper-V takes even numbers only.
    args.push('--memory', String(2 * Math.floor((memory / MEBIBYTE + 1) / 2)));
  }
  const diskSize = form.bytes('diskSize');
  if (diskSize) {
    record.diskSize = diskSize;
    // Rounded down to whole GiB: 250e9 bytes are 232.8 GiB and become 232.
    args.push('--disk-size', String(Math.floor(diskSize / GIBIBYTE)));
  }
  return args;
}

/** Leaves out what another part says as well. */
function withoutRepetition(parts: string[]): string[] {
  // The set comes first because two equal parts don't rule each other out below and would both
  // stay. Of `failed: VM already exists` and `VM already exists` the longer one remains, and empty
  // parts go.
  return [...new Set(parts)].filter(
    part => part && !parts.some(other => other !== part && other.includes(part)),
  );
}
