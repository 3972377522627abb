import { separatorsOf } from "../formats/formatLocales.ts";

/** A parsed number. */
export interface ParsedNumber {
  readonly value: number;
  readonly hasGroupSeparator: boolean;
  readonly hasExponent: boolean;
  /** The number of decimals in the text. */
  readonly decimals: number;
}

/** Parses numbers in the notation of a language: "1 234,5" in Russian, with non-breaking spaces. */
export class LocaleNumberParser {
  readonly #pattern: RegExp;

  constructor(locale: string) {
    const { group, decimal } = separatorsOf(locale);
    // A number with a leading zero has no thousands separators: the character is the decimal separator of another
    // language.
    this.#pattern = new RegExp(
      String.raw`^([+-]?)(?!0\d*[${group}])(\d+(?:[${group}]\d{3})*)?(?:[${decimal}](\d*))?(e[+-]?\d+)?\s*$`,
      "i",
    );
  }

  /** Returns `undefined` for numbers that are too large to be stored. */
  parse(text: string): ParsedNumber | undefined {
    const [, sign, whole = "", fraction = "", exponent = ""] = this.#pattern.exec(text) ?? [];
    if (!whole && !fraction) return;
    const digits = whole.replace(/\D/g, "");
    const value = Number(`${sign}${digits || 0}.${fraction || 0}${exponent}`);
    if (!Number.isFinite(value)) return;
    return {
      value: value || 0,
      hasGroupSeparator: digits !== whole,
      hasExponent: exponent !== "",
      decimals: fraction.length,
    };
  }
}
