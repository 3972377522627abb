import { FeatureFlagKey } from "@zorvy/constants";
import { type Locale, resolveLocale } from "@zorvy/i18n";

/** The language of the application and its windows: Russian, unless a flag lets the system choose. */
export function appLocale(flags: readonly string[], preferredLanguages: readonly string[]): Locale {
  return resolveLocale(flags.includes(FeatureFlagKey.AUTO_DETECT_LOCALE) ? preferredLanguages[0] : "ru-RU");
}
