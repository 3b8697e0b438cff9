const ID = /\b[\da-f]{8}(?:[\da-f]{56}|(?:-[\da-f]{4}){3}-[\da-f]{12})/g;

/** So many characters are hardly ever in an id by chance. */
const SURE_LENGTH = 5;

/** Whether a term has to be looked for in texts with shortened ids: "db" is in every second one. */
export function isOftenInIds(term: string): boolean {
  return term.length < SURE_LENGTH;
}

/** Leaves only the beginnings of the ids in a text that is in lower case. */
export function shortenIds(text: string): string {
  return text.replace(ID, id => id.slice(0, SURE_LENGTH - 1));
}
