import { JSONParser } from '@streamparser/json';

/** The records that follow one another in a stream of JSON, each as soon as it is whole. */
export async function* readJsonValues<Value extends object>(
  stream: AsyncIterable<string | Uint8Array>,
): AsyncGenerator<Value> {
  let values: Value[] = [];
  let failure: Error | undefined;
  const parser = new JSONParser({ paths: ['$'], separator: '', keepStack: false });
  parser.onValue = ({ value }) => {
    if (isRecord<Value>(value)) values.push(value);
  };
  parser.onError = error => {
    failure = error;
  };
  for await (const chunk of stream) {
    parser.write(chunk);
    yield* values;
    values = [];
    if (failure) throw failure;
  }
}

/** Whoever reads the stream knows what its records are. */
function isRecord<Value extends object>(value: unknown): value is Value {
  return typeof value === 'object' && value !== null;
}
