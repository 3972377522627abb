/** Normalizes the text of a comment. Files can't contain most control characters. */
export function toCommentText(typed: string): string {
  return typed.replace(/(?!\n)\p{Cc}/gu, " ").trim();
}
