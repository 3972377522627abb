/*
 * Checks which variant wins for a dark desktop page when only the variants and the language
 * differ.
 */
import { expect, test } from "vitest";
import { findImage, type ImageVariant } from "./findImage.ts";

// Each fallback halves the weight of a language: for "tr", "en" gives 1/2 and "ru" 1/4. A match
// through "all" gives 0, so for "kk" the Russian variant wins with 1/2.
test.each<[what: string, variants: ImageVariant[], lang: string, best: number | undefined]>([
  ["the first of equally good variants", [{}, {}], "ru", 0],
  ["undefined if all are for another platform or theme", [{ platform: "touch" }, { theme: "light" }], "ru", undefined],
  ["a variant for the platform rather than one for all", [{ platform: "all" }, { platform: "desktop" }], "ru", 1],
  ["the variant in the nearest fallback language", [{ lang: "ru" }, { langs: ["en", "tt"] }], "tr", 1],
  ["the variant in a fallback of the fallback language", [{ lang: "az" }, { lang: "ru" }], "ro", 1],
  ["undefined if there is no fallback to the variant's language", [{ lang: "en" }], "ru", undefined],
  [
    "a variant in a fallback language rather than one for all languages",
    [{ langs: ["en", "all"] }, { lang: "ru" }],
    "kk",
    1,
  ],
  [
    "a variant with an orientation if none is requested",
    [{ theme: "dark" }, { theme: "dark", orientation: "portrait" }],
    "ru",
    1,
  ],
])("findImage returns %s", (_, variants, lang, best) => {
  const found = findImage(variants, { platform: "desktop", theme: "dark", lang });
  // Variants are compared by identity, which tells the two empty ones apart, and undefined passes
  // through unchanged.
  expect(found && variants.indexOf(found)).toBe(best);
});
