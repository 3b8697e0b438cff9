import { filesize } from 'filesize';

export interface QuantityUnit {
  symbol: string;
  /** How much one of it is. */
  factor: number;
}

/** Whether a `SizeOrCpuRecordEditor` beside the setting's title tells its number. */
export function isQuantity(format: string | undefined): boolean {
  return format === 'memory' || format === 'diskSize' || format === 'cpu';
}

/** The unit in which a setting's number reads best: of bytes the largest that there is one of. */
export function quantityUnit(format: string | undefined, quantity: number): QuantityUnit {
  if (format !== 'memory' && format !== 'diskSize') return { symbol: '', factor: 1 };
  const { symbol, exponent } = filesize(quantity, { output: 'object' });
  return { symbol: String(symbol), factor: 1000 ** exponent };
}
