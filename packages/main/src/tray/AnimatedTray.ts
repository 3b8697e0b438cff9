/*
 * Keeps one tray icon and its tooltip in step with a status and a colour variant. A change of
 * either goes through the same redraw, which stops a running animation, sets the tooltip, and then
 * shows a still image or starts a timer that steps through numbered frames. Image names are put
 * together from a suffix for the status and one for the variant. Whoever holds the object has to
 * dispose of it, as a running interval would otherwise go on.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Image } from '@velkor-desktop/shell/Images';
import type { Shell } from '@velkor-desktop/shell/Shell';
import type { Tray } from '@velkor-desktop/shell/Tray';
import type { Host } from '../host/Host.ts';
import { isMac, isWindows } from '../host/platform.ts';

export type TrayStatus = 'initialized' | 'error' | 'ready' | 'updating';

const MAIN_ASSETS_FOLDER = 'packages/main/src/assets';
const FRAME_DURATION = 1000;
const FRAMES = 4;

const texts: Record<TrayStatus, string> = {
  initialized: ' is initialized',
  error: ' has an error',
  ready: ' is ready',
  updating: ': resources are being updated',
};

/**
 * `updating` is missing here, as its suffixes are made frame by frame, from `-step0` to `-step3`.
 */
const imageSuffixes = { initialized: '-empty', error: '-error', ready: '' };

/** macOS fits images of this name to its menu bar. Elsewhere the user says on which colour they are seen. */
const TEMPLATE = 'Template';
const variants: Record<string, string> = { light: TEMPLATE, dark: 'Dark' };

type TrayShell = Pick<Shell, 'app' | 'images' | 'createTray'>;

/** Shows with the tray icon how the engines are. */
export class AnimatedTray {
  #status: TrayStatus = 'initialized';
  #variant: string;
  #frame = 0;
  #timer: NodeJS.Timeout | undefined;

  private constructor(
    readonly tray: Tray,
    private readonly shell: TrayShell,
    private readonly host: Host,
  ) {
    this.#variant = defaultVariant(host);
    this.#updateIcon();
  }

  /** Nothing where the shell has no tray. */
  static create(shell: TrayShell, host: Host): AnimatedTray | undefined {
    const image = getImage(shell, host, imageSuffixes.initialized, defaultVariant(host));
    const tray = shell.createTray?.(image);
    return tray && new AnimatedTray(tray, shell, host);
  }

  setStatus(status: TrayStatus): void {
    if (status === this.#status) return;
    this.#status = status;
    this.#updateIcon();
  }

  /** `light`, `dark`, or any other for the coloured icon. */
  setColor(color: string): void {
    this.#variant = variants[color] ?? defaultVariant(this.host);
    this.#updateIcon();
  }

  dispose(): void {
    clearInterval(this.#timer);
    this.tray.destroy();
  }

  #updateIcon(): void {
    // Has to come first: a change of colour during an update gets here too, and the older interval
    // would go on beside the new one.
    clearInterval(this.#timer);
    this.tray.setToolTip(`${this.shell.app.name}${texts[this.#status]}`);
    // The first frame comes after one second; until then the former image stays.
    if (this.#status === 'updating') this.#timer = setInterval(() => this.#animateTrayIcon(), FRAME_DURATION);
    else this.#show(imageSuffixes[this.#status]);
  }

  #animateTrayIcon(): void {
    this.#show(`-step${this.#frame}`);
    // Counts 0, 1, 2, 3, 0. It is not set back, so the next animation goes on from the frame where
    // the last one stopped.
    this.#frame = (this.#frame + 1) % FRAMES;
  }

  #show(suffix: string): void {
    this.tray.setImage(getImage(this.shell, this.host, suffix, this.#variant));
  }
}

function defaultVariant(host: Host): string {
  return isMac(host) ? TEMPLATE : '';
}

function getImage({ app, images }: TrayShell, host: Host, suffix: string, variant: string): Image | string {
  const name = `tray-icon${suffix}${variant}`;
  const file = (scale: string) => join(app.getAppPath(), MAIN_ASSETS_FOLDER, `${name}${scale}.png`);
  if (!isWindows(host)) return file('');
  // Given the path, Windows would take the small image and enlarge it.
  return images.createFromBuffer(readFileSync(file('@2x')), { width: 16, height: 16, scaleFactor: 1 });
}
