/*
 * Tells an extension about its surroundings: product name, platform, clipboard, telemetry and
 * opening links. The platform flags are worked out once, when the API is made.
 */
import type { EnvNamespace } from '@velkor-desktop/api';
import { isLinux, isMac, isWindows } from '../../host/platform.ts';
import type { AnalyzedExtension } from '../AnalyzedExtension.ts';
import type { ApiServices } from './ApiServices.ts';

type EnvServices = Pick<ApiServices, 'host' | 'links' | 'product' | 'shell' | 'telemetry'>;

export function createEnv(
  extension: AnalyzedExtension,
  { host, links, product, shell: { clipboard }, telemetry }: EnvServices,
): EnvNamespace {
  return {
    appName: product.name,
    urlProtocol: product.urlProtocol,
    isMac: isMac(host),
    isWindows: isWindows(host),
    isLinux: isLinux(host),
    clipboard: {
      readText: () => clipboard.readText(),
      writeText: text => clipboard.writeText(text),
    },
    async openExternal(uri) {
      try {
        // The guard is looked up at each call, so it may be set later. Without one the link counts
        // as not opened, and a guard that fails is logged and also gives false, so callers needn't
        // catch.
        return (await links.guard?.(uri.toString())) ?? false;
      } catch (error: unknown) {
        console.error(`Unable to open external link  ${uri} from extension ${extension.id}`, error);
        return false;
      }
    },
    // Asked anew at each read, since the setting can change while the extension runs.
    get isTelemetryEnabled() {
      return telemetry.isTelemetryEnabled();
    },
    onDidChangeTelemetryEnabled: telemetry.onDidChangeTelemetryEnabled,
    createTelemetryLogger: (sender, options) =>
      extension.own(telemetry.createTelemetryLogger(extension.descriptor, sender, options)),
  };
}
