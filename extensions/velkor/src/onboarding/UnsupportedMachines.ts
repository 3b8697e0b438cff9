/*
 * Finds and removes what version 4 of the engine has left behind. There are two signs of it:
 * folders of QEMU machines on macOS, and a machine list over which the engine's program complains.
 * Removal first collects the folders and the old configuration files, asks the user about each
 * group, and only then deletes. From there on a failure doesn't stop the rest: the problems gather
 * in one array, which is shown at the end.
 */
import { existsSync } from 'node:fs';
import { readdir, readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { env, process, window } from '@velkor-desktop/api';
import { escapeMarkdown } from '@velkor-desktop/core-api/escapeMarkdown';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { whenFree } from '@velkor-desktop/system/whenFree';
import { appConfigDir, appHomeDir } from '../engine/engineFolders.ts';
import { stderrOf } from '../engine/stderrOf.ts';
import type { VelkorBinary } from '../engine/VelkorBinary.ts';
import { isIncompatibleMachineOutput } from '../machines/engineErrors.ts';
import { VMTYPE } from '../machines/machineTypes.ts';
import { shouldNotifyQemuMachinesWithV5 } from '../machines/shouldNotifyQemuMachinesWithV5.ts';
import type { VelkorMachines } from '../machines/VelkorMachines.ts';
import type { ExtensionNotifications } from '../notifications/ExtensionNotifications.ts';
import { isVelkor5OrLater } from '../versions/engineFeatures.ts';

/** Machines of version 4 of the engine, with which later versions can do nothing but complain. */
export class UnsupportedMachines {
  constructor(
    private readonly velkorBinary: Pick<VelkorBinary, 'getBinaryInfo'>,
    private readonly velkorMachines: Pick<VelkorMachines, 'getJSONMachineList'>,
    private readonly extensionNotifications: Pick<ExtensionNotifications, 'disposeNotification'>,
  ) {}

  /**
   * The folders are looked for first, which spares a call of the engine's program when they are
   * found.
   */
  async exist(): Promise<boolean> {
    const installed = await this.velkorBinary.getBinaryInfo();
    if (installed && shouldNotifyQemuMachinesWithV5(installed)) return true;
    return this.#areListed();
  }

  /** Resolves with whether the user wanted it. What can't be removed is told. */
  async remove(): Promise<boolean> {
    const problems: string[] = [];
    const isLater = isVelkor5OrLater((await this.velkorBinary.getBinaryInfo())?.version);
    const folders =
      isLater && env.isMac
        ? [appHomeDir(), appConfigDir()].map(folder => join(folder, 'machine', 'qemu')).filter(existsSync)
        : [];
    const question = 'Removing old unsupported provider Velkor machines';
    // Nothing is deleted before both questions are answered, so a no to the second one spares
    // these folders too.
    if (folders.length > 0 && !(await confirmRemoval(question))) return false;

    // The files are read only if the engine complains. Those that can't be read add to the
    // problems.
    const machines = isLater && (await this.#areListed()) ? await findOldMachines(problems) : [];
    const names = machines.map(({ name }) => name).join(', ');
    if (names && !(await confirmRemoval(`Removing old unsupported Velkor machines "${names}"`))) return false;

    // Turns a failure into a line of the final message, so that the next removal still gets its
    // turn.
    const attempt = async (what: string, removal: () => Promise<unknown>): Promise<void> => {
      try {
        await removal();
      } catch (error: unknown) {
        console.error('Error removing', what, error);
        problems.push(`Unable to remove the ${what}: ${messageOf(error)}`);
      }
    };
    for (const { name } of env.isWindows ? machines : []) {
      await attempt(`WSL machine ${name}`, async () => {
        // Both belong to one attempt and run in this order: the distribution is stopped before it
        // is unregistered, which deletes its data.
        await process.exec('wsl', ['--terminate', name]);
        await process.exec('wsl', ['--unregister', name]);
      });
    }
    const paths = [...folders, ...machines.map(({ path }) => path)];
    for (const path of paths) {
      // Recursive for the QEMU folders; the machines' paths are single files. Without force, a
      // path that has vanished counts as a problem.
      await attempt(`folder ${path}`, () => whenFree(() => rm(path, { recursive: true })));
    }
    // Withdrawn rather than silenced: the card about the set-up can be shown again if there is
    // still a reason.
    if (paths.length > 0) this.extensionNotifications.disposeNotification();
    if (problems.length > 0) {
      await window.showErrorMessage(
        `Error removing unsupported Velkor machines. ${escapeMarkdown(problems.join('\n'))}`,
      );
    }
    return true;
  }

  /** Whether the engine's program complains about them. */
  async #areListed(): Promise<boolean> {
    // The complaint can come with a list that resolves or in the error output of a command that
    // failed, so both ends lead to the same text.
    const complaints = await this.velkorMachines.getJSONMachineList().then(
      ({ error }) => error,
      (error: unknown) => stderrOf(error),
    );
    return isIncompatibleMachineOutput(complaints);
  }
}

async function confirmRemoval(removal: string): Promise<boolean> {
  const question = `${removal} will delete all of their data. Confirm approval?`;
  // A message closed without an answer counts as a no.
  return (await window.showWarningMessage(question, 'Yes', 'No')) === 'Yes';
}

/** Only a file that can be read tells that its machine is old; for others the user has to look. */
async function findOldMachines(problems: string[]): Promise<{ name: string; path: string }[]> {
  if (env.isLinux) return [];
  // The types of machines serve as names of folders here.
  const folder = join(appConfigDir(), 'machine', env.isMac ? VMTYPE.APPLEHV : VMTYPE.WSL);
  if (!existsSync(folder)) return [];
  const machines: { name: string; path: string }[] = [];
  for (const file of await readdir(folder)) {
    if (!file.endsWith('.json')) continue;
    const path = join(folder, file);
    try {
      const { GvProxy }: { GvProxy?: unknown } = JSON.parse(await readFile(path, 'utf-8'));
      const name = file.slice(0, -'.json'.length);
      // A missing or empty entry marks an old machine: '{}' and '{"GvProxy": ""}' do, an object
      // with a path doesn't. The name gets the prefix that WSL knows it by: 'foo.json' gives
      // 'velkor-foo', while 'velkor-machine-1.json' keeps its own.
      if (!GvProxy) machines.push({ name: name.startsWith('velkor') ? name : `velkor-${name}`, path });
    } catch (error: unknown) {
      console.error('Error reading machine file', file, error);
      // Not added to the machines, so a damaged file is told of but stays on the disk.
      problems.push(`Unable to read the machine file ${path}: ${messageOf(error)}`);
    }
  }
  return machines;
}
