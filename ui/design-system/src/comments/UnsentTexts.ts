/**
 * The texts that the user has written but not sent, by the key of their field. Must be observable and exist longer than
 * the fields.
 */
export interface UnsentTexts {
  get(key: string): string | undefined;
  set(key: string, text: string): unknown;
  delete(key: string): unknown;
}

/** The unsent text whose field has the focus, and the selection in it. */
export interface FocusedText {
  readonly key: string;
  readonly selection: readonly [start: number, end: number];
}

/** Returns the unsent text that has the focus. Can also be called without a page. */
export function focusedText(): FocusedText | undefined {
  const field = globalThis.document?.activeElement;
  const key = field?.closest<HTMLElement>("[data-text-key]")?.dataset.textKey;
  if (key === undefined || !(field instanceof HTMLTextAreaElement)) return undefined;
  return { key, selection: [field.selectionStart, field.selectionEnd] };
}

let resumed: FocusedText | undefined;

/** Restores the focus and selection as soon as the field with this key appears. */
export function restoreFocusIn(text: FocusedText): void {
  resumed = text;
}

/** Returns the selection to restore, or `undefined` if this field isn't meant. Each new field must call this once. */
export function takeRestoredSelection(key: string): FocusedText["selection"] | undefined {
  if (resumed?.key !== key) return undefined;
  const { selection } = resumed;
  resumed = undefined;
  return selection;
}

/** Returns the key of the reply to a thread. The key of an edited comment is its id. */
export function replyKeyOf(threadId: string): string {
  return `answer to ${threadId}`;
}
