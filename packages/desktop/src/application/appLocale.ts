import { readFileSync } from "node:fs";
import { join } from "node:path";
import { FeatureFlagKey } from "@zorvy/constants";
import { app } from "@zorvy/desktop-shell";
import { type Locale, localeTag, resolveLocale, setLocale } from "@zorvy/i18n";
import { findLanguage } from "../SettingsManager/UserSettingsStore.ts";

/** Lets the application speak its language, and with it the windows and processes that it opens. */
export function speakAppLocale(flags?: readonly string[]): void {
  setLocale([appLocale(flags), ...systemRegion()].join("-"));
  process.env.ZORVY_LANGUAGE = localeTag();
}

/** The region whose dates the user writes, as "GB" in "en_GB.UTF-8", where the system names one. */
function systemRegion(): string[] {
  const { LC_ALL, LC_TIME, LANG } = process.env;
  return /(?<=^[a-z]+_)[A-Z]{2}/.exec(LC_ALL || LC_TIME || LANG || "") ?? [];
}

/**
 * The language of the application and its windows: the one that the user has set, or else Russian, unless a flag lets
 * the system choose. The very first messages need it, so it waits for nothing.
 */
export function appLocale(flags: readonly string[] = []): Locale {
  const isDetected = flags.includes(FeatureFlagKey.AUTO_DETECT_LOCALE);
  return resolveLocale(storedLanguage() ?? (isDetected ? app.preferredLanguages[0] : undefined));
}

function storedLanguage(): string | undefined {
  try {
    return findLanguage(readFileSync(join(app.path("userData"), "settings.json"), "utf8"));
  } catch {
    // Most users have set nothing.
  }
}
