/** The keys of the texts that would be a loss: not blank, nor what the edited comment says anyway. */
export function findUnsentKeys(
  unsent: ReadonlyMap<string, string>,
  textOf: (commentId: string) => string | undefined,
): string[] {
  return [...unsent.entries()].flatMap(([key, text]) =>
    text.trim() && text.trim() !== textOf(key)?.trim() ? [key] : [],
  );
}
