/*
 * Fills ranges in a small sheet built from XML and compares all cells of the target, source
 * included, with one string joined by spaces. The last two tables need no sheet: they ask
 * `continueTexts` for the first two strings after a series.
 */
import { CellKind } from "@zorvy/workbook";
import { expect, it } from "vitest";
import { at, edit, mapCells, openSheet } from "../testing/sheetFixtures.ts";
import { storedTextAt } from "../values/storedTextAt.ts";
import { continueTexts } from "./continueTexts.ts";
import { fillRange } from "./fillRange.ts";

/** Style 1 shows dates, style 2 times, style 3 months and style 4 years. */
const styles = `<numFmts><numFmt numFmtId="170" formatCode="[$-419]mmmm\\ yyyy"/><numFmt numFmtId="171" formatCode="yyyy"/></numFmts>
  <cellXfs><xf/><xf numFmtId="14"/><xf numFmtId="20"/><xf numFmtId="170"/><xf numFmtId="171"/></cellXfs>`;
/**
 * Without a `t` attribute, the value is a number. `style` is an index into `cellXfs`.
 */
const cell = (address: string, value: string, style = 0) => `<c r="${address}" s="${style}"><v>${value}</v></c>`;
/**
 * Serial number 46023 is 1 January 2026. H1 and H2 are the last days of January and February,
 * while G2 and G3 fall on different days of their months.
 */
const rows = [
  `${cell("A1", "1")}${cell("B1", "0.1")}${cell("C1", "45000", 1)}${cell("D1", "0.5", 2)}<c r="E1"><f>A1*2</f><v>2</v></c>${cell("F1", "7")}${cell("G1", "46023", 1)}${cell("H1", "46053", 1)}${cell("I1", "46053", 1)}${cell("J1", "46023", 3)}${cell("K1", "46023", 4)}<c r="L1" t="inlineStr"><is><t>Этап 1</t></is></c>`,
  `${cell("A2", "3")}${cell("B2", "0.2")}${cell("G2", "46054", 1)}${cell("H2", "46081", 1)}${cell("I2", "46418", 1)}`,
  `${cell("A3", "4")}${cell("G3", "46116", 1)}${cell("J3", "46053", 3)}`,
];

// Last days of months lead to last days: 46112 and 46142 are 31 March and 30 April. Filling
// upwards reads the source from its end, so 4 and 3 lead to 2. A1:A3 has the steps 2 and 1, so it
// is repeated.
it.each([
  ["A1:A2", "A1:A5", "1 3 5 7 9"],
  ["A1:A3", "A1:A5", "1 3 4 1 3"],
  ["B1:B2", "B1:B5", "0.1 0.2 0.3 0.4 0.5"],
  ["C1", "C1:C3", "45000 45001 45002"],
  ["G1:G2", "G1:G4", "46023 46054 46082 46113"],
  ["G2:G3", "G1:G3", "45992 46054 46116"],
  ["H1:H2", "H1:H4", "46053 46081 46112 46142"],
  ["I1:I2", "I1:I3", "46053 46418 46783"],
  ["J1", "J1:J4", "46023 46054 46082 46113"],
  ["J3", "J1:J3", "45991 46022 46053"],
  ["K1", "K1:K2", "46023 46388"],
  ["D1", "D1:D3", "0.5 0.541667 0.583333"],
  ["F1", "F1:F3", "7 7 7"],
  ["A2:A3", "A1:A3", "2 3 4"],
  ["A1:B1", "A1:D1", "1 0.1 -0.8 -1.7"],
  ["E1", "E1:E2", "=A1*2 =A2*2"],
  ["L1", "L1:L3", "Этап 1 Этап 2 Этап 3"],
])("filling from %s to %s gives %s", async (from, to, values) => {
  const sheet = await openSheet(rows.map((cells, row) => `<row r="${row + 1}">${cells}</row>`).join(""), { styles });
  const model = edit(sheet, (context) => fillRange(context, at(from), at(to)));
  const { sheetData } = model.worksheet[0]!;
  const shown = mapCells(to, ([, row, col]) => {
    // Comes before the check for numbers, because E1 also has the cached value 2.
    const formula = sheetData.formulaAt(row, col)?.v_;
    if (formula) return `=${formula}`;
    const isNumber = sheetData.kindAt(row, col) === CellKind.Number;
    // Rounding turns 13/24 into 0.541667, and `Number` drops trailing zeros.
    return isNumber ? `${Number(sheetData.numberAt(row, col).toFixed(6))}` : storedTextAt(model, [0, row, col]);
  });
  expect(shown.join(" ")).toBe(values);
});

// Dots mark covered cells, which take no step. Upwards from A3:A6 the series is 2, 1, so A1 gets 0
// and A2 is skipped.
it.each([
  ["A3:A6", "A3:A11", "1 . 2 . 3 . 4 . 5"],
  ["A3:A6", "A1:A6", "0 . 1 . 2 ."],
  ["C1:F1", "C1:J1", "1 . 2 . 3 . 4 ."],
  ["C2:D4", "C2:D6", "5 . 6 . 7 . 8 . 9 ."],
])("filling merged cells from %s to %s gives %s", async (from, to, values) => {
  const numbers = `<row r="1">${cell("C1", "1")}${cell("E1", "2")}</row><row r="2">${cell("C2", "5")}</row>
    <row r="3">${cell("A3", "1")}${cell("C3", "6")}</row><row r="4">${cell("C4", "7")}</row><row r="5">${cell("A5", "2")}</row>`;
  const merges = ["A3:A4", "A5:A6", "C1:D1", "E1:F1", "C2:D2", "C3:D3", "C4:D4"].map(
    (ref) => `<mergeCell ref="${ref}"/>`,
  );
  const sheet = await openSheet(numbers, { after: `<mergeCells>${merges.join("")}</mergeCells>` });
  const model = edit(sheet, (context) => fillRange(context, at(from), at(to)));
  expect(mapCells(to, (path) => storedTextAt(model, path)).join(" ")).toBe(values);
});

// Names form a circle: "I" and "III" are 0 and 2, then 4 % 4 = 0 gives "I" again. With a year,
// November is 2026 * 12 + 10, and two steps later the remainder is 0 and the year 2027.
it.each([
  [["Январь"], false, "Февраль Март"],
  [["ПН", "СР"], false, "ПТ ВС"],
  [["tuesday"], true, "monday sunday"],
  [["Янв"], false, "Фев Мар"],
  [["Ноябрь 2026"], false, "Декабрь 2026 Январь 2027"],
  [["1 квартал"], false, "2 квартал 3 квартал"],
  [["I кв.", "III кв."], false, "I кв. III кв."],
  [["Q1"], true, "Q4 Q3"],
  [["4 квартал 2026 г."], false, "1 квартал 2027 г. 2 квартал 2027 г."],
  [["Этап 1", "Этап 3"], false, "Этап 5 Этап 7"],
  [["№009"], false, "№010 №011"],
  [["1-й"], false, undefined],
  [["7701234567"], false, undefined],
  [["Этап 1", "Этап 2", "Этап 4"], false, undefined],
  [["Этап 1", "Часть 2"], false, undefined],
])("the series %j (backwards: %s) is continued with %s", (texts, isBackwards, next) => {
  const textAt = continueTexts(texts, isBackwards, "ru");
  expect(textAt && [0, 1].map(textAt).join(" ")).toBe(next);
});

// The user's language is searched first, so "ср" leads to "чт" in Russian but "бс" in Kazakh.
// Other languages follow, and capitals obey the language of the list found, as in "NİSAN".
it.each([
  ["kk", "Қаңтар", "Ақпан Наурыз"],
  ["kk", "дүйсенбі", "сейсенбі сәрсенбі"],
  ["ru", "Желтоқсан 2026", "Қаңтар 2027 Ақпан 2027"],
  ["ru", "ср", "чт пт"],
  ["kk", "ср", "бс жм"],
  ["en", "Mar", "Apr May"],
  ["tr", "Mar", "Nis May"],
  ["tr", "MART", "NİSAN MAYIS"],
  ["ru", "SALI", "ÇARŞAMBA PERŞEMBE"],
  ["ru", "янв.", "февр. март"],
])("in %s, %s is continued with %s", (locale, text, next) => {
  expect([0, 1].map(continueTexts([text], false, locale)!).join(" ")).toBe(next);
});
