/*
 * Keeps in a reactive map, by tool id, which action is running or how the last one failed. The
 * public methods prepare the work and the wording of a failure and hand both to one private
 * runner, which admits a single action per tool and records how it ended. Pages share the exported
 * instance, so the state outlasts any one of them.
 */
import type { OperationLogCallback } from '@velkor-desktop/core-api/bridge/operationLog';
import type { CliToolInfo } from '@velkor-desktop/core-api/cli-tool-info';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { SvelteMap } from 'svelte/reactivity';
import { ask } from '../../dialogs/ask.ts';

type CliToolAction = 'install' | 'update' | 'uninstall';

interface CliToolState {
  /** The one in progress. */
  action?: CliToolAction;
  /** What went wrong last. */
  error?: string;
}

/** The tasks show it. */
const ignoreLog: OperationLogCallback = () => {};

/** Installs, updates and removes command-line tools. That goes on when the user leaves the page on which it began. */
export class CliToolActions {
  readonly #states = new SvelteMap<string, CliToolState>();

  stateOf({ id }: Pick<CliToolInfo, 'id'>): CliToolState {
    return this.#states.get(id) ?? {};
  }

  /** To the version that is offered, or to one that the user selects. */
  async update(tool: CliToolInfo): Promise<void> {
    const { id, displayName, newVersion } = tool;
    // The message reads this only after a failure, so it names a version that was selected in
    // between.
    let version = newVersion;
    await this.#run(
      tool,
      'update',
      () => `Unable to update ${displayName} to version ${version}.`,
      async () => {
        // A selection that fails counts as a change of mind: the version stays undefined, nothing
        // is updated and no error is kept.
        version ??= await window.selectCliToolVersionToUpdate(id).catch((error: unknown) => {
          console.log(`No version of ${displayName} was selected`, error);
          return undefined;
        });
        if (version) await window.updateCliTool(id, id, version, ignoreLog);
      },
    );
  }

  async install(tool: CliToolInfo): Promise<void> {
    const { id, displayName } = tool;
    // Still unset when the work fails, it shows that the selection was what failed, not the
    // installation.
    let version: string | undefined;
    const describe = (error: unknown): string =>
      version
        ? `Unable to install ${displayName} to version ${version}.`
        : `Error when selecting a version: ${messageOf(error)}`;
    await this.#run(tool, 'install', describe, async () => {
      version = await window.selectCliToolVersionToInstall(id);
      if (version) await window.installCliTool(id, version, id, ignoreLog);
    });
  }

  /** Asks first. */
  async uninstall(tool: CliToolInfo): Promise<void> {
    const { id, displayName, version } = tool;
    const { response } = await ask({
      title: `Uninstall ${displayName}?`,
      type: 'danger',
      message: `Uninstall ${displayName} ${version} ?`,
      buttons: ['Uninstall', 'Cancel'],
    });
    if (response !== 'Uninstall') return;
    const describe = (error: unknown): string =>
      `Unable to uninstall ${displayName}. Error: ${messageOf(error)}`;
    await this.#run(tool, 'uninstall', describe, () => window.uninstallCliTool(id, id, ignoreLog));
  }

  async #run(
    { id }: CliToolInfo,
    action: CliToolAction,
    describe: (error: unknown) => string,
    work: () => Promise<void>,
  ): Promise<void> {
    // Nothing is awaited between this check and the entry below, so a second click can't slip in.
    if (this.#states.get(id)?.action) return;
    // The former error stays while the action runs; success then deletes the entry, and failure
    // replaces it with one without an action, which frees the tool.
    this.#states.set(id, { ...this.#states.get(id), action });
    try {
      await work();
      this.#states.delete(id);
    } catch (error: unknown) {
      console.error(error);
      this.#states.set(id, { error: describe(error) });
    }
  }
}

export const cliToolActions = new CliToolActions();
