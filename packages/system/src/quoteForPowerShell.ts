/** A text that PowerShell takes character by character. */
export function quoteForPowerShell(text: string): string {
  // It takes typographic quotes for plain ones.
  return `'${text.replaceAll(/['‘’‚‛]/g, '$&$&')}'`;
}
