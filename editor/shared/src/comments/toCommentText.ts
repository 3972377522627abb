/** What a typed comment says. Files can't hold most control characters. */
export function toCommentText(typed: string): string {
  return typed.replace(/(?!\n)\p{Cc}/gu, " ").trim();
}
