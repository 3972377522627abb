import { codePoint } from "dingbat-to-unicode";

/** Families whose characters mean other signs than they do in all others: "a" is "α" in the first. */
export const symbolFamilies: ReadonlySet<string> = new Set([
  "Symbol",
  "Webdings",
  "Wingdings",
  "Wingdings 2",
  "Wingdings 3",
]);

/**
 * The signs that text in a symbol family stands for, which other fonts can draw and readers of a PDF can copy. Files
 * write its characters from U+0020 on or from U+F020 on.
 */
export function toPlainSigns(text: string, family: string): string {
  if (!symbolFamilies.has(family)) return text;
  return text.replace(/[!-\xFF\uF020-\uF0FF]/g, (sign) => codePoint(family, sign.charCodeAt(0) & 0xff)?.string ?? " ");
}
