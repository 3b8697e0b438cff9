/** Whether Control or Command makes the key a shortcut. With both, it is one of macOS itself. */
export function hasCommandKey({ ctrlKey, metaKey }: KeyboardEvent): boolean {
  return ctrlKey !== metaKey;
}
