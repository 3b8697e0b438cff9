const VALUE = /(?:Invalid|Duplicate|Unsupported) value(?=: )/g;

/** Leaves out the objects that a cluster repeats before it says what is wrong with them. Short values stay. */
export function withoutObjects(message: string): string {
  let result = '';
  let end = 0;
  for (const { 0: label, index } of message.matchAll(VALUE)) {
    // It stands in the value before.
    if (index < end) continue;
    const begin = index + label.length;
    const value = readValue(message, begin + 2);
    result += message.slice(end, value.isObject ? begin : value.end);
    end = value.end;
  }
  return result + message.slice(end);
}

/** Finds the end of a value, as Go or JSON writes it: of an object only where its braces are closed. */
function readValue(text: string, begin: number): { end: number; isObject: boolean } {
  let depth = 0;
  let isObject = false;
  let isQuoted = false;
  // A pattern would take minutes for some long texts.
  for (let end = begin; end < text.length; end++) {
    const character = text.charAt(end);
    if (isQuoted && character === '\\') end++;
    else if (character === '"') isQuoted = !isQuoted;
    else if (isQuoted) continue;
    else if ('{[('.includes(character)) depth++;
    else if ('}])'.includes(character)) depth--;
    else if (depth === 0 && ':,\n'.includes(character)) return { end, isObject };
    isObject ||= character === '{';
    if (depth < 0) return { end, isObject };
  }
  return { end: text.length, isObject: isObject && depth === 0 && !isQuoted };
}
