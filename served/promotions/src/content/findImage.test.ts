import { expect, test } from "vitest";
import { findImage, type Variant } from "./findImage.ts";

test.each<[what: string, variants: Variant[], lang: string, best: number | undefined]>([
  ["the first of equal ones", [{}, {}], "ru", 0],
  ["none for another platform or theme", [{ platform: "touch" }, { theme: "light" }], "ru", undefined],
  ["one that is meant rather than one for all", [{ platform: "all" }, { platform: "desktop" }], "ru", 1],
  ["the nearer language", [{ lang: "ru" }, { langs: ["en", "tt"] }], "tr", 1],
  ["a language two steps away", [{ lang: "az" }, { lang: "ru" }], "ro", 1],
  ["none in a language that nobody falls back to", [{ lang: "en" }], "ru", undefined],
  ["one for all languages after a related one", [{ langs: ["en", "all"] }, { lang: "ru" }], "kk", 1],
  [
    "one with an orientation when any will do",
    [{ theme: "dark" }, { theme: "dark", orientation: "portrait" }],
    "ru",
    1,
  ],
])("finds %s", (_, variants, lang, best) => {
  const found = findImage(variants, { platform: "desktop", theme: "dark", lang });
  expect(found && variants.indexOf(found)).toBe(best);
});
