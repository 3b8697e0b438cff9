/*
 * Packs the console entries it is handed and the log files of the system into one zip archive.
 * `saveLogs` leads the way: it asks for the target, collects the files, writes the archive and
 * answers with the names inside. The other methods are its steps and pass plain pairs of name and
 * content along. Names get a timestamp from the clock of the host, which tests can set.
 */
import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { IConfigurationRegistry } from '@velkor-desktop/core-api/configuration';
import type { ConsoleLogEntry } from '@velkor-desktop/core-api/console-log-entry';
import { Uri } from '@velkor-desktop/core-api/uri';
import { type AsyncZippable, zip } from 'fflate';
import { inject, injectable } from 'inversify';
import { DialogRegistry } from '../dialogs/DialogRegistry.ts';
import { errorCode } from '../errors/errorCode.ts';
import { toTimestamp } from '../files/toTimestamp.ts';
import { Host } from '../host/Host.ts';
import { isMac, isWindows } from '../host/platform.ts';
import { ProductConfiguration } from '../product/ProductConfiguration.ts';

/**
 * The type arguments pick the form of `zip` that takes files and a callback, without options.
 */
const zipAsync = promisify<AsyncZippable, Uint8Array>(zip);

interface LogFile {
  filename: string;
  content: string;
}

/** Collects the logs that the user sends along with a bug report. */
@injectable()
export class TroubleshootingHandler {
  constructor(
    @inject(DialogRegistry) private readonly dialogRegistry: Pick<DialogRegistry, 'saveDialog'>,
    @inject(IConfigurationRegistry)
    private readonly configurationRegistry: Pick<IConfigurationRegistry, 'registerConfigurations'>,
    @inject(Host) private readonly host: Host,
    @inject(ProductConfiguration)
    private readonly product: Pick<ProductConfiguration, 'name' | 'artifactName'>,
  ) {}

  init(): void {
    this.configurationRegistry.registerConfigurations([
      {
        id: 'troubleshooting.logs',
        title: 'Troubleshooting',
        type: 'object',
        properties: {
          'troubleshooting.logsTimestamps': {
            description: 'Show timestamps in the troubleshooting console logs.',
            type: 'boolean',
            default: false,
            hidden: true,
          },
        },
      },
    ]);
  }

  /** Writes all logs into an archive, where the user wants it. Answers the files' names; none when the user cancelled. */
  async saveLogs(consoleLogs: ConsoleLogEntry[]): Promise<string[]> {
    // Asked first, so that nothing is read or packed when the user cancels.
    const target = await this.dialogRegistry.saveDialog({
      title: 'Save Logs as .zip',
      defaultUri: Uri.file(this.generateLogFileName(this.product.artifactName, 'zip')),
    });
    if (!target) return [];
    // The console comes last, after the system logs, and is there even when none of those could be
    // read.
    const files = [...(await this.getSystemLogs()), this.getConsoleLogs(consoleLogs)];
    await this.saveLogsToZip(files, target.fsPath);
    return files.map(({ filename }) => filename);
  }

  /** `console` becomes `console-20250131235959.txt`; another extension is kept, or given. */
  generateLogFileName(name: string, extension?: string): string {
    // `system-launchd-stdout.log` keeps `log`, while `velkor-desktop` has no extension and gets
    // `txt`. With `zip` given, the latter becomes `velkor-desktop-20250131235959.zip`.
    const [baseName, ownExtension = 'txt'] = name.split('.');
    return `${baseName}-${toTimestamp(this.host.now())}.${extension ?? ownExtension}`;
  }

  /** What the application has written outside its own console. */
  async getSystemLogs(): Promise<LogFile[]> {
    const { name, artifactName } = this.product;
    const { homeFolder } = this.host;
    if (isMac(this.host)) {
      return this.getLogsFromFiles(
        ['launchd-stdout.log', 'launchd-stderr.log'],
        join(homeFolder, 'Library', 'Logs', name),
      );
    }
    if (isWindows(this.host)) {
      return this.getLogsFromFiles([artifactName], join(homeFolder, 'AppData', 'Roaming', name, 'logs'));
    }
    return [];
  }

  /**
   * Reads all files at once but keeps the order of the names. Each failure is caught on its own
   * and gives an empty list, which `flat` drops, so one unreadable file does not cost the others.
   */
  async getLogsFromFiles(fileNames: string[], folder: string): Promise<LogFile[]> {
    const files = fileNames.map(async fileName => {
      try {
        const content = await readFile(join(folder, fileName), 'utf-8');
        return [{ filename: this.generateLogFileName(`system-${fileName}`), content }];
      } catch (error: unknown) {
        // A missing file is normal, as the application may not have written one, and is passed
        // over silently.
        if (errorCode(error) !== 'ENOENT') console.error(`Error reading ${fileName}: `, error);
        return [];
      }
    });
    return (await Promise.all(files)).flat();
  }

  getConsoleLogs(consoleLogs: ConsoleLogEntry[]): LogFile {
    const lines = consoleLogs.map(({ logType, message }) => `${logType} : ${message}`);
    return { filename: this.generateLogFileName('console'), content: lines.join('\n') };
  }

  async saveLogsToZip(files: LogFile[], path: string): Promise<void> {
    // The names become the keys of an object, so they must differ: of two equal ones just the
    // later would be saved.
    const entries = files.map(({ filename, content }) => [filename, Buffer.from(content)]);
    await writeFile(path, await zipAsync(Object.fromEntries(entries)));
  }
}
