import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { FeatureFlagKey } from "@zorvy/constants";
import { app } from "@zorvy/desktop-shell";
import { temporaryFolder } from "@zorvy/desktop-shell/testing";
import { localeTag, setLocale } from "@zorvy/i18n";
import { afterEach, expect, onTestFinished, test, vi } from "vitest";
import { appLocale, speakAppLocale } from "./appLocale.ts";

const folder = temporaryFolder();
const detected = [FeatureFlagKey.AUTO_DETECT_LOCALE];
afterEach(() => vi.unstubAllEnvs());

test.each([
  ["what the user has set comes first", '{ "language": "en" }', detected, "tr_TR", "en"],
  ["a comma may be missing behind it", '{ "language": "en" "autoFmt": {} }', [], "tr_TR", "en"],
  ["a language without texts stands for Russian", '{ "language": "de" }', detected, "tr_TR", "ru"],
  ["the system's language doesn't count by itself", "{}", [], "tr_TR", "ru"],
  ["with the flag, the system's first language counts", "{}", detected, "kk_KZ:en", "kk"],
  ["but no other, where that has no texts", "{", detected, "de_DE:en", "ru"],
])("%s", (_, settings, flags, systemLanguages, locale) => {
  app.temporaryFolder = folder;
  writeFileSync(join(folder, "settings.json"), settings);
  vi.stubEnv("LANGUAGE", systemLanguages);
  expect(appLocale(flags)).toBe(locale);
});

test.each([
  [{ LANG: "en_GB.UTF-8" }, "en-GB"],
  [{ LANG: "en_US.UTF-8", LC_TIME: "en_GB.UTF-8" }, "en-GB"],
  [{ LC_ALL: "C.UTF-8", LANG: "en_GB.UTF-8" }, "en"],
])("the region of the system %j goes with the language to all windows", (variables, tag) => {
  app.temporaryFolder = folder;
  writeFileSync(join(folder, "settings.json"), '{ "language": "en" }');
  for (const name of ["LC_ALL", "LC_TIME", "LANG"]) vi.stubEnv(name, (variables as Record<string, string>)[name] ?? "");
  onTestFinished(() => setLocale("ru"));
  vi.stubEnv("ZORVY_LANGUAGE", "");
  speakAppLocale();
  expect([localeTag(), process.env.ZORVY_LANGUAGE]).toEqual([tag, tag]);
});
