import { failureOf } from '@velkor-desktop/core-api/bridge/envelope';
import { hasDefaultScope } from '../../configuration/hasDefaultScope.ts';
import { EditedRecord } from './EditedRecord.svelte.ts';
import { effectiveNumberDefault } from './effectiveNumberDefault.ts';

/** Typing on within this time puts off the saving. */
const SAVE_DELAY = 1000;

/** A setting that is saved as the user changes it. */
export class EditedSetting extends EditedRecord {
  isLoaded = $state(false);
  #save: { timer: ReturnType<typeof setTimeout>; value: unknown } | undefined;

  /** Shows what is stored, whoever changes it, until the returned function is called. That saves at once what isn't yet. */
  follow(): () => void {
    const changes = window.events.receive('configuration-changed', ({ key }) => {
      if (key === this.record.id) void this.#load();
    });
    const save = (): void => this.save();
    // By the time of `pagehide` the page's requests are no longer heard.
    window.addEventListener('beforeunload', save);
    void this.#load();
    return () => {
      changes.dispose();
      window.removeEventListener('beforeunload', save);
      save();
    };
  }

  /** At once, if there is something that waits for it. */
  save(): void {
    void this.#flush();
  }

  async #load(): Promise<void> {
    const { id, scope } = this.record;
    try {
      const readScope = hasDefaultScope(scope) ? 'DEFAULT' : [scope].flat()[0];
      const stored = id && (await window.getConfigurationValue(id, readScope));
      // What the user has typed meanwhile is newer.
      if (!this.#save) this.value = this.#toShown(stored);
    } catch (error: unknown) {
      console.error(`Error getting initial value of ${id}`, error);
    } finally {
      this.isLoaded = true;
    }
  }

  get canBeReset(): boolean {
    const { default: standard, locked } = this.record;
    // Nor can a list be edited here.
    if (locked || standard === undefined || Array.isArray(this.value)) return false;
    return this.value !== undefined && this.value !== this.#standard;
  }

  get #standard(): unknown {
    const { type, default: standard } = this.record;
    return this.#toShown(type === 'number' ? effectiveNumberDefault(this.record) : standard);
  }

  /** An experimental feature that is on has an object for its own settings. */
  #toShown(value: unknown): unknown {
    const { type } = this.record;
    return type === 'boolean' || type === 'object' ? Boolean(value) : value;
  }

  protected override accept(value: unknown): void {
    super.accept(value);
    clearTimeout(this.#save?.timer);
    const saved = this.record.type === 'object' && value ? {} : value;
    this.#save = { value: saved, timer: setTimeout(() => void this.#flush(), SAVE_DELAY) };
  }

  /** Nor is what was on the way to it saved. */
  override refuse(error: string): void {
    super.refuse(error);
    clearTimeout(this.#save?.timer);
    this.#save = undefined;
  }

  resetToDefault(): void {
    this.change(this.#standard);
    this.save();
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
