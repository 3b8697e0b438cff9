/*
 * Runs a dialog loop in which the user picks a registry to edit its mirror, or an action to add
 * one or stop. Each round reads the file afresh, so the list shows the changes of the round before
 * and those of other programs. Edits are applied to the file's content at the time of the answer,
 * not to the entry that was displayed. Errors from reading or writing reach whoever executes the
 * command.
 */
import { commands, env, type QuickPickItem, window } from '@velkor-desktop/api';
import { unlessNoItem } from '@velkor-desktop/system/unlessNoItem';
import type {
  RegistryConfiguration,
  RegistryConfigurationEntry,
  RegistryConfigurationFile,
} from './RegistryConfiguration.ts';

interface RegistryEntryQuickPickItem extends QuickPickItem {
  entry: RegistryConfigurationEntry;
}

/**
 * The loop tells the two kinds of item apart by whether they have an `entry`, so an action must
 * not get one.
 */
interface ActionQuickPickItem extends QuickPickItem {
  actionName: 'addRegistry' | 'endConfiguringRegistry';
}

const ACTIONS: ActionQuickPickItem[] = [
  { label: '⚙️ Add registry configuration', actionName: 'addRegistry' },
  { label: '↩ End configuring registries', actionName: 'endConfiguringRegistry' },
];

/** Lets the user add registries to the engine's configuration and give each a mirror, until there is nothing more to do. */
export class RegistrySetupCommand {
  constructor(private readonly configuration: RegistryConfiguration) {}

  registerSetupRegistryCommand(): void {
    // The callback returns its promise, which lets a failure reach the caller of the command.
    commands.registerCommand('velkor.setupRegistry', () => this.setupRegistryCommandCallback());
  }

  protected async setupRegistryCommandCallback(): Promise<void> {
    // The user is waiting for a result here, so a problem is shown in a dialog instead of being
    // logged.
    if (!env.isLinux && !(await this.configuration.checkRegistryConfFileExistsInVm(true))) return;
    await this.displayRegistryQuickPick();
  }

  protected async displayRegistryQuickPick(): Promise<void> {
    for (;;) {
      const file = await this.configuration.readRegistriesConfContent();
      const picked = await unlessNoItem(
        window.showQuickPick(this.buildQuickPickItems(file), {
          title: 'Registry configuration',
          placeHolder: 'Select a registry to configure',
        }),
      );
      // Closing the list ends the command just like the action for it.
      if (!picked) return;
      if ('entry' in picked) await this.handleEditMirror(picked.entry);
      else if (picked.actionName === 'addRegistry') await this.#addRegistry();
      else return;
    }
  }

  protected buildQuickPickItems({
    registry,
  }: RegistryConfigurationFile): (RegistryEntryQuickPickItem | ActionQuickPickItem)[] {
    const entries = registry.flatMap(entry => {
      const { location, mirror } = entry;
      // An entry with only a prefix has no label and couldn't be found again by location. It is
      // left out of the list but stays in the file.
      if (!location) return [];
      const mirrors = mirror?.map(({ location }) => location).join(', ');
      return { label: location, description: mirror ? `mirroring: [${mirrors}]` : '', entry };
    });
    return [...entries, ...ACTIONS];
  }

  async #addRegistry(): Promise<void> {
    const location = await window.showInputBox({
      title: 'Add location of the registry',
      placeHolder: 'Enter a registry location',
    });
    // Covers both a dismissed box and an empty text.
    if (!location) return;
    await this.configuration.changeRegistriesConfContent(({ registry }) => registry.push({ location }));
  }

  protected async handleEditMirror({ location, mirror }: RegistryConfigurationEntry): Promise<void> {
    const mirrorLocation = await window.showInputBox({
      title: 'Define mirror location for the registry',
      placeHolder: `Enter the mirror for ${location}`,
      value: mirror?.[0]?.location ?? '',
    });
    // Only a dismissed box stops here; an empty text goes on and removes the mirrors.
    if (mirrorLocation === undefined) return;
    await this.configuration.changeRegistriesConfContent(({ registry }) => {
      // The picked entry comes from an earlier read, so it is looked up again. If it has gone in
      // the meantime, nothing changes.
      const entry = registry.find(other => other.location === location);
      if (!entry) return;
      const known = entry.mirror?.find(other => other.location === mirrorLocation);
      // One mirror remains: with `m1` and `m2` in the file, entering `m2` leaves just `m2`.
      // Reusing the known object keeps its other keys, such as `insecure`.
      if (mirrorLocation) entry.mirror = [known ?? { location: mirrorLocation }];
      else delete entry.mirror;
    });
  }
}
