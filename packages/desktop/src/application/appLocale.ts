import { readFileSync } from "node:fs";
import { join } from "node:path";
import { FeatureFlagKey } from "@zorvy/constants";
import { app } from "@zorvy/desktop-shell";
import { type Locale, localeTag, resolveLocale, setLocale } from "@zorvy/i18n";
import { findLanguageSetting } from "../SettingsManager/UserSettingsStore.ts";

/** Sets the language of the application, and of the windows and processes that it starts. */
export function applyAppLocale(flags?: readonly string[]): void {
  setLocale([appLocale(flags), ...systemRegion()].join("-"));
  process.env.ZORVY_LANGUAGE = localeTag();
}

/**
 * Returns the region whose date format the user has chosen in the system, such as "GB" from "en_GB.UTF-8", or an empty
 * array.
 */
function systemRegion(): string[] {
  const { LC_ALL, LC_TIME, LANG } = process.env;
  return /(?<=^[a-z]+_)[A-Z]{2}/.exec(LC_ALL || LC_TIME || LANG || "") ?? [];
}

/**
 * Returns the language that the user has set, or Russian. With a feature flag, the system's language is the default
 * instead. Synchronous, because the very first messages need it.
 */
export function appLocale(flags: readonly string[] = []): Locale {
  const isDetected = flags.includes(FeatureFlagKey.AUTO_DETECT_LOCALE);
  return resolveLocale(storedLanguage() ?? (isDetected ? app.preferredLanguages[0] : undefined));
}

function storedLanguage(): string | undefined {
  try {
    return findLanguageSetting(readFileSync(join(app.path("userData"), "settings.json"), "utf8"));
  } catch {
    // Most users have no settings file.
  }
}
