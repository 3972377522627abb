/*
 * Tests searching and replacing on small sheets, mostly with Russian number and date texts. Values
 * are written by edits that each return the next model; a replacement first searches the whole
 * first sheet and then passes the matches on within such an edit. The expectations read addresses,
 * stored contents or the outcome.
 */
import { setLocale } from "@zorvy/i18n";
import { SheetOp } from "@zorvy/instructions";
import { toA1Text, WHOLE_SHEET } from "@zorvy/ranges";
import { runToEnd, unwrap } from "@zorvy/utils";
import { CellStore, type SpreadsheetModel } from "@zorvy/workbook";
import { expect, test, vi } from "vitest";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { setNumberFormat } from "../formats/setNumberFormat.ts";
import { mergeSelections } from "../merges/mergeSelections.ts";
import { at, cellAt, contentsOf, edit, openSheet } from "../testing/sheetFixtures.ts";
import { type CellValue, setCellValues } from "../values/setCellValues.ts";
import { type ReplaceOutcome, replaceInCells } from "./replaceInCells.ts";
import { searchCells } from "./searchCells.ts";

const put = (values: Record<string, CellValue>) => (context: InstructionContext) =>
  setCellValues(
    context,
    Object.entries(values).map(([cell, value]) => ({ path: cellAt(cell), value })),
  );
const find = (model: SpreadsheetModel, text: string, isCaseSensitive = false) =>
  runToEnd(searchCells(model, { text, isCaseSensitive, paths: [[0, ...WHOLE_SHEET]] }, "ru"));
const cells = (...search: Parameters<typeof find>) =>
  find(...search)
    .map(({ path: [, ...range], isFormula }) => toA1Text(range) + (isFormula ? "=" : ""))
    .join(" ");

function replace(model: SpreadsheetModel, text: string, value: string): [SpreadsheetModel, ReplaceOutcome] {
  let outcome: ReplaceOutcome | undefined;
  const next = edit(model, (context) => {
    // The matches come from the model before the edit. Both steps ignore case, so they look for
    // the same text.
    outcome = unwrap(replaceInCells(context, find(model, text), { text, value, isCaseSensitive: false }));
  });
  return [next, outcome!];
}

test("a search finds the displayed text and the text for editing, row by row", async () => {
  const model = edit(
    await openSheet(),
    put({ C1: "Чай", A2: "чай зелёный", B2: 1234.567, A3: 46_090, B3: { formula: '="ч"&"ай"' }, C3: true, A4: 5 }),
    (context) => setNumberFormat(context, [at("B2")], "#,##0.00"),
    (context) => setNumberFormat(context, [at("A3")], "d mmm"),
    (context) => setNumberFormat(context, [at("A4")], 'General" Шт"'),
    (context) => mergeSelections(context, 0, [[0, 2, 1, 3]]),
  );
  // C1:D2 is the merged area, and its first row puts it before A2. B3 isn't found, as its formula
  // only has the word in two parts.
  expect([cells(model, "чай"), cells(model, "Чай", true)]).toEqual(["C1:D2 A2", "C1:D2"]);
  // 46,090 is 9 March 2026: A3 shows the day and month, and its text for editing adds the year.
  const texts = ["1 234,57", "1234,567", "09.03.2026", "9 мар", "истина", "5 шт"];
  expect(texts.map((text) => cells(model, text))).toEqual(["B2", "B2", "A3", "A3", "C3", "A4"]);
});

test("a search only lists the arrays of a sheet once, and not for each cell", async () => {
  const model = edit(await openSheet(), put({ A1: 46_090, A2: 46_091, A3: 46_092 }), (context) =>
    setNumberFormat(context, [at("A1:A3")], "d mmm"),
  );
  const walk = vi.spyOn(CellStore.prototype, "walkArrayFormulas");
  expect([cells(model, "2026"), replace(model, "2026", "2025")[1].countUpdate]).toEqual(["A1 A2 A3", 3]);
  // Two searches and a replacement ran above. One walk for each of the three cells would already
  // make three calls.
  expect(walk.mock.calls.length).toBeLessThan(3);
});

test('only exact matches are replaced in Turkish, which distinguishes "ı" and "i"', async () => {
  setLocale("tr");
  const model = edit(await openSheet(), put({ A1: "SINIR sınır", A2: "SİNİR sinir" }));
  // In Turkish, "I" is the capital of "ı" and "İ" that of "i", so each search matches only one of
  // the cells.
  expect(contentsOf(replace(model, "sınır", "x")[0], "A1:A2")).toEqual(["x x", "SİNİR sinir"]);
  expect(contentsOf(replace(model, "sinir", "x")[0], "A1:A2")).toEqual(["SINIR sınır", "x x"]);
  expect([cells(model, "SINIR"), cells(model, "sınır", true), cells(model, "İNİ")]).toEqual(["A1", "A1", "A2"]);
  // The locale is shared, so the tests below would otherwise run in Turkish.
  setLocale("ru");
});

test("replacing text changes the values, and keeps formulas, codes and fonts", async () => {
  const bold = { rPr: { b: true }, t: { v_: "5 к" } };
  // The first " кг" begins in the bold run and ends in the plain one.
  const rich = { r: [bold, { t: { v_: "г и 5 кг" } }] } as never;
  const model = edit(
    await openSheet(),
    put({ A1: "5 кг", A2: "007 кг", A3: rich, A4: 10.256, A5: { formula: '=1&" кг"' }, A6: "кг кг" }),
    (context) => setNumberFormat(context, [at("A4")], "0.00"),
    (context) => writeResult(context),
  );
  const [weights, outcome] = replace(model, " кг", "");
  // "5" becomes a number, but "007" stays text because 7 would be written without the zeros. In A6
  // only the second "кг" follows a space.
  expect(contentsOf(weights, "A1:A6")).toEqual(["5", "007", "5 и 5", "10.256", '=1&" кг"', "кг"]);
  expect([weights.worksheet[0]!.sheetData.numberAt(0, 0), outcome]).toEqual([
    5,
    { countUpdate: 4, sheetsUpdate: 1, skipped: "formula", lockedCount: 0 },
  ]);
  const text = weights.sst.si.at(weights.worksheet[0]!.sheetData.numberAt(2, 0));
  expect(typeof text === "object" && text.r.map(({ rPr, t }) => `${t.v_}${rPr?.b ? "!" : ""}`)).toEqual(["5!", " и 5"]);
  // 10.256 is shown as 10,26, which hides a digit, so that text can't be replaced. "10,2" also
  // occurs in the text for editing, 10,256, which becomes 9,256.
  expect(replace(model, "10,26", "1")[1].countUpdate).toBe(0);
  expect(replace(model, "10,2", "9,2")[0].worksheet[0]!.sheetData.numberAt(3, 0)).toBe(9.256);
});

// 45,351 is 29 February 2024: 2023 has no such day, so the date stays, while 2028 has one.
// 1234.567 stays too, because its displayed text lacks the last digit.
test.each<[number, string, string, string, number]>([
  [45_351, "dd.mm.yyyy", "2024", "2023", 45_351],
  [45_351, "dd.mm.yyyy", "2024", "2028", 46_812],
  [1000, "#,##0", "1 000", "2 000", 2000],
  [1234.5, "#,##0.00", "1 234,50", "7", 7],
  [1234.567, "#,##0.00", "1 234,57", "7", 1234.567],
])(
  "in %d, shown as %s, %s is only replaced by %s if the result is a number: %d",
  async (value, format, text, next, result) => {
    const model = edit(await openSheet(), put({ A1: value }), (context) =>
      setNumberFormat(context, [at("A1")], format),
    );
    const { sheetData } = replace(model, text, next)[0].worksheet[0]!;
    expect(sheetData.numberAt(0, 0)).toBe(result);
  },
);

test("cells of a protected sheet aren't changed", async () => {
  // The cells have no lock flag of their own, so they count as locked. Only A1 matches, which
  // gives one locked match.
  const model = edit(await openSheet("", { after: `<sheetProtection sheet="1"/>` }), put({ A1: "a", A2: "b" }));
  expect(replace(model, "a", "c")[1]).toEqual({
    countUpdate: 0,
    sheetsUpdate: 0,
    skipped: "protected",
    lockedCount: 1,
  });
});

/** Sets the result of a formula, as calculation does. */
function writeResult(context: InstructionContext): void {
  const cell = context.worksheet(0).sheetData.cell(4, 0)!;
  // `path` counts rows from 0 and `r` from 1, so both mean row 5. The spread keeps the formula
  // beside its new text result.
  context.add({
    t: SheetOp.UpdateCells,
    path: [0, 4, 0, 4, 0],
    rows: [{ r: 5, c: [{ ...cell, t: "str", v: { v_: "1 кг" } }] }],
  });
}
