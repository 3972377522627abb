/*
 * Checks how references are rewritten inside formulas while the text around them stays exact.
 * Copying goes through `shiftFormulaRelative`, which passes its own callback to
 * `mapFormulaReferences`; renaming sheets and columns passes one directly. The last test reads and
 * writes single references without a formula.
 */
import { expect, it } from "vitest";
import { isSameName, quoteSheetName } from "../syntax/sheetPrefix.ts";
import { mapFormulaReferences } from "./mapFormulaReferences.ts";
import { absoluteReferenceText, parseReferenceText } from "./referenceText.ts";
import { shiftFormulaRelative } from "./shiftFormulaRelative.ts";

// Markers stay with their numbers when corners swap: moved by four rows and columns, the `A1` of
// `A1:$B$2` becomes `E5` and passes `$B$2`. A range typed backwards, like `B2:A1`, stays
// backwards. A lost reference takes its "#" with it.
it.each([
  ["A1+$B$2", [2, 2], [4, 3], "B3+$B$2"],
  [
    'sum( a1 ,\n1.50, "A1", $a$1, Total, Sales[A1] )',
    [0, 0],
    [1, 0],
    'sum( A2 ,\n1.50, "A1", $a$1, Total, Sales[A1] )',
  ],
  ["A:$B+1:$2+A1:A1", [0, 0], [1, 1], "B:$B+2:$2+B2:B2"],
  ["A1:$B$2", [0, 0], [4, 4], "$B$2:E5"],
  ["B2:A1+$C1:A$9", [0, 0], [1, 1], "C3:B2+$C2:B$9"],
  ["@'Jan'!A1#+Jan:Mar!A1+[1]X!A1+Jan!A1:Jan!B2", [0, 0], [1, 0], "@'Jan'!A2#+Jan:Mar!A2+[1]X!A2+Jan!A2:Jan!B3"],
  ["A1#+Jan!A1:B2+A2", [1, 1], [0, 1], "#REF!+#REF!+A1"],
  ["XFD1+A1048576+A1", [0, 0], [1, 1], "#REF!+#REF!+B2"],
] as const)("%j is adjusted when its formula is copied", (formula, from, to, copied) => {
  expect(shiftFormulaRelative(formula, from, to)).toBe(copied);
});

// `undefined` from the callback means the usual shift, and the same object keeps the old text.
it("copying can leave references to other sheets unchanged", () => {
  expect(shiftFormulaRelative("A1+Jan!A1", [0, 0], [1, 0], (old) => (old.reference ? old : undefined))).toBe(
    "A2+Jan!A1",
  );
});

// The first call changes nothing and so caches the references, which the second call then reads.
// `'Feb'!a1` keeps its spelling although its reference is a new object, because the fields are
// equal.
it("the sheet can be changed in every form of reference, even in cached ones", () => {
  const formula = "jan!A1+@'Jan'!Total+Jan:Mar!A1+Jan!A1:Jan!B2+Jan!#REF!+[1]Jan!A1+'Feb'!a1";
  const rename = (name: string | undefined) => (isSameName(name, "Jan") ? "It's" : name);
  expect(mapFormulaReferences(formula, (reference) => reference)).toBe(formula);
  expect(
    mapFormulaReferences(formula, (old) =>
      old.workbook ? old : { ...old, reference: rename(old.reference), reference2: rename(old.reference2) },
    ),
  ).toBe("'It''s'!A1+@'It''s'!Total+'It''s:Mar'!A1+'It''s'!A1:'It''s'!B2+'It''s'!#REF!+[1]Jan!A1+'Feb'!a1");
});

// The callback sees `a'#` unescaped, as `a#`. New names are escaped or given a second pair of
// brackets as needed.
it.each([
  ["T[a'#]", " b", "T[[ b]]"],
  ["T[[#This Row],[a'#]:[c]]", "[b]", "T[[#This Row],['[b']]:[c]]"],
  ["[@a'#]+T[#All]+T[@]+T[]", "b c", "[@[b c]]+T[#All]+T[@]+T[]"],
])("a column can be renamed in %s", (formula, name, renamed) => {
  expect(
    mapFormulaReferences(formula, (old) =>
      old.kind === "table" ? { ...old, columns: old.columns.map((column) => (column === "a#" ? name : column)) } : old,
    ),
  ).toBe(renamed);
});

it("the text of a single reference can be parsed and written", () => {
  expect(parseReferenceText("@Sheet1!A1:Sheet3!B2")).toEqual({
    expr: "A1:B2",
    reference: "Sheet1",
    reference2: "Sheet3",
  });
  // The apostrophe is doubled only inside the quotes, so the parsed name has one.
  expect(parseReferenceText("'[1]a!b''c'!$A:$B")).toEqual({ expr: "$A:$B", workbook: "[1]", reference: "a!b'c" });
  expect(parseReferenceText("A1")).toEqual({ expr: "A1" });
  expect(absoluteReferenceText("Q1", [0, 1, 0, 1])).toBe("'Q1'!$B$1");
  expect(absoluteReferenceText("Лист1", [-1, 1, -1, 1])).toBe("Лист1!$B:$B");
  for (const name of ["2024", "a b", "a-b", "R1C1", "rc", "True"]) expect(quoteSheetName(name)).toBe(`'${name}'`);
});
