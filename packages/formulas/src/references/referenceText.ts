import type { Range } from "@zorvy/ranges";
import { addressText } from "../syntax/address.ts";
import { readSheetPrefix, type SheetPrefix, sheetPrefixText } from "../syntax/sheetPrefix.ts";

/** Splits the text of a reference into its sheets, without quotes, and the address or name. */
export function parseReferenceText(text: string): SheetPrefix & { readonly expr: string } {
  const start = text.startsWith("@") ? 1 : 0;
  const { end = start, ...sheets } = readSheetPrefix(text, start) ?? {};
  const afterColon = text.indexOf(":", end) + 1;
  const second = afterColon > 0 ? readSheetPrefix(text, afterColon) : undefined;
  if (!second) return { ...sheets, expr: text.slice(end) };
  return { ...sheets, reference2: second.reference, expr: text.slice(end, afterColon) + text.slice(second.end) };
}

/** Returns a range as defined names and charts refer to it: `'Q1 plan'!$A$1:$B$5`. */
export function absoluteReferenceText(sheetName: string, path: Range): string {
  return sheetPrefixText({ reference: sheetName }) + addressText({ path, absMap: ["$", "$", "$", "$"] }, true);
}
