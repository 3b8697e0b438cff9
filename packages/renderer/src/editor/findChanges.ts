export interface TextChange {
  from: number;
  to: number;
  insert: string;
}

/** The parts of a text that differ from the new one, in their order. What lies between them can stay as it is. */
export function findChanges(text: string, newText: string): TextChange[] {
  const lines = splitLines(text);
  const newLines = splitLines(newText);
  const places = findUnique(lines);
  const newPlaces = findUnique(newLines);
  const changes: TextChange[] = [];
  let [line, newLine, position] = [0, 0, 0];
  const compare = (end: number, newEnd: number): void => {
    const old = lines.slice(line, end).join('');
    const change = narrow(position, old, newLines.slice(newLine, newEnd).join(''));
    if (change) changes.push(change);
    [line, newLine, position] = [end, newEnd, position + old.length];
  };
  // Lines that can't be mistaken for others hold the two together.
  for (const [content, place] of places) {
    const newPlace = newPlaces.get(content) ?? -1;
    if (newPlace >= newLine) compare(place, newPlace);
  }
  compare(lines.length, newLines.length);
  return changes;
}

const splitLines = (text: string): string[] => text.split(/(?<=\n)/);

/** Where each line is that is there once, in their order. */
function findUnique(lines: readonly string[]): ReadonlyMap<string, number> {
  const places = new Map<string, number>();
  const repeated = new Set<string>();
  for (const [index, line] of lines.entries()) {
    if (places.has(line)) repeated.add(line);
    places.set(line, index);
  }
  for (const line of repeated) places.delete(line);
  return places;
}

/** Leaves out what both begin and end with. */
function narrow(start: number, old: string, text: string): TextChange | undefined {
  if (old === text) return undefined;
  const shortest = Math.min(old.length, text.length);
  let from = 0;
  while (from < shortest && old[from] === text[from]) from++;
  let rest = 0;
  while (rest < shortest - from && old.at(-1 - rest) === text.at(-1 - rest)) rest++;
  return { from: start + from, to: start + old.length - rest, insert: text.slice(from, text.length - rest) };
}
