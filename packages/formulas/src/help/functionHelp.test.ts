/*
 * Checks the help for functions against the catalogue, then how help is looked up, suggested while
 * typing and searched. The first test compares declarations and texts in both directions, so a
 * function without help fails as well as a text that nothing uses. The others use real function
 * names in Russian, English and Turkish locales.
 */
import { expect, it } from "vitest";
import { declarationOf, functionCatalogue } from "../functions/functionCatalogue.ts";
import { getFunctionHelp, searchFunctions, suggestFunctions } from "./functionHelp.ts";
import { helpTexts } from "./helpTexts.ts";
import { parameterTexts } from "./parameterTexts.ts";

it("every function and each of its arguments has help in two languages", () => {
  for (const name of functionCatalogue) {
    for (const locale of ["ru", "en"]) {
      const help = getFunctionHelp(name, locale)!;
      // Missing help becomes an undefined text, which fails the match below. Russian texts need a
      // Cyrillic letter, English ones must have none, and both end with a period.
      const texts = [help?.shortDescription, ...(help?.params ?? []).map(({ description }) => description)];
      for (const text of texts)
        expect(text, `${name} ${locale}`).toMatch(locale === "ru" ? /[а-яё].*\.$/i : /^[^а-яё]+\.$/i);
    }
    const parameters = declarationOf(name)!.parameters.map((parameter) => parameter.name);
    const text = helpTexts[name]!;
    // A string only points from an outdated name to the current one, so it has no parameter texts
    // to compare.
    if (typeof text !== "string") expect(parameters, name).toEqual(expect.arrayContaining(Object.keys(text[2] ?? {})));
  }
  const parameters = functionCatalogue.flatMap((name) => declarationOf(name)!.parameters);
  // A shared text can belong to a name alone or to a name with its kind, such as "value:outcome",
  // so both forms count as used.
  const used = new Set(parameters.flatMap(({ name, kind }) => [`${name}:${kind}`, name]));
  expect(Object.keys(parameterTexts).filter((name) => !used.has(name))).toEqual([]);
  expect(Object.keys(helpTexts).sort()).toEqual([...functionCatalogue].sort());
});

it("the help of a function shows the name that the user has typed", () => {
  expect(getFunctionHelp("сумм", "ru")).toMatchObject({
    name: "СУММ",
    params: [{ name: "число", isOptional: false, isRepeated: true }],
  });
  expect(getFunctionHelp("SUM", "ru")).toMatchObject({ name: "SUM", shortDescription: "Складывает числа." });
  // There are no Turkish descriptions, so English ones are shown.
  expect(getFunctionHelp("SUM", "tr")!.shortDescription).toBe("Adds numbers.");
  // The help of an outdated name mentions its successor in the language of the typed name, not of
  // the locale.
  expect(getFunctionHelp("ДИСП", "ru")!.shortDescription).toContain("ДИСП.В");
  expect(getFunctionHelp("VAR", "ru")!.shortDescription).toContain("VAR.S");
  expect(getFunctionHelp("СУММА", "ru")).toBeUndefined();
});

it("functions are suggested by their English and translated names", () => {
  const names = (prefix: string, locale = "ru") => suggestFunctions(prefix, locale).map(({ name }) => name);
  expect(names("сумме")).toEqual(["СУММЕСЛИ", "СУММЕСЛИМН"]);
  expect(names("vlo")).toEqual(["VLOOKUP"]);
  // "е" also matches "ё", which many people don't type.
  expect(names("счет")).toContain("СЧЁТЕСЛИ");
  expect(names("log1")).toEqual(["LOG10"]);
  // Names passed by the caller are matched by prefix as well, ignoring case.
  expect(suggestFunctions("AI", "ru", [{ name: "Aim", type: "name" }]).map(({ name }) => name)).toEqual(["AI", "Aim"]);
});

it("functions are found by parts of their names and descriptions", () => {
  expect(searchFunctions("", "ru").length).toBe(functionCatalogue.length);
  // Search results are English names, whatever the language of the query.
  expect(searchFunctions("vlook", "ru")).toEqual(["VLOOKUP"]);
  expect(searchFunctions("счетесли", "ru").slice(0, 2)).toEqual(["COUNTIF", "COUNTIFS"]);
  // Many names contain "если", but the function with exactly this name has to come first.
  expect(searchFunctions("если", "ru")[0]).toBe("IF");
  expect(searchFunctions("складывает числа", "ru")).toContain("SUM");
  expect(searchFunctions("nothing like it", "en")).toEqual([]);
});
