/*
 * Turns a text into a number or a message: the spelling comes first, then the maximum, then the
 * minimum, and the first failure ends it.
 */
import { readNumber } from './readNumber.ts';

export type NumberInputType = 'number' | 'integer';

export interface NumberRules {
  type: NumberInputType;
  minimum?: number;
  maximum?: number;
}

/** The number that `text` spells, absent when it spells none of the wanted type, and what is wrong with it. */
export function validateNumber(text: string, rules: NumberRules): { value?: number; error?: string } {
  const { type, minimum, maximum } = rules;
  if (!spellsNumber(text, type)) {
    return { error: type === 'integer' ? 'The value must be a whole number' : 'The value must be a number' };
  }
  // Never NaN here, as spellsNumber has read the same text; an empty text gives 0, which must
  // still pass the bounds.
  const value = readNumber(text);
  if (maximum !== undefined && value > maximum) {
    return { value, error: `The value cannot be greater than ${maximum}` };
  }
  if (minimum !== undefined && value < minimum) {
    return { value, error: `The value cannot be less than ${minimum}` };
  }
  return { value };
}

export function spellsNumber(text: string, type: NumberInputType): boolean {
  const number = readNumber(text);
  // Goes by the value, so 3.0 passes; NaN is no integer either.
  return type === 'integer' ? Number.isInteger(number) : !Number.isNaN(number);
}
