/*
 * Reads one setting from the configuration registry and fires an event when its value differs from
 * the one last reported. Listeners have to subscribe before `init`, which already reports the
 * first value.
 */
import { ExtensionLoaderSettings } from '@velkor-desktop/core-api';
import type { IConfigurationRegistry } from '@velkor-desktop/core-api/configuration';
import { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';

const KEY = `${ExtensionLoaderSettings.SectionName}.${ExtensionLoaderSettings.DevelopmentMode}`;

/** Follows the setting that shows the tools for extension developers. */
export class DevelopmentModeTracker {
  readonly #configurationRegistry: IConfigurationRegistry;
  readonly #emitter = new EventEmitter<boolean>();
  readonly onDidChangeDevelopmentMode = this.#emitter.event;
  /**
   * Undefined until the first report, so that even an initial `false` is fired.
   */
  #reported: boolean | undefined;
  #subscriptions = Disposable.noop;

  constructor(configurationRegistry: IConfigurationRegistry) {
    this.#configurationRegistry = configurationRegistry;
  }

  init(): void {
    this.refreshConfigurationValue();
    // Both of the registry's events are followed. If they tell of the same change, the second
    // refresh finds the value already reported and stays silent.
    this.#subscriptions = Disposable.from(
      this.#configurationRegistry.onDidUpdateConfiguration(({ properties }) => {
        if (properties.includes(KEY)) this.refreshConfigurationValue();
      }),
      this.#configurationRegistry.onDidChangeConfiguration(({ key }) => {
        if (key === KEY) this.refreshConfigurationValue();
      }),
    );
  }

  refreshConfigurationValue(): void {
    const value = this.#configurationRegistry
      .getConfiguration(ExtensionLoaderSettings.SectionName)
      .get(ExtensionLoaderSettings.DevelopmentMode, false);
    if (value === this.#reported) return;
    // Stored before firing, so a listener that causes another refresh doesn't get the same value
    // twice.
    this.#reported = value;
    this.#emitter.fire(value);
  }

  dispose(): void {
    this.#subscriptions.dispose();
    this.#emitter.dispose();
  }
}
