import { separatorsOf } from "../formats/formatLocales.ts";

/** A number that a user has written. */
export interface ParsedNumber {
  readonly value: number;
  readonly hasGroupSeparator: boolean;
  readonly hasExponent: boolean;
  /** How many decimals were written. */
  readonly decimals: number;
}

/** Reads numbers as a language writes them: "1 234,5" in Russian, with blanks that don't break. */
export class LocaleNumberParser {
  readonly #pattern: RegExp;

  constructor(locale: string) {
    const { group, decimal } = separatorsOf(locale);
    // No thousands begin with a zero: that is a decimal of another language.
    this.#pattern = new RegExp(
      String.raw`^([+-]?)(?!0\d*[${group}])(\d+(?:[${group}]\d{3})*)?(?:[${decimal}](\d*))?(e[+-]?\d+)?\s*$`,
      "i",
    );
  }

  /** A number too large to be stored is none. */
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
