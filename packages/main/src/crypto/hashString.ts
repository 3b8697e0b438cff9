import { createHash } from 'node:crypto';

/** The text's digest in hexadecimal. Fails for an algorithm that the platform doesn't know. */
export function hashString(text: string, algorithm = 'sha512'): string {
  return createHash(algorithm).update(text).digest('hex');
}
