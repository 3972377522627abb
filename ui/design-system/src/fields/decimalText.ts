import { getLocale } from "@zorvy/i18n";

/** A number as the user would type it: with the decimal sign of the language, and without groups. */
export function formatDecimal(value: number, decimals = 2): string {
  // Not through `Intl`: the browser has no rules for Kazakh, and would write a point.
  const text = String(Number(value.toFixed(decimals)));
  return getLocale() === "en" ? text : text.replace(".", ",");
}

/** A number with its unit behind it. Turkish has "%" in front. */
export function formatWithUnit(value: number, unit: string): string {
  return unit === "%" && getLocale() === "tr" ? unit + formatDecimal(value) : formatDecimal(value) + unit;
}

/**
 * Reads a typed number with either decimal sign. It may be followed by its own unit, but by no other, and "%" may stand
 * before it.
 */
export function parseDecimal(text: string, unit = ""): number | undefined {
  const bare = text.replace(/\s/g, "").replace(unit === "%" ? /^%/ : "", "");
  const [, digits, rest] = /^([-−+]?(?:\d+[.,]?\d*|[.,]\d+))(.*)$/.exec(bare) ?? [];
  if (!digits || (rest && rest.toLowerCase() !== unit.toLowerCase())) return undefined;
  return Number(digits.replace(",", ".").replace("−", "-"));
}
