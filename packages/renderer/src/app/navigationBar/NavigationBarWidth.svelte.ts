import { AppearanceSettings } from '@velkor-desktop/core-api/appearance';
import { innerWidth } from 'svelte/reactivity/window';
import { followSetting } from '../../stores/followSetting.ts';

const SETTING = `${AppearanceSettings.SectionName}.${AppearanceSettings.NavigationBarWidth}`;
/** Up to this width there is room for the icons only. */
const COLLAPSED = 70;
/** Only where the user has enlarged everything, the window has less: then the pages need the room of the names. */
const LEAST_WINDOW = 640;

/** How wide the user wants the navigation bar, in pixels: the setting, and the drag that changes it. */
export class NavigationBarWidth {
  static readonly MINIMUM = 50;
  static readonly MAXIMUM = 240;

  #wanted = $state(160);
  readonly isFixed = $derived((innerWidth.current ?? LEAST_WINDOW) < LEAST_WINDOW);
  readonly value = $derived(this.isFixed ? NavigationBarWidth.MINIMUM : this.#wanted);
  readonly isExpanded = $derived(this.value > COLLAPSED);
  #drag = $state.raw<{ pointer: number; width: number }>();
  readonly isDragged = $derived(this.#drag !== undefined);

  /** Takes the width from the setting, until the returned function is called. */
  followSetting(): () => void {
    void this.#read();
    return followSetting(SETTING, value => {
      if (typeof value === 'number') this.#wanted = limit(value);
    });
  }

  startDrag(pointer: number): void {
    this.#drag = { pointer, width: this.value };
  }

  followDrag(pointer: number): void {
    if (this.#drag) this.#wanted = Math.round(limit(this.#drag.width + pointer - this.#drag.pointer));
  }

  endDrag(): void {
    if (!this.#drag) return;
    this.#drag = undefined;
    void this.#save();
  }

  toggle(): void {
    this.#wanted = this.isExpanded ? NavigationBarWidth.MINIMUM : NavigationBarWidth.MAXIMUM;
    void this.#save();
  }

  async #read(): Promise<void> {
    try {
      const value = await window.getConfigurationValue(SETTING);
      this.#wanted = limit(typeof value === 'number' ? value : NavigationBarWidth.MAXIMUM);
    } catch (error: unknown) {
      console.error('Unable to read the width of the navigation bar', error);
    }
  }

  async #save(): Promise<void> {
    try {
      await window.updateConfigurationValue(SETTING, Math.round(this.#wanted));
    } catch (error: unknown) {
      console.error('Unable to save the width of the navigation bar', error);
    }
  }
}

function limit(wanted: number): number {
  return Math.min(NavigationBarWidth.MAXIMUM, Math.max(NavigationBarWidth.MINIMUM, wanted));
}
