/*
 * Feeds correct and misspelt Russian words to the real engine with the files of `dictionary-ru`,
 * and expects exactly the misspelt ones back, in their input order.
 */
import { readFileSync } from "node:fs";
import { fileURLToPath } from "node:url";
import { expect, it, vi } from "vitest";
import { HunspellEngine } from "./HunspellEngine.ts";
import { SpellcheckLanguage } from "./SpellcheckEngine.ts";

const fileOf = (name: string) => fileURLToPath(new URL(name, import.meta.resolve("dictionary-ru")));

it("the engine accepts all forms of words in contracts and accounts, but no misspelt ones", async () => {
  // A `Response` made from file contents has status 200, so the engine's check of `response.ok`
  // passes.
  vi.stubGlobal("fetch", async (path: string) => new Response(readFileSync(path)));
  const sources = { aff: fileOf("index.aff"), dic: fileOf("index.dic") };
  const engine = new HunspellEngine();
  // The type requires sources for each language, but `setLang` reads only the Russian ones here.
  await engine.init({ ru: sources, en: sources, "en-gb": sources });
  await engine.setLang(SpellcheckLanguage.Russian);
  const known =
    "возмездного досудебном займодавцем юрлиц госпошлиной допсоглашений цессии самозанятыми переплату субсчёта субсчетов " +
    "перевыставил пролонгируется оборотно-сальдовую энергоэффективности эскроу неустранение неуведомлением";
  const misspelt = ["возмезного", "госпошлена", "займадавец", "неустронение"];
  const words = [...known.split(" "), ...misspelt];
  expect(await engine.spell(words, { lang: SpellcheckLanguage.Russian })).toEqual(misspelt);
});
