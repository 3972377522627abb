import { codePoint } from "dingbat-to-unicode";

/** Families whose characters have other meanings than in Unicode: "a" is "α" in "Symbol". */
export const symbolFamilies: ReadonlySet<string> = new Set([
  "Symbol",
  "Webdings",
  "Wingdings",
  "Wingdings 2",
  "Wingdings 3",
]);

/** Symbols that few fonts contain, with similar ones that most fonts have. */
const commonSigns = new Map([["⮚", "➢"]]);

/** Scale and offset with which another font draws a symbol in the same size and height as its symbol family. */
export interface SymbolAdjustment {
  readonly scale: number;
  /** Distance by which the symbol is lowered, as a fraction of the font size. */
  readonly drop: number;
}

/** The usual bullets, by family and symbol. Other fonts draw them a quarter to a third smaller. */
const signFits: ReadonlyMap<string, ReadonlyMap<string, SymbolAdjustment>> = new Map([
  ["Symbol", new Map([["•", { scale: 1.51, drop: 0.16 }]])],
  ["Wingdings", new Map([["▪", { scale: 1.34, drop: 0.07 }]])],
]);

/** Returns `undefined` for text that is drawn without adjustment. `sign` must come from `toUnicodeSymbols`. */
export function findSymbolAdjustment(sign: string, family: string): SymbolAdjustment | undefined {
  return signFits.get(family)?.get(sign);
}

/**
 * Converts text in a symbol family to the Unicode characters that it represents, so that other fonts can draw it and
 * users can copy it from a PDF. Files store its characters from U+0020 or from U+F020.
 */
export function toUnicodeSymbols(text: string, family: string): string {
  if (!symbolFamilies.has(family)) return text;
  return text.replace(/[!-\xFF\uF020-\uF0FF]/g, (character) => {
    const sign = codePoint(family, character.charCodeAt(0) & 0xff)?.string ?? " ";
    return commonSigns.get(sign) ?? sign;
  });
}
