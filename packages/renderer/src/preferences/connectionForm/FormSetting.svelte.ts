import type { IConfigurationPropertyRecordedSchema } from '@velkor-desktop/core-api/configuration';
import { EditedRecord } from '../records/EditedRecord.svelte.ts';

/** A field of a form, whose value is the form's own until it is sent. */
export class FormSetting extends EditedRecord {
  readonly id: string;
  #initial: unknown;

  constructor(
    record: IConfigurationPropertyRecordedSchema,
    private readonly onDidChange: () => void,
  ) {
    super(record);
    this.id = record.id ?? '';
  }

  /** Whether the user has chosen another value than the field had. */
  get isModified(): boolean {
    return this.value !== this.#initial;
  }

  /** What was typed meanwhile stays. */
  initialize(value: unknown): void {
    if (!this.isModified) this.value = value;
    this.#initial = value;
  }

  /** The value has been sent: even if that fails, the connection may have it from now on. */
  forgetInitial(): void {
    this.#initial = undefined;
  }

  /** The same field, as its setting is described now. */
  withRecord(record: IConfigurationPropertyRecordedSchema): FormSetting {
    if (JSON.stringify(record) === JSON.stringify(this.record)) return this;
    const setting = new FormSetting(record, this.onDidChange);
    setting.initialize(this.#initial);
    return Object.assign(setting, { value: this.value, error: this.error });
  }

  protected override accept(value: unknown): void {
    super.accept(value);
    this.onDidChange();
  }

  /** As forms send it: as a text, unless it is switched on or off. */
  get sent(): string | boolean {
    const { value, record } = this;
    return record.type === 'boolean' ? Boolean(value) : String(value ?? '');
  }
}
