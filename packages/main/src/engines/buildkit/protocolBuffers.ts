type Value = bigint | number | string | Uint8Array;

/** The fields of a message in the form of Protocol Buffers, by their numbers; of one that repeats the last. */
export function readMessage(bytes: Buffer): Map<number, number | Buffer> {
  return new Map(readFields(bytes));
}

export function* readFields(bytes: Buffer): Generator<[field: number, value: number | Buffer]> {
  let position = 0;
  const readNumber = (): number => {
    let value = 0;
    for (let factor = 1; ; factor *= 128) {
      const byte = bytes.readUInt8(position++);
      value += (byte % 128) * factor;
      if (byte < 128) return value;
    }
  };
  while (position < bytes.length) {
    const key = readNumber();
    const field = Math.floor(key / 8);
    switch (key % 8) {
      case 0:
        yield [field, readNumber()];
        break;
      case 2: {
        const length = readNumber();
        yield [field, bytes.subarray(position, position + length)];
        position += length;
        break;
      }
      default:
        position += key % 8 === 1 ? 8 : 4;
    }
  }
}

/** A message of these fields, by their numbers. */
export function writeMessage(fields: Record<number, Value | undefined>): Buffer {
  const parts = Object.entries(fields).flatMap(([field, value]) => {
    // By the format's rules a missing field has that value.
    if (!value) return [];
    if (typeof value === 'number' || typeof value === 'bigint')
      return [writeNumber(Number(field) * 8), writeNumber(value)];
    const bytes = Buffer.from(value);
    return [writeNumber(Number(field) * 8 + 2), writeNumber(bytes.length), bytes];
  });
  return Buffer.concat(parts);
}

function writeNumber(value: bigint | number): Buffer {
  const bytes: number[] = [];
  let rest = BigInt.asUintN(64, BigInt(value));
  for (; rest > 127n; rest >>= 7n) bytes.push(Number(rest % 128n) + 128);
  return Buffer.from([...bytes, Number(rest)]);
}
