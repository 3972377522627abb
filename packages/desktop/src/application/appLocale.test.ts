import { FeatureFlagKey } from "@zorvy/constants";
import { expect, test } from "vitest";
import { appLocale } from "./appLocale.ts";

test("the system's first language counts only with the flag, and only if there are texts for it", () => {
  const flags = [FeatureFlagKey.AUTO_DETECT_LOCALE];
  const locales = [appLocale([], ["tr-TR"]), appLocale(flags, ["kk-KZ", "en"]), appLocale(flags, ["de-DE", "en"])];
  expect(locales).toEqual(["ru", "kk", "ru"]);
});
