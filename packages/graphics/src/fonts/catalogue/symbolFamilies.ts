import { codePoint } from "dingbat-to-unicode";

/** Families whose characters mean other signs than they do in all others: "a" is "α" in the first. */
export const symbolFamilies: ReadonlySet<string> = new Set([
  "Symbol",
  "Webdings",
  "Wingdings",
  "Wingdings 2",
  "Wingdings 3",
]);

/** Signs that few fonts have, with similar ones that most have. */
const commonSigns = new Map([["⮚", "➢"]]);

/** How a sign is drawn in another font to look as large, and as high above the baseline, as in its symbol family. */
export interface SignFit {
  readonly scale: number;
  /** The distance by which the sign is lowered, in units of the font size. */
  readonly drop: number;
}

/** The usual bullets, by family and sign. Other fonts draw them a quarter to a third smaller. */
const signFits: ReadonlyMap<string, ReadonlyMap<string, SignFit>> = new Map([
  ["Symbol", new Map([["•", { scale: 1.51, drop: 0.16 }]])],
  ["Wingdings", new Map([["▪", { scale: 1.34, drop: 0.07 }]])],
]);

/** Returns `undefined` for text that is drawn in the size of its font. `sign` comes from `toPlainSigns`. */
export function findSignFit(sign: string, family: string): SignFit | undefined {
  return signFits.get(family)?.get(sign);
}

/**
 * The signs that text in a symbol family stands for, which other fonts can draw and readers of a PDF can copy. Files
 * write its characters from U+0020 on or from U+F020 on.
 */
export function toPlainSigns(text: string, family: string): string {
  if (!symbolFamilies.has(family)) return text;
  return text.replace(/[!-\xFF\uF020-\uF0FF]/g, (character) => {
    const sign = codePoint(family, character.charCodeAt(0) & 0xff)?.string ?? " ";
    return commonSigns.get(sign) ?? sign;
  });
}
