/**
 * Sorts a copy; of an even count, takes the upper middle: [4, 1, 3, 2] gives 3.
 */
export function median(values) {
  return values.toSorted((first, second) => first - second)[Math.floor(values.length / 2)];
}
