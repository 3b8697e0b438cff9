import { parse, parseDocument, patch, stringify } from '@decimalturn/toml-patch';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { changeFile } from '@velkor-desktop/system/changeFile';
import { readFileIfThere } from '@velkor-desktop/system/readFileIfThere';
import { Mutex } from 'async-mutex';

export type TomlTable = Record<string, unknown>;

/** A TOML file of the user's, of which we change a few values. All else in it stays as it is, comments too. */
export class TomlFile {
  readonly #mutex = new Mutex();

  constructor(
    private readonly getPath: () => string,
    /** What a new file begins with. */
    private readonly template = '',
  ) {}

  /** An empty table when there is no file. */
  async read(): Promise<TomlTable> {
    return this.#parse((await readFileIfThere(this.getPath())) ?? '');
  }

  /** Changes the file's current content; no other change comes in between. Nothing is written when nothing changes. */
  change(change: (document: TomlTable) => void): Promise<void> {
    return this.#mutex.runExclusive(() =>
      changeFile(this.getPath(), (text = this.template) => {
        const document = this.#parse(text);
        const lists = copyLists(document);
        change(document);
        const changed = format(addInnerTables(removeTables(text, lists, document), document), document);
        return changed === text ? undefined : changed;
      }),
    );
  }

  #parse(text: string): TomlTable {
    try {
      return parse(text);
    } catch (cause: unknown) {
      throw new Error(`${this.getPath()} can't be read. Correct or remove it. ${messageOf(cause)}`, {
        cause,
      });
    }
  }
}

export function isTable(value: unknown): value is TomlTable {
  return typeof value === 'object' && value !== null && !Array.isArray(value) && !(value instanceof Date);
}

function copyLists(document: TomlTable): Map<string, unknown[]> {
  return new Map(
    Object.entries(document).flatMap(([name, value]) => (Array.isArray(value) ? [[name, [...value]]] : [])),
  );
}

/**
 * Takes out the tables that have gone from their list. The library would also take what belongs to the others in the list,
 * such as the mirrors of registries.
 */
function removeTables(text: string, lists: Map<string, unknown[]>, document: TomlTable): string {
  const lines = text.split('\n');
  const removed = new Set<number>();
  const current = new Map<string, unknown>();
  for (const block of parseDocument(text).cst) {
    if (!('items' in block)) continue;
    const [name = '', ...path] = block.key.item.value;
    if (path.length === 0) current.set(name, lists.get(name)?.shift());
    const table = current.get(name);
    const list = document[name];
    if (!table || (Array.isArray(list) && list.includes(table))) continue;
    // A comment at the end may be about the next table.
    const { end } = (block.items.findLast(item => 'key' in item) ?? block.key).loc;
    let start = block.loc.start.line;
    while (start > 1 && lines[start - 2]?.trim() === '') start--;
    for (let line = start; line <= end.line; line++) removed.add(line);
  }
  return lines.filter((_, index) => !removed.has(index + 1)).join('\n');
}

/**
 * Begins the tables that lists get within a list's tables, such as the first mirror of a registry. The library would write
 * them into a line.
 */
function addInnerTables(text: string, document: TomlTable): string {
  const lines = text.trimEnd().split('\n');
  const known = parse(text);
  const blocks = parseDocument(text).cst.filter(block => 'items' in block);
  const inserted = new Map<number, string[]>();
  for (const [name, list] of Object.entries(document)) {
    if (!Array.isArray(list) || !list.some(table => listInnerTables(table).length > 0)) continue;
    const ends = blocks
      .filter(({ key }) => key.item.value.length === 1 && key.item.value[0] === name)
      .map(({ loc }) => loc.end.line);
    const knownList: unknown = known[name] ?? [];
    // One that is written in a line of its own stays so.
    if (!Array.isArray(knownList) || knownList.length !== ends.length) continue;
    for (const [index, table] of list.entries()) {
      const before: unknown = knownList[index];
      const headers = listInnerTables(table)
        .filter(key => !isTable(before) || !(key in before))
        .map(key => `\n[[${name}.${key}]]`);
      if (before === undefined) headers.unshift(`\n[[${name}]]`);
      const line = ends[index] ?? lines.length;
      inserted.set(line, [...(inserted.get(line) ?? []), ...headers]);
    }
  }
  if (inserted.size === 0) return text;
  const changed = lines.flatMap((line, index) => [line, ...(inserted.get(index + 1) ?? [])]).join('\n');
  return `${text.trim() ? changed : changed.trimStart()}\n`;
}

/** The keys of the table whose values are lists of tables. */
function listInnerTables(table: unknown): string[] {
  if (!isTable(table)) return [];
  return Object.keys(table).filter(key => {
    const value = table[key];
    return Array.isArray(value) && value.length > 0 && value.every(isTable);
  });
}

function format(text: string, document: TomlTable): string {
  const known = Object.keys(parse(text));
  const isKnown = ([key]: [string, unknown]): boolean => known.includes(key);
  const entries = Object.entries(document);
  const patched = patch(text, Object.fromEntries(entries.filter(isKnown)));
  const added = entries.filter(entry => !isKnown(entry));
  if (added.length === 0) return patched;
  // The library can't add the first table of a list to a document.
  return [patched.trimEnd(), stringify(Object.fromEntries(added))].filter(Boolean).join('\n\n');
}
