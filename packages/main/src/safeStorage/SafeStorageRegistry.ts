import { join } from 'node:path';
import type { NotificationCardOptions } from '@velkor-desktop/core-api/notification';
import type { Shell } from '@velkor-desktop/shell/Shell';
import { inject, injectable } from 'inversify';
import { readSettingsFile } from '../configuration/readSettingsFile.ts';
import { SettingsFileWriter } from '../configuration/SettingsFileWriter.ts';
import { Directories } from '../directories/Directories.ts';
import { Host } from '../host/Host.ts';
import { ShellType } from '../host/ShellType.ts';
import { ExtensionSecretStorage } from './ExtensionSecretStorage.ts';
import { SafeStorage } from './SafeStorage.ts';

/** Keeps the secrets of all extensions in one file, encrypted, and shows each extension its own. */
@injectable()
export class SafeStorageRegistry {
  #storage: SafeStorage | undefined;
  #writer: SettingsFileWriter | undefined;

  constructor(
    @inject(Directories) private readonly directories: Directories,
    @inject(ShellType) private readonly shell: Pick<Shell, 'secrets'>,
    @inject(Host) private readonly host: Host,
  ) {}

  getSafeStorageDataPath(): string {
    return join(this.directories.getSafeStorageDirectory(), 'data.json');
  }

  /** Answers what the user should be told of the file. */
  async init(): Promise<NotificationCardOptions[]> {
    const path = this.getSafeStorageDataPath();
    const { settings, notifications } = await readSettingsFile(path, this.host, {
      title: 'Corrupted secure storage',
      subject: 'Secure storage',
      replacement: 'empty storage',
    });
    const storage = new SafeStorage(this.shell.secrets, settings);
    const writer = new SettingsFileWriter(path, () => JSON.stringify(storage));
    storage.onDidChange(() => writer.schedule());
    // A damaged file is replaced at once, lest the next start complain again.
    if (notifications.length > 0) writer.schedule();
    this.#storage = storage;
    this.#writer = writer;
    return notifications;
  }

  getExtensionStorage(extensionId: string): ExtensionSecretStorage {
    if (!this.#storage) throw new Error('Safe storage not initialized');
    return new ExtensionSecretStorage(this.#storage, extensionId);
  }

  /** Waits until what was changed is on the disk. */
  async asyncDispose(): Promise<void> {
    await this.#storage?.flush();
    await this.#writer?.asyncDispose();
  }
}
