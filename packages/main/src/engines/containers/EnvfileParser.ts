/*
 * Turns env files into one flat list of entries. The files are read at the same time, yet their
 * entries keep the order of the paths, and one file that is refused fails the whole call.
 */
import { readFile, stat } from 'node:fs/promises';
import { decode } from '@velkor-desktop/system/readFileIfThere';

const MAXIMUM_SIZE = 1024 * 1024;

/** Reads environment files: lines KEY=VALUE, the value in quotes where it needs them, `#` before comments. */
export class EnvfileParser {
  async parseEnvFiles(paths: string[]): Promise<string[]> {
    const entries = await Promise.all(paths.map(path => this.parseEnvFile(path)));
    return entries.flat();
  }

  async parseEnvFile(path: string): Promise<string[]> {
    if ((await stat(path)).size > MAXIMUM_SIZE) {
      throw new Error(`Environment file ${path} is too big. Maximum size is 1MB.`);
    }
    // Editors of Windows begin files with a mark.
    const text = decode(await readFile(path)).replace(/^\uFEFF/, '');
    return text
      .split(/\r?\n/)
      .filter(line => line.trim() !== '' && !line.startsWith('#'))
      .map(line => parseLine(line, path));
  }
}

function parseLine(line: string, path: string): string {
  // The key ends at the first equals sign: E=a=b gives E and a=b. Without any, both stay empty and
  // the line is refused, while F= passes by its key.
  const [, key = '', value = ''] = /^([^=]*)=(.*)$/s.exec(line) ?? [];
  if (!key.trim() && !value) {
    throw new Error(
      `Environment file ${path} is not a valid env file. Each line should have the format KEY=VALUE, value being optional. Found ${line}`,
    );
  }
  return `${key.trim()}=${unquote(value).replaceAll('\\"', '"')}`;
}

function unquote(value: string): string {
  const quote = value[0];
  if (quote !== '"' && quote !== "'") return value.split(' #', 1)[0] ?? '';
  // The length keeps a lone quote, which is its own beginning and end, from becoming an empty
  // value.
  if (value.length > 1 && value.endsWith(quote)) return value.slice(1, -1);
  // A comment follows.
  const [, text] = new RegExp(`^${quote}(.*?)(?<!\\\\)${quote}`).exec(value) ?? [];
  return text ?? value;
}
