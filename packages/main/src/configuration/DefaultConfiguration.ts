import { inject, injectable } from 'inversify';
import { Directories } from '../directories/Directories.ts';
import { ManagedSettingsFile } from './ManagedSettingsFile.ts';

/** The values that settings have until the user changes them, by the administrator's choice. */
@injectable()
export class DefaultConfiguration extends ManagedSettingsFile {
  constructor(@inject(Directories) directories: Directories) {
    super({
      directory: directories.getManagedDefaultsDirectory(),
      fileName: 'default-settings.json',
      subject: 'defaults',
      loadedEvent: 'managedConfigurationEnabled',
      failedEvent: 'managedConfigurationStartupFailed',
    });
  }
}
