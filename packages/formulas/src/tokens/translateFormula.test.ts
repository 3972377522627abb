/*
 * Pins the translation of formulas between languages with fixed pairs of stored and displayed
 * text. The main table goes from English to Russian, then back through `normalizeFormula`, because
 * `translateFormula` drops file prefixes that only normalization restores. Further cases cover
 * lenient input and the uniqueness of localized function names.
 */
import { expect, it } from "vitest";
import { functionCatalogue } from "../functions/functionCatalogue.ts";
import { functionNamed, localFunctionName } from "../language/functionNames.ts";
import { normalizeFormula } from "./normalizeFormula.ts";
import { translateFormula } from "./translateFormula.ts";

it.each([
  ["SUM(A1,1.5)", "СУММ(A1;1,5)"],
  ["IF(A1,{1,-2.5;TRUE,#N/A},0)", "ЕСЛИ(A1;{1;-2,5:ИСТИНА;#Н/Д};0)"],
  ['IF( A1="TRUE, 1.5" ,FALSE,Data!#REF!)', 'ЕСЛИ( A1="TRUE, 1.5" ;ЛОЖЬ;Data!#ССЫЛКА!)'],
  ["TRUE()+LOG10(.5)+F.DIST.RT(1,2,3)", "ИСТИНА()+LOG10(,5)+F.РАСП.ПХ(1;2;3)"],
  ["SUM((A1,B2) C:C)&'[1]1.5'!A1", "СУММ((A1;B2) C:C)&'[1]1.5'!A1"],
  ["_xlfn.LET(_xlpm.x,1,_xlpm.x)+MyMacro(1)", "LET(x;1;x)+MyMacro(1)"],
  ["_xlfn._xlws.SORT(_xlfn.ANCHORARRAY(A1))+_xlfn.SINGLE(B:B)", "СОРТ(A1#)+@B:B"],
  ["T[[#This Row],[Q1]]+T[[#This Row],[a]:[b,c]]", "T[@Q1]+T[@[a]:[b,c]]"],
  ["T[[#Totals],[a, b]]+T[#All]+T[a]", "T[[#Итоги];[a, b]]+T[#Все]+T[a]"],
  ["ELVANIPRO(A1)", "AI(A1)"],
])("%s is translated to Russian as %s, and back", (stored, russian) => {
  expect(translateFormula(stored, "en", "ru")).toBe(russian);
  // Both sides are normalized, so the comparison ignores what the translation loses: `LET(x;1;x)`
  // comes back without `_xlfn.` and `_xlpm.`.
  expect(normalizeFormula(`=${translateFormula(russian, "ru", "en")}`).value).toBe(
    `=${normalizeFormula(`=${stored}`).value.slice(1)}`,
  );
});

it("English names, other spellings and unfinished formulas are accepted", () => {
  expect(translateFormula("сумм(A1;1,5", "ru", "en")).toBe("SUM(A1,1.5");
  expect(translateFormula("If(true;#n/a)", "ru", "en")).toBe("IF(TRUE,#N/A)");
  expect(translateFormula("СЧЕТЕСЛИ(A1)+ПРОСМОТРХ(A1)+ЕСЛИМН(A1)", "ru", "en")).toBe("COUNTIF(A1)+XLOOKUP(A1)+IFS(A1)");
  expect(translateFormula("СУММ(A1)", "en", "en")).toBe("СУММ(A1)");
  // Kazakh keeps the English function name here but takes its own separators, so names and
  // separators are chosen independently.
  expect(translateFormula("SUM(A1,1.5)", "en", "kk")).toBe("SUM(A1;1,5)");
});

it("every function has a unique name", () => {
  // If two functions shared a Russian name, the lookup could return just one of them, and the
  // other would fail here.
  for (const name of functionCatalogue) expect(functionNamed(localFunctionName(name, "ru"), "ru"), name).toBe(name);
});
