/**
 * Numbers as `kubectl` reads them, from `0644` and `0b11` to `1_000`. All else that begins like a number is a text, be it a time, a
 * date, a pair of ports or `e2`.
 */
const number = {
  tag: 'tag:yaml.org,2002:float',
  default: true,
  test: /^[-+]?[.\de]/i,
  resolve: (text: string) => {
    const [, sign, digits = ''] = /^([-+]?)(.*)$/s.exec(text.replaceAll('_', '')) ?? [];
    const value = Number(/^0[0-7]+$/.test(digits) ? `0o${digits}` : digits);
    // Also one that is too large, as the short hash of a commit can be: `1234e567`.
    if (!Number.isFinite(value)) return text;
    return sign === '-' ? -value : value;
  },
} as const;

/**
 * What the documents of a YAML text say. They mean what they mean to `kubectl`, for which `yes` and `on` are booleans. Fails with
 * the place of the first mistake.
 */
export async function readYamlDocuments(text: string): Promise<unknown[]> {
  const { parseAllDocuments } = await import('yaml');
  const { toPlainData } = await import('@velkor-desktop/system/toPlainData');
  const documents = parseAllDocuments(text, {
    schema: 'yaml-1.1',
    customTags: tags => [number, ...tags],
    merge: true,
    // The last one counts.
    uniqueKeys: false,
  });
  return Array.from(documents, document => {
    const [error] = document.errors;
    // After the place comes a drawing of it, of which a message leaves only a muddle.
    if (error) throw new Error(error.message.replace(/:\n.*$/s, '.'), { cause: error });
    return toPlainData(document);
  });
}
