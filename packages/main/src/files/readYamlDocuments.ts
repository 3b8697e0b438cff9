/**
 * Numbers as `kubectl` reads them, from `0644` and `0b11` to `1_000`. All else that begins like a number is a text, be it a time, a
 * date, a pair of ports or `e2`.
 */
const createNumberTag = (refusesRounding: boolean) =>
  ({
    tag: 'tag:yaml.org,2002:float',
    default: true,
    test: /^[-+]?[.\de]/i,
    resolve: (text: string, onError: (message: string) => void) => {
      const [, sign, written = ''] = /^([-+]?)(.*)$/s.exec(text.replaceAll('_', '')) ?? [];
      const digits = /^0[0-7]+$/.test(written) ? `0o${written}` : written;
      const value = Number(digits);
      // Also one that is too large, as the short hash of a commit can be: `1234e567`.
      if (!Number.isFinite(value)) return text;
      if (refusesRounding && isRounded(digits, value)) {
        // The first is enough. For each, the parser copies its line, which can be the whole file.
        refusesRounding = false;
        onError(`${text} is too large a number to be kept exactly. If it is a text, put it in quotes`);
      }
      return sign === '-' ? -value : value;
    },
  }) as const;

/** Whether a whole number has other digits by now than were written. */
function isRounded(digits: string, value: number): boolean {
  if (Number.isSafeInteger(value) || !/^(\d+|0[box]\w+)$/i.test(digits)) return false;
  const [kept = ''] = String(value).replace('.', '').split('e');
  return kept.replace(/0+$/, '') !== String(BigInt(digits)).replace(/0+$/, '');
}

/**
 * What the documents of a YAML text say. They mean what they mean to `kubectl`, for which `yes` and `on` are booleans. Fails with
 * the place of the first mistake.
 *
 * @param refusesRounding whether a whole number is a mistake, too, that is too large to keep its digits
 */
export async function readYamlDocuments(text: string, refusesRounding = false): Promise<unknown[]> {
  const { parseAllDocuments } = await import('yaml');
  const { toPlainData } = await import('@velkor-desktop/system/toPlainData');
  const documents = parseAllDocuments(text, {
    schema: 'yaml-1.1',
    customTags: tags => [createNumberTag(refusesRounding), ...tags],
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
