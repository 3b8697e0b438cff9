import { escapeMarkdown } from '@velkor-desktop/core-api/escapeMarkdown';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import type { Shell } from '@velkor-desktop/shell/Shell';
import { inject, injectable } from 'inversify';
import { MessageBox } from '../dialogs/MessageBox.ts';
import { ShellType } from '../host/ShellType.ts';
import { ExternalLinks } from './ExternalLinks.ts';

/** Pages of these hosts, and of those below them, open without a question. */
const TRUSTED_HOSTS = [
  new URL('https://velkor.example').hostname,
  new URL('https://engine.velkor.example').hostname,
  'localhost',
  '127.0.0.1',
];

/** These open files, as a Windows drive does, or run a script, and come from manifests, clusters and texts that anybody wrote. */
const REFUSED_SCHEMES = /^([a-z]|file|javascript|vbscript|data|blob):$/;

const BUTTONS = ['Open', 'Copy Link', 'Cancel'];

/** Decides which links may leave the application. */
@injectable()
export class LinkSecurity {
  constructor(
    @inject(ExternalLinks) private readonly links: Pick<ExternalLinks, 'guard' | 'openTrusted'>,
    @inject(MessageBox) private readonly messageBox: Pick<MessageBox, 'showMessageBox'>,
    @inject(ShellType) private readonly shell: Pick<Shell, 'clipboard'>,
  ) {}

  /** From now on links to trusted web sites open at once, and the user is asked about all others. */
  setupSecurityRestrictionsOnLinks(): void {
    this.links.guard = link => this.#open(link);
  }

  async #open(link: string): Promise<boolean> {
    if (!link) return false;
    // What the user reads must be what opens: letters that look like others, and line breaks, are no part of an address.
    const { protocol, hostname, href } = new URL(link);
    if (REFUSED_SCHEMES.test(protocol)) {
      console.warn(`Refused to open ${link}: links of this kind don't open from here`);
      return false;
    }
    const isWebPage = protocol === 'https:' || protocol === 'http:';
    if (isWebPage && TRUSTED_HOSTS.some(host => hostname === host || hostname.endsWith(`.${host}`))) {
      return this.#openOutside(href);
    }
    const question = {
      title: 'Open External Link?',
      message: 'Are you sure you want to open the external website?',
      detail: href,
      type: 'question',
      buttons: BUTTONS,
      cancelId: 2,
    };
    // The link may be in a message box.
    const { response } = await this.messageBox.showMessageBox(question, true);
    if (response === 'Open') return this.#openOutside(href);
    if (response === 'Copy Link') await this.shell.clipboard.writeText(href);
    return false;
  }

  /** Whoever asked for the link needn't tell that it doesn't open: on a system without a browser, say. */
  async #openOutside(href: string): Promise<boolean> {
    try {
      await this.links.openTrusted(href);
      return true;
    } catch (error: unknown) {
      const notice = {
        title: 'Unable to open the link',
        message: escapeMarkdown(messageOf(error)),
        type: 'error',
        buttons: ['Copy Link', 'Dismiss'],
      };
      const { response } = await this.messageBox.showMessageBox(notice, true);
      if (response === 'Copy Link') await this.shell.clipboard.writeText(href);
      return false;
    }
  }
}
