/** Returns the keys of unsent text that the user would miss: not empty, and different from the existing comment. */
export function findUnsentKeys(
  unsent: ReadonlyMap<string, string>,
  textOf: (commentId: string) => string | undefined,
): string[] {
  return [...unsent.entries()].flatMap(([key, text]) =>
    text.trim() && text.trim() !== textOf(key)?.trim() ? [key] : [],
  );
}
