import { failureOf } from '@velkor-desktop/core-api/bridge/envelope';
import type { IConfigurationPropertyRecordedSchema } from '@velkor-desktop/core-api/configuration';
import { configurationChangeRelay } from '../../stores/configurationChangeRelay.ts';
import { effectiveNumberDefault } from './effectiveNumberDefault.ts';

/** Typing on within this time puts off the saving. */
const SAVE_DELAY = 1000;

/** The types of settings that take a value, by the value's own type. */
const FITTING = new Map<string, readonly string[]>([
  ['boolean', ['boolean', 'object']],
  ['number', ['number', 'integer']],
  ['string', ['string']],
]);

/** A setting's value while the user sees it and may change it. */
export class EditedSetting {
  value = $state.raw<unknown>();
  error = $state('');
  #save: { timer: ReturnType<typeof setTimeout>; value: unknown } | undefined;
  readonly #load = (): void => void this.load();

  constructor(readonly record: IConfigurationPropertyRecordedSchema) {
    if (record.id) configurationChangeRelay.addEventListener(record.id, this.#load);
  }

  async load(): Promise<void> {
    const { id, scope, type } = this.record;
    try {
      const stored = id && (await window.getConfigurationValue(id, [scope ?? 'DEFAULT'].flat()[0]));
      // What the user has typed meanwhile is newer.
      if (!this.#save) this.value = type === 'boolean' || type === 'object' ? Boolean(stored) : stored;
    } catch (error: unknown) {
      console.error(`Error getting initial value of ${id}`, error);
    }
  }

  get canBeReset(): boolean {
    const { default: standard, locked } = this.record;
    return !locked && standard !== undefined && this.value !== undefined && this.value !== standard;
  }

  change(value: unknown): void {
    const { type } = this.record;
    const fitting = FITTING.get(typeof value) ?? [];
    if (![type].flat().some(name => name !== undefined && fitting.includes(name))) {
      this.error = `Value type provided is ${typeof value} instead of ${type}.`;
      return;
    }
    this.value = value;
    this.error = '';
    clearTimeout(this.#save?.timer);
    // An experimental feature that is on has an object for its own settings.
    const saved = type === 'object' && value ? {} : value;
    this.#save = { value: saved, timer: setTimeout(() => void this.#flush(), SAVE_DELAY) };
  }

  reset(): void {
    const { type, default: standard } = this.record;
    this.change(type === 'number' ? effectiveNumberDefault(this.record) : standard);
    void this.#flush();
  }

  /** What isn't saved yet is saved at once. */
  dispose(): void {
    if (this.record.id) configurationChangeRelay.removeEventListener(this.record.id, this.#load);
    void this.#flush();
  }

  async #flush(): Promise<void> {
    const save = this.#save;
    const { id, scope, experimental } = this.record;
    if (!save || !id) return;
    clearTimeout(save.timer);
    this.#save = undefined;
    try {
      if (experimental) await window.updateExperimentalConfigurationValue(id, save.value, scope);
      else await window.updateConfigurationValue(id, save.value, scope);
    } catch (error: unknown) {
      this.error = failureOf(error).message;
    }
  }
}
