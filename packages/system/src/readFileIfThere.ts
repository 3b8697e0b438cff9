import { readFile } from 'node:fs/promises';

/** The file's text; nothing when there is no file. */
export async function readFileIfThere(path: string): Promise<string | undefined> {
  try {
    return decode(await readFile(path));
  } catch (error: unknown) {
    if (error instanceof Error && 'code' in error && error.code === 'ENOENT') return undefined;
    throw error;
  }
}

/** What PowerShell redirects into a file is UTF-16, and begins with a mark that says so. */
export function decode(content: Buffer): string {
  const isUtf16 = content[0] === 0xff && content[1] === 0xfe;
  return isUtf16 ? content.toString('utf16le', 2) : content.toString();
}
