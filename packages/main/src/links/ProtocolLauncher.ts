/*
 * Turns a link of the application's protocol into a message to the page. Each link is first
 * brought to the form without slashes, then matched against two prefixes, and the resulting
 * message is sent once the promise of the main window has resolved. Links that match neither are
 * logged and dropped.
 */
import type { Window } from '@velkor-desktop/shell/Window';
import type { Host } from '../host/Host.ts';
import { isWindows } from '../host/platform.ts';

const INSTALL_CHANNEL = 'velkor-desktop-protocol:install-extension';
const EXPERIMENTAL_CHANNEL = 'velkor-desktop-protocol:open-experimental-features';

/** Does what a link of the application's own protocol asks for, once the window can show it. */
export class ProtocolLauncher {
  constructor(
    private readonly protocol: string,
    private readonly host: Host,
    private readonly mainWindow: Promise<Window>,
  ) {}

  async handleOpenUrl(url: string): Promise<void> {
    const link = this.sanitizeProtocolForExtension(url);
    const message = this.#toMessage(link);
    if (!message) {
      const { protocol } = this;
      console.log(
        `url ${link} does not start with ${protocol}:extension/ or ${protocol}:experimental, skipping.`,
      );
      return;
    }
    // A window promise that rejects ends here as well, so callers may leave the returned promise
    // unawaited.
    try {
      const { webContents } = await this.mainWindow;
      webContents.send(...message);
    } catch (error: unknown) {
      console.error('Error sending open-url event to webcontents', error);
    }
  }

  /** On Windows, a link comes among the arguments of a start. */
  handleAdditionalProtocolLauncherArgs(args: readonly string[]): void {
    if (!isWindows(this.host)) return;
    for (const argument of args) {
      // The check comes first so that ordinary arguments aren't logged as skipped links. The
      // argument is passed on as it came, since handleOpenUrl normalises it itself.
      if (this.#toMessage(this.sanitizeProtocolForExtension(argument))) void this.handleOpenUrl(argument);
    }
  }

  /** Browsers like links better that have slashes after the protocol. */
  sanitizeProtocolForExtension(link: string): string {
    const { protocol } = this;
    return link
      .replace(new RegExp(`^${protocol}://extension/`), `${protocol}:extension/`)
      .replace(new RegExp(`^${protocol}://preferences/experimental`), `${protocol}:experimental`);
  }

  /**
   * Expects a link without slashes after the protocol. `velkor-desktop:extension/acme.tool` gives
   * the install channel with `acme.tool`; what follows `experimental` is ignored.
   */
  #toMessage(link: string): [channel: string, extensionId?: string] | undefined {
    const extension = `${this.protocol}:extension/`;
    if (link.startsWith(extension)) return [INSTALL_CHANNEL, link.slice(extension.length)];
    if (link.startsWith(`${this.protocol}:experimental`)) return [EXPERIMENTAL_CHANNEL];
    return undefined;
  }
}
