import { t } from "./messages.ts";

interface FieldKind {
  readonly inputType: "tel" | "email" | "text";
  /** Characters that are removed while the user types. */
  readonly foreign?: RegExp;
  readonly isValid: (text: string) => boolean;
  readonly error: "wrongPhone" | "wrongEmail" | "wrongName";
}

const KINDS: ReadonlyMap<unknown, FieldKind> = new Map<unknown, FieldKind>([
  [
    "TELEPHONE",
    {
      inputType: "tel",
      foreign: /[^\d\s+()-]/g,
      isValid: (text) => /^\D*(?:\d\D*){7,15}$/.test(text),
      error: "wrongPhone",
    },
  ],
  ["E_MAIL", { inputType: "email", isValid: (text) => /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(text), error: "wrongEmail" }],
  ["NAME", { inputType: "text", foreign: /\d/g, isValid: (text) => /^\S.*\S$/su.test(text), error: "wrongName" }],
]);

/** For an unknown condition, any text is valid. */
export const getInputType = (condition: unknown) => KINDS.get(condition)?.inputType ?? "text";

export function filterInput(text: string, condition: unknown): string {
  const foreign = KINDS.get(condition)?.foreign;
  return foreign ? text.replace(foreign, "") : text;
}

/** Returns an error message for an invalid text. An empty text is valid. */
export function getValidationError(text: string, condition: unknown): string | undefined {
  const kind = KINDS.get(condition);
  return !text || !kind || kind.isValid(text) ? undefined : t(kind.error);
}
