import { FeatureFlagKey } from "@zorvy/constants";
import { type Locale, resolveLocale } from "@zorvy/i18n";

/**
 * The language of the application and its windows: the one that the user has set, or else Russian, unless a flag lets
 * the system choose.
 */
export function appLocale(
  language: string | undefined,
  flags: readonly string[],
  preferredLanguages: readonly string[],
): Locale {
  const isDetected = flags.includes(FeatureFlagKey.AUTO_DETECT_LOCALE);
  return resolveLocale(language ?? (isDetected ? preferredLanguages[0] : undefined));
}
