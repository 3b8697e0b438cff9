/*
 * Compares the first running machine with the one that a terminal's commands go to, and asks the
 * user where they differ. If the names match, what remains to check is whether a rootful machine
 * is reached through its rootful connection; if not, the machine itself is offered as the default.
 * Both ways end in the same engine command, which sets the default connection. What the user has
 * refused is kept in the instance, so repeated checks have to go through the same one.
 */
import { window } from '@velkor-desktop/api';
import { escapeMarkdown } from '@velkor-desktop/core-api/escapeMarkdown';
import { execVelkor } from '../engine/execVelkor.ts';
import type { MachineJSON } from './MachineInfo.ts';
import { getDefaultConnection, isRootfulMachine } from './machineQueries.ts';

/** A machine's second connection, to the engine that has the rights of `root`. */
const ROOTFUL_SUFFIX = '-root';

/**
 * Offers to send the commands of a terminal to the machine that runs, when they would go elsewhere. The user can have either
 * question not asked again until the application's next start.
 */
export class DefaultMachineCheck {
  #defaultConnectionNotify = true;
  #defaultMachineNotify = true;
  /**
   * True while a check is under way, which includes an open question. A call that comes meanwhile
   * is dropped, not queued.
   */
  #isAsking = false;

  async checkDefaultMachine(machines: MachineJSON[]): Promise<void> {
    const running = machines.find(({ Running }) => Running);
    if (!running || this.#isAsking) return;
    // Nothing is awaited between the test and this line, so two calls can't both get past it.
    this.#isAsking = true;
    try {
      const defaultName = await findDefaultMachine(machines);
      if (running.Name === defaultName) {
        await this.#checkConnection(running);
      } else {
        await this.#checkMachine(
          running,
          machines.find(({ Name }) => Name === defaultName),
        );
      }
    } finally {
      // Without this, a failed query would keep all later checks from running.
      this.#isAsking = false;
    }
  }

  /** The machine has the rights of `root`, but commands reach its other engine. */
  async #checkConnection(running: MachineJSON): Promise<void> {
    if (!this.#defaultConnectionNotify) return;
    const connection = await getDefaultConnection();
    // The machine is inspected only if the connection lacks the suffix. Having no default
    // connection counts as lacking it.
    if (connection?.Name.endsWith(ROOTFUL_SUFFIX) || !(await isRootfulMachine(running))) return;
    const { Name } = running;
    const answer = await window.showInformationMessage(
      `Rootful Velkor Machine '${Name}' does not match default connection. This will cause velkor CLI errors while trying to connect to '${Name}'. Do you want to update the default connection?`,
      'Yes',
      'Ignore',
      'Cancel',
    );
    if (answer === 'Yes') await setDefaultConnection(running, true);
    else if (answer === 'Ignore') this.#defaultConnectionNotify = false;
  }

  async #checkMachine(running: MachineJSON, defaultMachine: MachineJSON | undefined): Promise<void> {
    if (!this.#defaultMachineNotify) return;
    const { Name } = running;
    const known = defaultMachine ? ` (default is '${defaultMachine.Name}')` : '';
    const answer = await window.showInformationMessage(
      `Velkor Machine '${Name}' is running but not the default machine${known}. This will cause velkor CLI errors while trying to connect to '${Name}'. Do you want to set it as default?`,
      'Yes',
      'Ignore',
      'Cancel',
    );
    // "Cancel" and a closed message change nothing, so the next check asks again.
    if (answer === 'Ignore') this.#defaultMachineNotify = false;
    if (answer !== 'Yes') return;
    const isSet = await setDefaultConnection(running, await isRootfulMachine(running));
    // If the command has failed, asking at each check would only repeat the error.
    if (!isSet) this.#defaultMachineNotify = false;
  }
}

async function findDefaultMachine(machines: MachineJSON[]): Promise<string | undefined> {
  const marked = machines.find(({ Default }) => Default);
  // The engine may mark no machine. Then the default connection tells the name:
  // `velkor-machine-default-root` belongs to `velkor-machine-default`.
  return marked ? marked.Name : (await getDefaultConnection())?.Name.replace(/-root$/, '');
}

/** Resolves with whether it worked, once the user has read it. */
async function setDefaultConnection({ Name, VMType }: MachineJSON, isRootful: boolean): Promise<boolean> {
  try {
    const connection = isRootful ? `${Name}${ROOTFUL_SUFFIX}` : Name;
    await execVelkor(['system', 'connection', 'default', connection], VMType);
  } catch (error: unknown) {
    const problem = "Error running 'velkor system connection default': ";
    console.error(problem, error);
    // Awaited, so the check counts as under way until the message is closed.
    await window.showErrorMessage(escapeMarkdown(`${problem}${error}`));
    return false;
  }
  await window.showInformationMessage(
    `Velkor Machine '${Name}' is now the default machine on the CLI.`,
    'OK',
  );
  return true;
}
