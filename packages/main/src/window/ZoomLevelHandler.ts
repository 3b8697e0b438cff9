import { AppearanceSettings } from '@velkor-desktop/core-api/appearance';
import type { IConfigurationRegistry } from '@velkor-desktop/core-api/configuration';
import { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import type { Page } from '@velkor-desktop/shell/Page';

const KEY = `${AppearanceSettings.SectionName}.${AppearanceSettings.ZoomLevel}`;

/** Applies and keeps the zoom level of the main window's page. */
export class ZoomLevelHandler {
  #subscription = Disposable.noop;

  constructor(
    private readonly page: Page,
    private readonly configurationRegistry: IConfigurationRegistry,
  ) {}

  init(): void {
    this.#show(this.configurationRegistry.getConfiguration().get(KEY));
    this.#subscription = this.configurationRegistry.onDidChangeConfiguration(({ key, value }) => {
      if (key === KEY) this.#show(value);
    });
  }

  zoomIn(): void {
    const { step, maximum } = this.#getLimits();
    const level = this.precision(this.page.getZoomLevel(), step);
    if (level <= maximum) this.#apply(level);
  }

  zoomOut(): void {
    const { step, minimum } = this.#getLimits();
    const level = this.precision(this.page.getZoomLevel(), -step);
    if (level >= minimum) this.#apply(level);
  }

  resetZoom(): void {
    this.#apply(0);
  }

  saveValue(): void {
    this.configurationRegistry
      .updateConfigurationValue(KEY, this.page.getZoomLevel())
      .catch((error: unknown) => console.error('Error saving zoom level', error));
  }

  /** The sum without the tail of digits that floating-point numbers leave. */
  precision(value: number, delta: number): number {
    const decimals = (number: number): number => String(number).split('.')[1]?.length ?? 0;
    return Number((value + delta).toFixed(Math.max(decimals(value), decimals(delta))));
  }

  dispose(): void {
    this.#subscription.dispose();
  }

  /** The setting is declared later than the window is opened. */
  #getLimits(): { step: number; minimum: number; maximum: number } {
    const property = this.configurationRegistry.getConfigurationProperties()[KEY];
    return {
      step: property?.step || 0.5,
      minimum: property?.minimum || -3,
      maximum: Number(property?.maximum) || 3,
    };
  }

  /** People write settings by hand, too: what is no number counts as none. */
  #show(setting: unknown): void {
    this.page.setZoomLevel(Number(setting) || 0);
  }

  #apply(level: number): void {
    this.page.setZoomLevel(level);
    this.saveValue();
  }
}
