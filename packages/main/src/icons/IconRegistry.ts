import { posix, win32 } from 'node:path';
import { type ApiSender, ApiSenderType } from '@velkor-desktop/core-api/api-sender';
import type {
  FontInfo,
  FontSource,
  IconDefinition,
  IconInfo,
  IconsContribution,
} from '@velkor-desktop/core-api/icon';
import { inject, injectable } from 'inversify';
import { Host } from '../host/Host.ts';
import { isWindows } from '../host/platform.ts';

interface ExtensionFolder {
  id: string;
  path: string;
}

/** Keeps the icons that extensions bring as glyphs of their fonts. They stay for the life of the process. */
@injectable()
export class IconRegistry {
  readonly #icons = new Map<string, IconDefinition>();
  readonly #fonts = new Map<string, FontInfo>();
  /** The extensions that have contributed the icons, by the icons' ids. */
  readonly #owners = new Map<string, string>();

  constructor(
    @inject(ApiSenderType) private readonly apiSender: ApiSender,
    @inject(Host) private readonly host: Host,
  ) {}

  registerIcon(id: string, definition: IconDefinition): void {
    if (this.#icons.has(id)) {
      console.warn(`Icon ${id} already registered.`);
      return;
    }
    this.#icons.set(id, definition);
    this.apiSender.send('icon-update');
  }

  registerFont(id: string, font: FontInfo): void {
    if (this.#fonts.has(id)) {
      console.warn(`Font ${id} already registered.`);
      return;
    }
    this.#fonts.set(id, font);
    this.apiSender.send('font-update');
  }

  /**
   * Leaves out, with a warning, what isn't a glyph of a font in the extension's folder. An extension that is loaded again can
   * have drawn its icons anew.
   */
  registerIconContribution(extension: ExtensionFolder, icons: IconsContribution): void {
    for (const [id, contribution] of Object.entries(icons)) {
      const icon = this.#readContribution(extension, id, contribution);
      if (typeof icon === 'string') {
        console.warn(icon);
        continue;
      }
      if (this.#owners.get(id) === extension.id) this.#icons.delete(id);
      else if (!this.#icons.has(id)) this.#owners.set(id, extension.id);
      this.registerFont(icon.font.fontId, icon.font);
      this.registerIcon(id, icon);
    }
  }

  listIcons(): IconInfo[] {
    return Array.from(this.#icons, ([id, definition]) => ({ id, definition }));
  }

  /** Answers the icon or, as a text, what is wrong with it. */
  #readContribution(
    extension: ExtensionFolder,
    id: string,
    { description, default: glyph }: IconsContribution[string],
  ): IconDefinition | string {
    const expected = 'Expected contributes.icons.default';
    if (!glyph) return `${expected} for icon id ${id} to be defined.`;
    const { fontCharacter, fontPath } = glyph;
    if (!fontCharacter) return `${expected}.fontCharacter for icon id ${id} to be defined.`;
    if (!fontPath) return `${expected}.fontPath for icon id ${id} to be defined.`;

    const format = fontPath.slice(fontPath.lastIndexOf('.') + 1);
    if (format !== 'woff2') {
      return `${expected}.fontPath to have file extension 'woff2' but found '${format}'."`;
    }
    const { join, sep } = isWindows(this.host) ? win32 : posix;
    const location = join(extension.path, fontPath);
    if (!location.startsWith(join(extension.path, sep))) {
      return `${expected}.fontPath for icon id ${id} to be included inside extension's folder (${extension.path}).`;
    }

    const fontId = `${extension.id}-${fontPath}`;
    const source: FontSource = { location, browserURL: this.#browserURL(location), format };
    return { description, fontCharacter, font: { fontId, src: [source] } };
  }

  #browserURL(location: string): string {
    const path = isWindows(this.host) ? location.replaceAll('\\', '/') : location;
    return `url('file://${path.replace(/[%#?'\\]/g, escapeCharacter)}')`;
  }
}

/** For characters that would end the path, or the text around it. */
const escapeCharacter = (character: string): string =>
  `%${character.charCodeAt(0).toString(16).toUpperCase()}`;
