/** What the user has written and not sent, by the key of its field. It is observable, and outlives the fields. */
export interface UnsentTexts {
  get(key: string): string | undefined;
  set(key: string, text: string): unknown;
  delete(key: string): unknown;
}

/** Such a text whose field has the focus, and what is selected in it. */
export interface FocusedText {
  readonly key: string;
  readonly selection: readonly [start: number, end: number];
}

/** Also asked where there is no page. */
export function focusedText(): FocusedText | undefined {
  const field = globalThis.document?.activeElement;
  const key = field?.closest<HTMLElement>("[data-text-key]")?.dataset.textKey;
  if (key === undefined || !(field instanceof HTMLTextAreaElement)) return undefined;
  return { key, selection: [field.selectionStart, field.selectionEnd] };
}

let resumed: FocusedText | undefined;

/** Has the user go on in another field, as soon as it appears. */
export function resumeIn(text: FocusedText): void {
  resumed = text;
}

/** To be asked once by each field that appears: what is selected in it, if the user goes on there. */
export function takeResumed(key: string): FocusedText["selection"] | undefined {
  if (resumed?.key !== key) return undefined;
  const { selection } = resumed;
  resumed = undefined;
  return selection;
}

/** The key of the answer to a thread. That of a comment which is being edited is its id. */
export function answerKeyOf(threadId: string): string {
  return `answer to ${threadId}`;
}
