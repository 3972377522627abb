import { type Range, toA1Text } from "@zorvy/ranges";
import { extractFormulaPaths, type PlacedReference } from "../references/extractFormulaPaths.ts";
import { addressText } from "../syntax/address.ts";
import { beginsFormula } from "../syntax/isFormulaText.ts";
import { quoteSheetName } from "../syntax/sheetPrefix.ts";

/** Matches everything that an operand can follow, including spaces. */
const BEFORE_OPERAND = /[=+\-*/^&<>(;,{:]\s*$/;

/** A range in a text that begins with "=", with its position in the text. */
export type TypedReference = Extract<PlacedReference, { kind: "range" }>;

/** Returns the ranges in a formula that is being typed, in the user's language or in English. */
export function typedReferences(text: string): TypedReference[] {
  if (!beginsFormula(text)) return [];
  return extractFormulaPaths(text.slice(1), true).flatMap((reference) =>
    reference.kind === "range" ? [{ ...reference, start: reference.start + 1, end: reference.end + 1 }] : [],
  );
}

/**
 * Returns the reference that contains the caret or ends at it. If it ends with a colon, its second part is still to be
 * inserted, so `undefined` is returned.
 */
function referenceAt(text: string, caret: number): TypedReference | undefined {
  const reference = typedReferences(text).find(({ start, end }) => start < caret && caret <= end);
  return reference?.end === caret && text[caret - 1] === ":" ? undefined : reference;
}

/**
 * Whether a range that the user selects can be inserted at the caret: after an operator, or instead of the reference
 * there.
 */
export function canInsertRangeAt(text: string, caret: number): boolean {
  if (!beginsFormula(text) || caret < 1) return false;
  const before = text.slice(0, caret);
  const isInText = before.split('"').length % 2 === 0;
  return !isInText && (BEFORE_OPERAND.test(before) || referenceAt(text, caret) !== undefined);
}

/**
 * Inserts a range at the caret, and returns the new text and caret. It replaces a reference at the caret, but keeps its
 * "@" and "$". `sheet` is needed if the range is on another sheet than the formula.
 */
export function insertRangeReference(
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
