/** What went wrong, in the words of who says so. */
export function messageOf(error: unknown): string {
  return error instanceof Error ? error.message : String(error);
}
