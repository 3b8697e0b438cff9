/** Plain data with each value and each kind of record written once. */
export interface Condensed {
  /** The texts, numbers and so on. */
  values: unknown[];
  /** The names of the fields, for each kind of record. */
  shapes: string[][];
  /** A `Tree` as JSON, which a browser reads many times faster than code. */
  tree: string;
}

/** The place of a value, a list with its elements, or a record with the place of its shape and its fields. */
type Tree = number | [kind: typeof LIST | number, parts: Tree[]];

const LIST = -1;

/** Long lists repeat themselves: a thousand containers, say, become a third as long. */
export function condense(data: unknown): Condensed {
  const values = new Map<unknown, number>();
  const shapes = new Map<string, number>();

  const toTree = (value: unknown): Tree => {
    if (typeof value !== 'object' || value === null) return placeOf(value, values);
    if (Array.isArray(value)) return [LIST, value.map(toTree)];
    const names: string[] = [];
    const fields: Tree[] = [];
    for (const [name, field] of Object.entries(value)) {
      if (field === undefined) continue;
      names.push(name);
      fields.push(toTree(field));
    }
    return [placeOf(JSON.stringify(names), shapes), fields];
  };

  const tree = JSON.stringify(toTree(data));
  return { values: [...values.keys()], shapes: Array.from(shapes.keys(), names => JSON.parse(names)), tree };
}

export function expand({ values, shapes, tree }: Condensed): unknown {
  const toValue = (node: Tree): unknown => {
    if (typeof node === 'number') return values[node];
    const [kind, parts] = node;
    const names = shapes[kind];
    if (!names) return parts.map(toValue);
    return Object.fromEntries(parts.map((part, index) => [names[index], toValue(part)]));
  };
  return toValue(JSON.parse(tree));
}

function placeOf<Value>(value: Value, places: Map<Value, number>): number {
  const place = places.get(value) ?? places.size;
  places.set(value, place);
  return place;
}
