export interface TextPiece {
  text: string;
  isMatch: boolean;
}

/** Cuts a text at every place where the query stands in it, letter for letter but for their case. */
export function splitMatches(text: string, query: string): TextPiece[] {
  if (!query) return text ? [{ text, isMatch: false }] : [];
  const pattern = new RegExp(`(${query.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&')})`, 'gi');
  return text
    .split(pattern)
    .map((piece, index) => ({ text: piece, isMatch: index % 2 === 1 }))
    .filter(piece => piece.text !== '');
}
