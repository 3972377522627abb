import type { IconName } from "@zorvy/design-system/core";
import { getLocale, type Locale, localeTag } from "@zorvy/i18n";

const OWN: Readonly<Record<Locale, readonly [symbol: string, icon: IconName]>> = {
  ru: ["₽", "ruble"],
  en: ["$", "dollar"],
  tr: ["₺", "lira"],
  kk: ["₸", "tenge"],
};

/** Returns the symbol and icon of the currency of the user's language and region. */
const ownCurrency = () => (localeTag() === "en-GB" ? (["£", "pound"] as const) : OWN[getLocale()]);

/** Returns the currency symbols to choose from. The user's own currency comes first. */
export function currencySymbols(others: readonly string[] = ["₽", "¥", "$", "€"]): [string, ...string[]] {
  const [own] = ownCurrency();
  return [own, ...others.filter((symbol) => symbol !== own)];
}

export function currencyIcon(): IconName {
  return ownCurrency()[1];
}
