/*
 * Turns type and mode into ten characters: one for the type, then three each for owner, group and
 * others.
 */
import type { ImageFile } from '@velkor-desktop/core-api/image-files';

/** In the form in which `ls` lists them: "-rw-r--r--". */
export function getPermissionText({ type, mode }: Pick<ImageFile, 'type' | 'mode'>): string {
  const letter = (bit: number, text: string): string => (mode & bit ? text : '-');
  // For the owner, 0o4755 has both bits and gives "s"; 0o6644 lacks execution, so the dash from
  // letter becomes "S".
  const execution = (bit: number, special: number, text: string): string =>
    mode & special ? letter(bit, text).replace('-', text.toUpperCase()) : letter(bit, 'x');
  return [
    type === 'directory' ? 'd' : '-',
    ...[letter(0o400, 'r'), letter(0o200, 'w'), execution(0o100, 0o4000, 's')],
    ...[letter(0o40, 'r'), letter(0o20, 'w'), execution(0o10, 0o2000, 's')],
    ...[letter(0o4, 'r'), letter(0o2, 'w'), mode & 0o1000 ? 't' : letter(0o1, 'x')],
  ].join('');
}
