import { isMap, isNode, isPair, isScalar, type Scalar, stringify, type YAMLMap, type YAMLSeq } from 'yaml';
import { parseKubeconfigYaml } from './kubeconfigYaml.ts';

interface Part {
  start: number;
  end: number;
}

/** Changes a kubeconfig's text at a few places, and leaves every other character of it as it is. */
export class YamlText {
  readonly root: YAMLMap;
  readonly #changes: (Part & { text: string })[] = [];

  /** Fails with the place of the first mistake when the text isn't valid. */
  constructor(private readonly source: string) {
    const { contents } = parseKubeconfigYaml(source);
    if (!isMap(contents)) throw new Error('It has no fields.');
    this.root = contents;
  }

  /** Sets a field to a text, or takes it away. */
  set(map: YAMLMap, key: string, value: string | undefined): void {
    const pair = map.items.find(({ key: name }) => isScalar(name) && name.value === key);
    if (value === undefined) {
      if (pair) this.#remove(map, pair);
    } else if (!pair) {
      this.#append(map, `${key}: ${format(value, map)}`);
    } else {
      const { start, end } = locate(pair.value);
      const text = format(value, map, isScalar(pair.value) ? pair.value.type : undefined);
      // Where there was no value, the place is right after the colon.
      this.#changes.push({ start, end, text: start === end ? ` ${text}` : text });
    }
  }

  remove(list: YAMLSeq, item: YAMLMap): void {
    this.#remove(list, item);
  }

  /** Adds a copy of an item at the end of the list, with another text in one of its fields. */
  duplicate(list: YAMLSeq, item: YAMLMap, key: string, value: string): void {
    const field = item.get(key, true);
    const { start, end } = list.flow ? locate(item) : this.#linesOf(list, item);
    const replaced = locate(field);
    const copy =
      this.source.slice(start, replaced.start) +
      format(value, item, field?.type) +
      this.source.slice(replaced.end, end);
    this.#append(list, copy.trim());
  }

  toString(): string {
    let text = '';
    let done = 0;
    for (const change of this.#changes.toSorted((one, other) => one.start - other.start)) {
      text += this.source.slice(done, change.start) + change.text;
      done = change.end;
    }
    return text + this.source.slice(done);
  }

  #remove(collection: YAMLMap | YAMLSeq, item: unknown): void {
    this.#changes.push({ ...this.#partToRemove(collection, item), text: '' });
  }

  #partToRemove(collection: YAMLMap | YAMLSeq, item: unknown): Part {
    if (!collection.flow) return this.#linesOf(collection, item);
    const items: readonly unknown[] = collection.items;
    const index = items.indexOf(item);
    const [before, { start, end }, after] = [items[index - 1], locate(item), items[index + 1]];
    // With one of the commas beside it.
    if (after) return { start, end: locate(after).start };
    return { start: before ? locate(before).end : start, end };
  }

  #append(collection: YAMLMap | YAMLSeq, text: string): void {
    const last = collection.items.at(-1);
    if (collection.flow) {
      const { end } = locate(last);
      this.#changes.push({ start: end, end, text: `, ${text}` });
      return;
    }
    const { end } = this.#linesOf(collection, last);
    const [first] = collection.items;
    const column = this.#startOf(collection, first) - this.#lineStart(this.#startOf(collection, first));
    const isLineEnded = this.source[end - 1] === '\n';
    this.#changes.push({ start: end, end, text: `${isLineEnded ? '' : '\n'}${' '.repeat(column)}${text}\n` });
  }

  /** The whole lines that an item of a collection takes, which isn't written in one line with others. */
  #linesOf(collection: YAMLMap | YAMLSeq, item: unknown): Part {
    const { start, end } = locate(item);
    const contentEnd = start + this.source.slice(start, end).trimEnd().length;
    const lineEnd = this.source.indexOf('\n', contentEnd);
    return {
      start: this.#lineStart(this.#startOf(collection, item)),
      end: lineEnd < 0 ? this.source.length : lineEnd + 1,
    };
  }

  /** That of a list begins with its hyphen. */
  #startOf(collection: YAMLMap | YAMLSeq, item: unknown): number {
    const items: readonly unknown[] = collection.items;
    const { srcToken } = collection;
    const tokens = srcToken && 'items' in srcToken ? srcToken.items[items.indexOf(item)]?.start : undefined;
    return tokens?.find(({ type }) => type === 'seq-item-ind')?.offset ?? locate(item).start;
  }

  #lineStart(position: number): number {
    return this.source.lastIndexOf('\n', position - 1) + 1;
  }
}

/** Where a value, or a field with its value, stands in the text. */
function locate(part: unknown): Part {
  if (isPair(part)) return { start: locate(part.key).start, end: locate(part.value).end };
  const range = isNode(part) ? part.range : undefined;
  if (!range) throw new Error('A part of it has no place of its own.');
  return { start: range[0], end: range[1] };
}

/** In the quotes that stood there. What shares its line with others could be taken for more than one value without any. */
function format(value: string, { flow }: YAMLMap, type?: Scalar['type'] | string): string {
  const quotes = type === 'QUOTE_SINGLE' || type === 'QUOTE_DOUBLE' ? type : undefined;
  const defaultStringType = quotes ?? (flow ? 'QUOTE_DOUBLE' : 'PLAIN');
  // For `kubectl` more words are a boolean or a number than in newer YAML.
  return stringify(value, { defaultStringType, lineWidth: 0, compat: 'yaml-1.1' }).trimEnd();
}
