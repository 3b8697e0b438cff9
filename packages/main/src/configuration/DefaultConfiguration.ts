import { inject, injectable } from 'inversify';
import { Directories } from '../directories/Directories.ts';
import { Host } from '../host/Host.ts';
import { ManagedSettingsFile } from './ManagedSettingsFile.ts';

/** The values that settings have until the user changes them, by the administrator's choice. */
@injectable()
export class DefaultConfiguration extends ManagedSettingsFile {
  constructor(@inject(Directories) directories: Directories, @inject(Host) host: Host) {
    super({
      directory: directories.getManagedDefaultsDirectory(),
      fileName: 'default-settings.json',
      subject: 'defaults',
      loadedEvent: 'managedConfigurationEnabled',
      failedEvent: 'managedConfigurationStartupFailed',
      host,
    });
  }
}
