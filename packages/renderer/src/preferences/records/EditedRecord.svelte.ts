import type { IConfigurationPropertyRecordedSchema } from '@velkor-desktop/core-api/configuration';

/** The types of settings that take a value, by the value's own type. */
const FITTING = new Map<string, readonly string[]>([
  ['boolean', ['boolean', 'object']],
  ['number', ['number', 'integer']],
  ['string', ['string']],
]);

/** What a form has for a setting, and what is wrong with it. */
export class EditedRecord {
  value = $state.raw<unknown>();
  error = $state('');

  constructor(
    readonly record: IConfigurationPropertyRecordedSchema,
    value?: unknown,
  ) {
    this.value = value;
  }

  /** Whether it is only shown. */
  get isFixed(): boolean {
    return Boolean(this.record.readonly || this.record.locked);
  }

  change(value: unknown): void {
    const { type } = this.record;
    const fitting = FITTING.get(typeof value) ?? [];
    if ([type].flat().some(name => name !== undefined && fitting.includes(name))) this.accept(value);
    else this.refuse(`Value type provided is ${typeof value} instead of ${type}.`);
  }

  /** What was typed is no value for the setting. */
  refuse(error: string): void {
    this.error = error;
  }

  protected accept(value: unknown): void {
    this.value = value;
    this.error = '';
  }
}
