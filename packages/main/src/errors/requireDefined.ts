/** Gives the value on, or fails with the message when there is none. */
export function requireDefined<T>(value: T, message: string): NonNullable<T> {
  if (value === undefined || value === null) throw new Error(message);
  return value;
}
