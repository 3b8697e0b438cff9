/*
 * Turns command-line arguments into an output folder, an optional single extension and an optional
 * login. The output is checked first; then both pairs of options go through one helper, which
 * answers two texts, or nothing when neither option is given, and throws for half a pair or a
 * repeated option.
 */
import { isAbsolute } from 'node:path';
import { parseArgs as parse } from 'node:util';
import type { RemoteExtensionConfig } from '../../product/ProductConfiguration.ts';

export interface Login {
  username: string;
  secret: string;
}

interface DownloadArguments {
  /** Gets a folder for each extension. */
  output: string;
  /** The only one to download; without it those of the product. */
  extension?: RemoteExtensionConfig;
  auth?: Login;
}

/**
 * A plain string option given twice would keep just its last value; as a list, the repetition can
 * be counted and refused.
 */
const repeatable = { type: 'string', multiple: true } as const;

export function parseArgs(args: string[]): DownloadArguments {
  const { values } = parse({
    args,
    options: {
      output: { type: 'string' },
      oci: repeatable,
      name: repeatable,
      'registry-user': repeatable,
      'registry-secret': repeatable,
    },
  });
  const { output } = values;
  if (!output) throw new Error('missing output argument');
  if (!isAbsolute(output)) throw new Error('the output should be an absolute directory');
  const extension = readPair(values, 'oci', 'name');
  const auth = readPair(values, 'registry-user', 'registry-secret');
  return {
    output,
    extension: extension && { oci: extension[0], name: extension[1] },
    auth: auth && { username: auth[0], secret: auth[1] },
  };
}

/** Options that go together. */
function readPair<Name extends string>(
  values: Partial<Record<Name, string[]>>,
  first: Name,
  second: Name,
): [string, string] | undefined {
  const [one = [], two = []] = [values[first], values[second]];
  if (one.length + two.length === 0) return undefined;
  // Catches an absent option and an empty text alike. Past this check both lists have an entry, so
  // a sum above 2 means a repetition: two `--oci` and one `--name` make 3.
  if (!one[0] || !two[0]) {
    throw new Error(`when specifying --${first} or --${second}, both should be provided as valid string`);
  }
  if (one.length + two.length > 2) {
    throw new Error(`when specifying --${first} and --${second}, only one is allowed`);
  }
  return [one[0], two[0]];
}
