import { parse, stringify } from 'smol-toml';
import type { RegistryConfigurationEntry, RegistryConfigurationFile } from './RegistryConfiguration.ts';

// Keeps 1 and 1.0 apart.
const parseExactly = (text: string) => parse(text, { integersAsBigInt: true });
const stringifyExactly = (document: object): string => stringify(document, { numbersAsFloat: true });

export function parseRegistries(text: string): RegistryConfigurationFile {
  const document = parseExactly(text);
  const registry: unknown[] = Array.isArray(document.registry) ? document.registry : [];
  return { ...document, registry: registry.filter(isTable) };
}

/** The text of the changed file. The user's comments survive when there are just new registries. */
export function formatRegistries(text: string, file: RegistryConfigurationFile): string {
  const whole = stringifyExactly(file);
  const known = parseRegistries(text);
  if (whole === stringifyExactly(known)) return text;
  const added = stringifyExactly({ registry: file.registry.slice(known.registry.length) });
  const extended = [text.trimEnd(), added].filter(Boolean).join('\n\n');
  try {
    if (stringifyExactly(parseExactly(extended)) === whole) return extended;
  } catch {
    // A list that is written in another way can't be extended like this.
  }
  return whole;
}

function isTable(value: unknown): value is RegistryConfigurationEntry {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}
