/*
 * Turns an object into YAML text without folding long lines.
 */
import { dump } from 'js-yaml';

export const writeYaml = (object: object): string =>
  dump(object, { seqNoIndent: true, quoteStyle: 'double', lineWidth: -1 });
