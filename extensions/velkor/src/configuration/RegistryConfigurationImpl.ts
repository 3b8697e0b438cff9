/*
 * Reads and edits the user's `registries.conf` and finds out whether machines see it. Reads and
 * changes go through one `TomlFile`, and `toRegistries` gives callers a list of registries even
 * where the document has none. At start-up `init` merges the default registries into the file,
 * which outside Linux waits until the machines pass the check, and then registers the set-up
 * command. The path inside a machine is derived from the one on the host and serves both the check
 * and the playbook.
 */
import { homedir } from 'node:os';
import { join } from 'node:path';
import { env, window } from '@velkor-desktop/api';
import { isTable, TomlFile, type TomlTable } from '../files/TomlFile.ts';
import type { Machines } from '../machines/Machines.ts';
import { DefaultRegistryLoader } from './DefaultRegistryLoader.ts';
import type { RegistryConfiguration, RegistryConfigurationFile } from './RegistryConfiguration.ts';
import { RegistrySetupCommand } from './RegistrySetupCommand.ts';
import { writeRegistryPlaybook } from './writeRegistryPlaybook.ts';

/** Where a machine's engine looks for further configuration. */
const MACHINE_FOLDER = '/etc/containers/registries.conf.d/';

export class RegistryConfigurationImpl implements RegistryConfiguration {
  readonly #file = new TomlFile(() => this.getRegistryConfFilePath());

  constructor(
    private readonly machines: Machines,
    private readonly defaultRegistries = new DefaultRegistryLoader(),
  ) {}

  async init(): Promise<void> {
    try {
      await this.loadDefaultUserRegistries();
    } catch (error: unknown) {
      // A setting that isn't a list, or a file that can't be read, must not keep the set-up
      // command from being registered.
      console.warn('Unable to load default user registries:', error);
    }
    new RegistrySetupCommand(this).registerSetupRegistryCommand();
  }

  getRegistryConfFilePath(): string {
    return join(homedir(), '.config', 'containers', 'registries.conf');
  }

  /** The same file as a machine sees it, which has the user's home folder mounted. */
  getPathToRegistriesConfInsideVM(): string {
    const path = this.getRegistryConfFilePath();
    if (!env.isWindows) return path;
    // `C:\Users\me` becomes `/mnt/c/Users/me`. The drive goes first, since its pattern needs the
    // backslash that the second step replaces.
    return path
      .replace(/^([a-z]):\\/i, (_, drive: string) => `/mnt/${drive.toLowerCase()}/`)
      .replaceAll('\\', '/');
  }

  async readRegistriesConfContent(): Promise<RegistryConfigurationFile> {
    return toRegistries(await this.#file.read());
  }

  changeRegistriesConfContent(change: (file: RegistryConfigurationFile) => void): Promise<void> {
    return this.#file.change(document => {
      const file = toRegistries(document);
      // The callback works on a shallow copy. Its entries are the document's own objects, so edits
      // inside them count, but of the top-level keys only `registry` is taken back.
      change(file);
      if (file.registry.length > 0) document.registry = file.registry;
      else delete document.registry;
    });
  }

  getPlaybookScriptPath(): Promise<string> {
    return writeRegistryPlaybook(this.getPathToRegistriesConfInsideVM());
  }

  async loadDefaultUserRegistries(): Promise<void> {
    const defaults = this.defaultRegistries.loadFromConfiguration();
    // Without defaults the machines aren't asked and the file isn't touched.
    if (defaults.length === 0) return;
    if (!env.isLinux && !(await this.checkRegistryConfFileExistsInVm(false))) return;
    await this.changeRegistriesConfContent(({ registry }) => {
      this.defaultRegistries.resolveConflicts(defaults, registry);
    });
  }

  /** Whether every running machine sees the file. What is wrong is told in a dialog, or else logged. */
  async checkRegistryConfFileExistsInVm(showWindowPopupError: boolean): Promise<boolean> {
    const report = async (problem: string): Promise<false> => {
      if (showWindowPopupError) await window.showErrorMessage(problem);
      else console.warn(problem);
      return false;
    };
    const machines = await this.machines.list();
    if (machines.length === 0) return report('No Velkor machine running');
    const path = escapeForFind(this.getPathToRegistriesConfInsideVM());
    for (const machine of machines.filter(({ Running }) => Running)) {
      const links = await this.machines.run(machine, `find ${MACHINE_FOLDER} -lname "${path}"`);
      // `find` prints the links whose target is this path, so blank output means that the machine
      // has none. The first such machine ends the check.
      if (links.trim() !== '') continue;
      return report(
        `The registries configuration file is not mounted in the Velkor VM ${machine.Name} in ${MACHINE_FOLDER} folder. Cannot continue. Recreate the machine using ${env.appName}.`,
      );
    }
    return true;
  }
}

function toRegistries(document: TomlTable): RegistryConfigurationFile {
  const registry: unknown[] = Array.isArray(document.registry) ? document.registry : [];
  // Items that aren't tables are left out, so callers can rely on objects.
  return { ...document, registry: registry.filter(isTable) };
}

/** Keeps a path the same through the shell's double quotes and the patterns of `find`. */
function escapeForFind(path: string): string {
  // The pattern is escaped first and the shell second, as the shell undoes its layer first. `a*`
  // becomes `a\*`, then `a\\*`. In the other order the backslash before a quote would itself be
  // escaped, and the quote would end the string.
  return path.replace(/[*?[\]\\]/g, '\\$&').replace(/[\\"$`]/g, '\\$&');
}
