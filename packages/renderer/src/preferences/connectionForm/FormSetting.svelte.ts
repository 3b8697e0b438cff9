import type { IConfigurationPropertyRecordedSchema } from '@velkor-desktop/core-api/configuration';
import { EditedRecord } from '../records/EditedRecord.svelte.ts';

/** A field of a form, whose value is the form's own until it is sent. */
export class FormSetting extends EditedRecord {
  readonly id: string;
  /** Whether the user has chosen the value. */
  isModified = $state(false);

  constructor(
    record: IConfigurationPropertyRecordedSchema,
    private readonly onDidChange: () => void,
  ) {
    super(record);
    this.id = record.id ?? '';
  }

  /** The same field, as its setting is described now. */
  withRecord(record: IConfigurationPropertyRecordedSchema): FormSetting {
    if (JSON.stringify(record) === JSON.stringify(this.record)) return this;
    const { value, error, isModified } = this;
    return Object.assign(new FormSetting(record, this.onDidChange), { value, error, isModified });
  }

  protected override accept(value: unknown): void {
    super.accept(value);
    this.isModified = true;
    this.onDidChange();
  }

  /** As forms send it: as a text, unless it is switched on or off. */
  get sent(): string | boolean {
    const { value, record } = this;
    return record.type === 'boolean' ? Boolean(value) : String(value ?? '');
  }
}
