/**
 * Keeps the words that pass, in their order; two spaces in a row give `isKept` an empty word as
 * well.
 */
export function filterWords(text: string, isKept: (word: string) => boolean): string {
  return text.split(' ').filter(isKept).join(' ');
}
