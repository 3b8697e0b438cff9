import { DEFAULT_PREFIX } from '@velkor-desktop/core-api/images/defaultRegistry';

const { compare } = new Intl.Collator();

/** Orders proposed names: by the preferred registries, then those that go on from the typed text. */
export function compareImageNames(
  text: string,
  registries: readonly string[] = [],
): (a: string, b: string) => number {
  const rank = (name: string): number => {
    const index = registries.findIndex(registry => name.startsWith(`${registry}/`));
    return index < 0 ? registries.length : index;
  };
  const isContinued = (name: string): boolean =>
    name.startsWith(text) || name.startsWith(`${DEFAULT_PREFIX}${text}`);
  return (a, b) => rank(a) - rank(b) || Number(isContinued(b)) - Number(isContinued(a)) || compare(a, b);
}
