import { decode, encode, type SourceMapLine } from '@jridgewell/sourcemap-codec';
import { escapeNonAscii } from './escapeNonAscii.ts';

/**
 * The source map for the code once it is plain ASCII. Node.js reads it with the first error whose stack somebody asks for, and
 * keeps it. One place for each line is enough for stacks: those of all words, and the sources' text, would take many times the
 * memory, and hold up the program.
 */
export function compactMap(text: string, code: string): string {
  const { mappings, sourcesContent: _, ...map } = JSON.parse(text);
  const lines = code.split('\n');
  const places = decode(mappings).map((line, index) => compactLine(line, lines[index] ?? ''));
  return JSON.stringify({ ...map, names: [], mappings: encode(places) });
}

function compactLine(places: SourceMapLine, code: string): SourceMapLine {
  let end = 0;
  let column = 0;
  return places
    .filter(([, source, line], index) => {
      const before = places[index - 1];
      return before?.[1] !== source || before?.[2] !== line;
    })
    .map(place => {
      column += escapeNonAscii(code.slice(end, place[0])).length;
      end = place[0];
      // Without its name, which would be taken for that of the function around it.
      return place.length === 1 ? [column] : [column, place[1], place[2], place[3]];
    });
}
