import api from '@velkor-desktop/api/package.json' with { type: 'json' };
import { injectable } from 'inversify';

/** Tells which version of `@velkor-desktop/api` this application offers. */
@injectable()
export class ExtensionApiVersion {
  getApiVersion(): string {
    return api.version;
  }
}
