import type { IConfigurationRegistry } from '@velkor-desktop/core-api/configuration';
import type { Displays } from '@velkor-desktop/shell/Displays';
import type { Rectangle, Window } from '@velkor-desktop/shell/Window';
import { fitInto } from './fitInto.ts';

const SAVE_DELAY = 300;

/** Keeps the window's place and size across restarts. */
export class WindowHandler {
  #pending: ReturnType<typeof setTimeout> | undefined;

  constructor(
    private readonly configurationRegistry: IConfigurationRegistry,
    private readonly window: Window,
    private readonly displays: Displays,
  ) {}

  init(): void {
    this.configurationRegistry.registerConfigurations([
      {
        id: 'preferences.savePosition',
        title: 'Window',
        type: 'object',
        properties: {
          'window.bounds': { description: 'bounds of the window', type: 'object', hidden: true },
          'window.restorePosition': {
            description: 'Restore position and size of the window after a restart',
            type: 'boolean',
            default: true,
            hidden: false,
          },
        },
      },
    ]);
  }

  /** Goes back to the saved place; when its display is gone, to the middle of the nearest, or to the default. */
  restore(defaultBounds: Rectangle): void {
    const settings = this.configurationRegistry.getConfiguration('window');
    const saved = settings.get('bounds');
    if (settings.get('restorePosition') !== true || !isRectangle(saved)) return;

    const { workArea } = this.displays.getDisplayMatching(saved);
    const centred = {
      ...saved,
      x: Math.floor(workArea.x + (workArea.width - saved.width) / 2),
      y: Math.floor(workArea.y + (workArea.height - saved.height) / 2),
    };
    const bounds = [saved, centred].find(place => this.#startsOnDisplay(place)) ?? defaultBounds;
    this.resizeWindow(fitInto(this.displays.getDisplayMatching(bounds).workArea, bounds));
  }

  resizeWindow({ x, y, width, height }: Rectangle): void {
    this.window.setSize(width, height);
    this.window.setPosition(x, y);
  }

  /** Saves a little later, so that a drag is saved once. */
  savePositionAndSize(): void {
    clearTimeout(this.#pending);
    this.#pending = setTimeout(() => this.savePending(), SAVE_DELAY);
  }

  /** Saves now what would be saved soon: the window is about to go. */
  savePending(): void {
    if (this.#pending === undefined) return;
    clearTimeout(this.#pending);
    this.#pending = undefined;
    if (this.window.isDestroyed()) return;
    this.configurationRegistry
      .getConfiguration('window')
      .update('bounds', this.window.getNormalBounds())
      .catch((error: unknown) => console.error('Error saving window position and size', error));
  }

  #startsOnDisplay(bounds: Rectangle): boolean {
    const { workArea } = this.displays.getDisplayMatching(bounds);
    return (
      bounds.x >= workArea.x &&
      bounds.x <= workArea.x + workArea.width &&
      bounds.y >= workArea.y &&
      bounds.y <= workArea.y + workArea.height
    );
  }
}

function isRectangle(value: unknown): value is Rectangle {
  return (
    typeof value === 'object' &&
    value !== null &&
    ['x', 'y', 'width', 'height'].every(side => Number.isFinite(Reflect.get(value, side)))
  );
}
