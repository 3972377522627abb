import { getLocale } from "@zorvy/i18n";

/** Formats a number as users type it: with the decimal separator of the language, and without thousands separators. */
export function formatDecimal(value: number, decimals = 2): string {
  // `Intl` can't be used, because browsers lack Kazakh and would write a point.
  const text = String(Number(value.toFixed(decimals)));
  return getLocale() === "en" ? text : text.replace(".", ",");
}

/** Formats a number with its unit. In Turkish, "%" precedes the number. */
export function formatWithUnit(value: number, unit: string): string {
  return unit === "%" && getLocale() === "tr" ? unit + formatDecimal(value) : formatDecimal(value) + unit;
}

/**
 * Parses a typed number with either decimal separator. It may be followed by `unit`, or preceded by it if that is "%".
 */
export function parseDecimal(text: string, unit = ""): number | undefined {
  const bare = text.replace(/\s/g, "").replace(unit === "%" ? /^%/ : "", "");
  const [, digits, rest] = /^([-−+]?(?:\d+[.,]?\d*|[.,]\d+))(.*)$/.exec(bare) ?? [];
  if (!digits || (rest && rest.toLowerCase() !== unit.toLowerCase())) return undefined;
  return Number(digits.replace(",", ".").replace("−", "-"));
}
