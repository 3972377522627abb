import { FeatureFlagKey } from "@zorvy/constants";
import { expect, test } from "vitest";
import { appLocale } from "./appLocale.ts";

const detected = [FeatureFlagKey.AUTO_DETECT_LOCALE];

test.each([
  ["what the user has set comes first", "en", detected, ["tr-TR"], "en"],
  ["one without texts stands for Russian", "de", detected, ["tr-TR"], "ru"],
  ["the system's language doesn't count by itself", undefined, [], ["tr-TR"], "ru"],
  ["with the flag, the system's first language counts", undefined, detected, ["kk-KZ", "en"], "kk"],
  ["but no other, where that has no texts", undefined, detected, ["de-DE", "en"], "ru"],
])("%s", (_, language, flags, preferred, locale) => {
  expect(appLocale(language, flags, preferred)).toBe(locale);
});
