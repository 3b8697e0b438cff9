import { inject, injectable } from 'inversify';
import { Directories } from '../directories/Directories.ts';
import { Host } from '../host/Host.ts';
import { ManagedSettingsFile } from './ManagedSettingsFile.ts';

/** Under `locked`, the keys of the settings that the administrator keeps users from changing. */
@injectable()
export class LockedConfiguration extends ManagedSettingsFile {
  constructor(@inject(Directories) directories: Directories, @inject(Host) host: Host) {
    super({
      directory: directories.getManagedDefaultsDirectory(),
      fileName: 'locked.json',
      subject: 'locked',
      loadedEvent: 'managedConfigurationEnabledAndLocked',
      failedEvent: 'lockedConfigurationStartupFailed',
      host,
    });
  }
}
