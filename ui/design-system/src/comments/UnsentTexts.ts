/** What the user has written and not sent, by the key of its field. It is observable, and outlives the fields. */
export interface UnsentTexts {
  get(key: string): string | undefined;
  set(key: string, text: string): unknown;
  delete(key: string): unknown;
}

/** The key of the answer to a thread. That of a comment which is being edited is its id. */
export function answerKeyOf(threadId: string): string {
  return `answer to ${threadId}`;
}
