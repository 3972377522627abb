import type { IconName } from "@zorvy/design-system/core";
import { getLocale, type Locale } from "@zorvy/i18n";

const OWN: Readonly<Record<Locale, readonly [symbol: string, icon: IconName]>> = {
  ru: ["₽", "ruble"],
  en: ["$", "dollar"],
  tr: ["₺", "lira"],
  kk: ["₸", "tenge"],
};

/** Currencies to choose from. That of the user's language is always the first. */
export function currencySymbols(others: readonly string[] = ["₽", "¥", "$", "€"]): [string, ...string[]] {
  const [own] = OWN[getLocale()];
  return [own, ...others.filter((symbol) => symbol !== own)];
}

export function currencyIcon(): IconName {
  return OWN[getLocale()][1];
}
