import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { FeatureFlagKey } from "@zorvy/constants";
import { app } from "@zorvy/desktop-shell";
import { temporaryFolder } from "@zorvy/desktop-shell/testing";
import { afterEach, expect, test, vi } from "vitest";
import { appLocale } from "./appLocale.ts";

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
