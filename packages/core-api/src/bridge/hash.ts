import { area } from './area.ts';
import { request } from './operation.ts';

export const hash = area('util', {
  /** The digest in lower-case hexadecimal; SHA-512 when no algorithm is named. */
  createHash: request<[text: string, algorithm?: string], string, [algorithm: string, text: string]>({
    wire: (text, algorithm = 'sha512') => [algorithm, text],
  }),
});
