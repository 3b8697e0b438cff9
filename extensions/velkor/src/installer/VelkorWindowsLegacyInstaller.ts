/*
 * Finds an engine left by the legacy installer in the Windows registry and removes it with the
 * uninstall command registered there. The removal can be called directly or through the command
 * that init registers, and both ways show progress and log usage. A failure is logged, recorded
 * and passed on, so that a caller can stop before installing anything.
 */
import {
  commands,
  context,
  type Disposable,
  ProgressLocation,
  process,
  type TelemetryLogger,
  window,
} from '@velkor-desktop/api';
import { readRegistry } from '../platforms/windows/readRegistry.ts';

const LEGACY_VELKOR_REGISTRY_KEY = 'SOFTWARE\\Marbeck\\Velkor';
const UNINSTALL_REGISTRY_PATH = 'SOFTWARE\\Microsoft\\Windows\\CurrentVersion\\Uninstall\\*';

/** Removes an engine that former versions of its installer have brought: the present one can't replace it. */
export class VelkorWindowsLegacyInstaller {
  #command: Disposable | undefined;

  constructor(private readonly telemetryLogger: Pick<TelemetryLogger, 'logUsage'>) {}

  init(): void {
    this.#command = commands.registerCommand('velkor.uninstallLegacyVelkorInstaller', () => this.uninstall());
    context.setValue('velkor.canUninstallLegacyInstaller', true);
  }

  dispose(): void {
    this.#command?.dispose();
    this.#command = undefined;
  }

  async isInstalled(): Promise<boolean> {
    const [key] = await readRegistry(LEGACY_VELKOR_REGISTRY_KEY, ['InstallDir']);
    // A missing key and an empty folder both count as not installed.
    return Boolean(key?.InstallDir);
  }

  /** Asks for administrator rights, and for nothing else. */
  uninstall(): Promise<void> {
    const options = {
      location: ProgressLocation.TASK_WIDGET,
      title: 'Uninstalling legacy Velkor Installer',
    };
    return window.withProgress(options, async () => {
      const start = performance.now();
      const record: Record<string, unknown> = {};
      try {
        const line = await getUninstallCMD();
        // With /s, cmd strips just the first and last quote of what follows /c. The added outer
        // pair is used up that way, and quotes around a path with spaces inside the line survive.
        await process.exec('cmd.exe', ['/s', '/c', `"${line}"`], { isAdmin: true, logger: console });
      } catch (error: unknown) {
        console.error('Something went wrong while trying to uninstall legacy Velkor Installer', error);
        record.error = error;
        throw error;
      } finally {
        // Runs after success and failure alike, so the usage record has a duration in both cases
        // and an error only in the second.
        record.duration = performance.now() - start;
        this.telemetryLogger.logUsage('velkor.uninstallLegacy', record);
      }
    });
  }
}

async function getUninstallCMD(): Promise<string> {
  // The asterisk at the end of the path covers the entries of all installed programs, from which
  // the legacy one is picked by name.
  const programs = await readRegistry(UNINSTALL_REGISTRY_PATH, ['DisplayName', 'QuietUninstallString']);
  const legacy = programs.find(isVelkorUninstallRegistry);
  if (!legacy) {
    throw new Error('cannot find the uninstall command for the Velkor legacy installer');
  }
  return legacy.QuietUninstallString;
}

/** The present installer's programs have longer names. */
function isVelkorUninstallRegistry(entry: { DisplayName: string; QuietUninstallString: string }): boolean {
  return entry.DisplayName.trim().toLowerCase() === 'velkor' && entry.QuietUninstallString !== '';
}
