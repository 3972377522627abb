/*
 * Checks which language the application starts in, using a real settings file in a temporary
 * folder and stubbed environment variables, and which tag it then leaves in `ZORVY_LANGUAGE`.
 */
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { FeatureFlagKey } from "@zorvy/constants";
import { app } from "@zorvy/desktop-shell";
import { temporaryFolder } from "@zorvy/desktop-shell/testing";
import { localeTag, setLocale } from "@zorvy/i18n";
import { afterEach, expect, onTestFinished, test, vi } from "vitest";
import { appLocale, applyAppLocale } from "./appLocale.ts";

const folder = temporaryFolder();
const detected = [FeatureFlagKey.AUTO_DETECT_LOCALE];
afterEach(() => vi.unstubAllEnvs());

// Only the system's first language counts: "kk_KZ:en" gives "kk", but "de_DE:en" gives Russian
// although English comes next. The lone "{" contains no language, so there the flag decides.
test.each([
  ["the language that the user has set comes first", '{ "language": "en" }', detected, "tr_TR", "en"],
  [
    "the user's language is found in a file with a missing comma",
    '{ "language": "en" "autoFmt": {} }',
    [],
    "tr_TR",
    "en",
  ],
  ["an unsupported language is replaced with Russian", '{ "language": "de" }', detected, "tr_TR", "ru"],
  ["the system's language isn't used by default", "{}", [], "tr_TR", "ru"],
  ["with the flag, the system's first language is used", "{}", detected, "kk_KZ:en", "kk"],
  ["with the flag, Russian is used if the system's first language is unsupported", "{", detected, "de_DE:en", "ru"],
])("%s", (_, settings, flags, systemLanguages, locale) => {
  app.temporaryFolder = folder;
  writeFileSync(join(folder, "settings.json"), settings);
  vi.stubEnv("LANGUAGE", systemLanguages);
  expect(appLocale(flags)).toBe(locale);
});

// `LC_ALL` comes before `LC_TIME`, and that before `LANG`. "C.UTF-8" has no region but still hides
// the "GB" in `LANG`, which leaves plain "en".
test.each([
  [{ LANG: "en_GB.UTF-8" }, "en-GB"],
  [{ LANG: "en_US.UTF-8", LC_TIME: "en_GB.UTF-8" }, "en-GB"],
  [{ LC_ALL: "C.UTF-8", LANG: "en_GB.UTF-8" }, "en"],
])("the region of the system %j is passed to all windows with the language", (variables, tag) => {
  app.temporaryFolder = folder;
  writeFileSync(join(folder, "settings.json"), '{ "language": "en" }');
  // Variables that a row doesn't name become empty and are skipped, so the region of the machine
  // running the test has no effect.
  for (const name of ["LC_ALL", "LC_TIME", "LANG"]) vi.stubEnv(name, (variables as Record<string, string>)[name] ?? "");
  onTestFinished(() => setLocale("ru"));
  // Stubbed so that the value written by `applyAppLocale` is undone after the test.
  vi.stubEnv("ZORVY_LANGUAGE", "");
  applyAppLocale();
  expect([localeTag(), process.env.ZORVY_LANGUAGE]).toEqual([tag, tag]);
});
