import type { IConfigurationRegistry } from '@velkor-desktop/core-api/configuration';
import type { Displays } from '@velkor-desktop/shell/Displays';
import { overlap } from '@velkor-desktop/shell/overlap';
import type { Rectangle, Window } from '@velkor-desktop/shell/Window';
import type { Host } from '../host/Host.ts';
import { boxAround } from './boxAround.ts';
import { fitInto } from './fitInto.ts';
import { isWaylandSession } from './isWaylandSession.ts';

const SAVE_DELAY = 300;

/** Keeps the window's place and size across restarts. */
export class WindowHandler {
  #pending: ReturnType<typeof setTimeout> | undefined;

  constructor(
    private readonly configurationRegistry: IConfigurationRegistry,
    private readonly window: Window,
    private readonly displays: Displays,
    private readonly host: Pick<Host, 'env'>,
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

    const areas = this.displays.getAllDisplays().map(display => display.workArea);
    // Wayland doesn't tell where a window is: it can have been on any display.
    if (isWaylandSession(this.host) && saved.x === 0 && saved.y === 0) {
      this.resizeWindow(fitInto(boxAround(areas), saved));
      return;
    }
    const { workArea } = this.displays.getDisplayMatching(saved);
    const centred = {
      ...saved,
      x: Math.floor(workArea.x + (workArea.width - saved.width) / 2),
      y: Math.floor(workArea.y + (workArea.height - saved.height) / 2),
    };
    let bounds = defaultBounds;
    if (areas.some(area => startsIn(area, saved))) bounds = saved;
    else if (startsIn(workArea, centred)) bounds = centred;
    const touched = areas.filter(area => overlap(area, bounds) > 0);
    const nearest = this.displays.getDisplayMatching(bounds).workArea;
    const box = boxAround([nearest, ...touched]);
    // Beside a taller display, the box reaches above this one, where the title bar would be out of sight.
    const top = bounds.y < nearest.y ? box.y : nearest.y;
    this.resizeWindow(fitInto({ ...box, y: top, height: box.y + box.height - top }, bounds));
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
}

function startsIn(area: Rectangle, { x, y }: Rectangle): boolean {
  return x >= area.x && x <= area.x + area.width && y >= area.y && y <= area.y + area.height;
}

function isRectangle(value: unknown): value is Rectangle {
  return (
    typeof value === 'object' &&
    value !== null &&
    ['x', 'y', 'width', 'height'].every(side => Number.isFinite(Reflect.get(value, side)))
  );
}
