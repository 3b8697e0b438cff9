/** Fails for JSON that is no object (a list, `null`) as for text that is no JSON: both make a settings file useless. */
export function parseJsonObject(text: string): Record<string, unknown> {
  // Some editors and shells on Windows start a text file with a byte-order mark.
  const value: unknown = JSON.parse(text.replace(/^\uFEFF/, ''));
  if (typeof value !== 'object' || value === null || Array.isArray(value)) {
    throw new SyntaxError('The file holds no JSON object');
  }
  return { ...value };
}
