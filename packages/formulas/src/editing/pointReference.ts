import { type Range, toA1Text } from "@zorvy/ranges";
import { extractFormulaPaths, type PlacedReference } from "../references/extractFormulaPaths.ts";
import { addressText } from "../syntax/address.ts";
import { beginsFormula } from "../syntax/isFormulaText.ts";
import { quoteSheetName } from "../syntax/sheetPrefix.ts";

/** What can stand before an operand, with the blanks between them. */
const BEFORE_OPERAND = /[=+\-*/^&<>(;,{:]\s*$/;

/** A reference in a text that begins with "=", with its place there. */
export type TypedReference = Extract<PlacedReference, { kind: "range" }>;

/** The ranges that a formula names while it is being typed, in the user's language or in English. */
export function typedReferences(text: string): TypedReference[] {
  if (!beginsFormula(text)) return [];
  return extractFormulaPaths(text.slice(1), true).flatMap((reference) =>
    reference.kind === "range" ? [{ ...reference, start: reference.start + 1, end: reference.end + 1 }] : [],
  );
}

/** The reference that the caret stands in or right behind. One that ends with a colon still gets its end there. */
function referenceAt(text: string, caret: number): TypedReference | undefined {
  const reference = typedReferences(text).find(({ start, end }) => start < caret && caret <= end);
  return reference?.end === caret && text[caret - 1] === ":" ? undefined : reference;
}

/**
 * Whether a range that the user points at belongs at the caret: behind an operator, or in place of the reference there.
 */
export function canPointAt(text: string, caret: number): boolean {
  if (!beginsFormula(text) || caret < 1) return false;
  const before = text.slice(0, caret);
  const isInText = before.split('"').length % 2 === 0;
  return !isInText && (BEFORE_OPERAND.test(before) || referenceAt(text, caret) !== undefined);
}

/**
 * Writes a range at the caret, behind which the new caret stands. A reference there gives way, and hands on its "@" and
 * "$". The sheet is named if it isn't the formula's own.
 */
export function pointReference(
  text: string,
  caret: number,
  range: Range,
  sheet?: string,
): { readonly text: string; readonly caret: number } {
  const old = referenceAt(text, caret);
  const start = old?.start ?? caret;
  const prefix = sheet === undefined ? "" : `${quoteSheetName(sheet)}!`;
  const address = old ? addressText({ path: range, absMap: old.absMap }, true) : toA1Text(range);
  const written = (text[start] === "@" && old ? "@" : "") + prefix + address;
  return { text: text.slice(0, start) + written + text.slice(old?.end ?? caret), caret: start + written.length };
}
