/*
 * Checks what typing into a cell, or choosing from its drop-down list, stores in the workbook and
 * what the cell shows when it is edited again. A test builds a small sheet from XML, runs
 * operations on it through `edit` or `resultOf`, and compares the content, format or edit text of
 * the resulting cells. The expected texts are mostly Russian, with decimal commas and names such
 * as `СУММ`, so the tests rely on the locale `ru`. The locale is shared by the tests, and the two
 * that switch it to Turkish set it back at their end.
 */
import { setLocale } from "@zorvy/i18n";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { describe, expect, it, test } from "vitest";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { cellFormatAt } from "../styles/cellFormat.ts";
import { testHost } from "../testing/runOperation.ts";
import { cellAt, edit, openSheet, openTable, resultOf } from "../testing/sheetFixtures.ts";
import { listChoices, listSourceAt } from "../validations/listSourceAt.ts";
import { getCellEditText } from "./getCellEditText.ts";
import { writeCellText } from "./writeCellText.ts";
import { writeListChoice, writeListValue } from "./writeListValue.ts";

/**
 * The position of a code in this list is also its style index in the sheets below: `s="1"` is the
 * text format and `s="3"` is `0%`. Inserting a code in the middle changes the meaning of those
 * cells.
 */
const formats = ["General", "@", "0.00", "0%", "mmm-yy", "# ?/?", "[$€-2]#,##0", "h:mm", "0.0E+0"];
/**
 * The codes get ids from 170 on, above the range of built-in formats, so `0%` at position 3 has
 * the id 173. Style 0 points to the built-in id 0 instead.
 */
const styles = `<numFmts>${formats.map((code, at) => `<numFmt numFmtId="${170 + at}" formatCode="${code}"/>`).join("")}</numFmts>
  <cellXfs>${formats.map((_, at) => `<xf numFmtId="${at ? 170 + at : 0}"/>`).join("")}</cellXfs>`;

/**
 * Returns an operation instead of running it, so that one `edit` call can take several of them.
 */
const type =
  (cell: string, text: string) =>
  (context: InstructionContext): unknown =>
    writeCellText(context, cellAt(cell), text);
/**
 * Reads the stored content without its format. A formula is checked first, because its cell can
 * also hold a cached value. A shared string is looked up by its index, and an empty cell gives
 * `undefined`. The text `=1` and the formula `=1` give the same result here; the edit text tells
 * them apart, as text begins with an apostrophe.
 */
const contentOf = (model: SpreadsheetModel, cell = "A1") => {
  const [sheet, row, col] = cellAt(cell);
  const { t, f, v } = model.worksheet[sheet]!.sheetData.cell(row, col) ?? {};
  return f
    ? `=${f.v_}`
    : t === "s"
      ? model.sst.si.at(Number(v!.v_))
      : t === "b"
        ? v!.v_ === "1"
        : t === "e"
          ? v!.v_
          : v && Number(v.v_);
};

test.each([
  ["General", "7", 7, "General", "7"],
  ["General", "1 234,5", 1234.5, "#,##0.00", "1234,5"],
  ["General", "15%", 0.15, "0%", "15%"],
  ["General", "12,5%", 0.125, "0.00%", "12,5%"],
  ["General", "1e3", 1000, "0.00E+00", "1000"],
  ["General", "100 руб.", 100, "#,##0\\ [$₽-419]", "100"],
  ["General", "€1 234,50", 1234.5, "[$€-2]#,##0.00", "1234,5"],
  ["General", "15.03.2024", 45366, "mm-dd-yy", "15.03.2024"],
  ["General", "12:30:15,5", 45_015.5 / 86_400, "h:mm:ss.0", "12:30:15,5"],
  ["General", "1.5", 46143, "dd.mm", "01.05.2026"],
  ["General", "(5)", -5, "General", "-5"],
  ["General", "истина", true, "General", "ИСТИНА"],
  ["General", "#н/д", "#N/A", "General", "#Н/Д"],
  ["General", "'0012", "0012", "General", "'0012"],
  ["General", "1e999", "1e999", "General", "1e999"],
  ["General", "40817810099910004312", "40817810099910004312", "General", "40817810099910004312"],
  ["General", "0274062111", "0274062111", "General", "0274062111"],
  ["General", "08", 8, "General", "8"],
  ["0.00", "00012", 12, "0.00", "12"],
  ["0.00", "4276123412341234", "4276123412341234", "0.00", "4276123412341234"],
  ["General", "12345678901234500", 12345678901234500, "General", "12345678901234500"],
  ["General", "=СУММ(A2;1,5", "=SUM(A2,1.5)", "General", "=СУММ(A2;1,5)"],
  ["General", "=A2:A3*2", "=A2:A3*2", "General", "=A2:A3*2"],
  ["General", "=A2*(1-%7,5)+A3%+5%", "=A2*(1-7.5%)+A3%+5%", "General", "=A2*(1-7,5%)+A3%+5%"],
  ["General", "=1+", "=1+", "General", "=1+"],
  ["General", "=ОКРУГЛ(A2,1)", "=ОКРУГЛ(A2,1)", "General", "=ОКРУГЛ(A2,1)"],
  ["General", "=СУММ(A2,A3)", "=СУММ(A2,A3)", "General", "=СУММ(A2,A3)"],
  ["General", "=СУММ({1;2,5:3;4};(A2;A3))", "=SUM({1,2.5;3,4},(A2,A3))", "General", "=СУММ({1;2,5:3;4};(A2;A3))"],
  ["@", "=1", "=1", "@", "'=1"],
  ["0.00", "1 234", 1234, "0.00", "1234"],
  ["0.00", "15.03.2024", 45366, "mm-dd-yy", "15.03.2024"],
  ["0%", "12,5%", 0.125, "0%", "12,5%"],
  ["mmm-yy", "15.03.2024", 45366, "mmm-yy", "15.03.2024"],
  ["mmm-yy", "15.03.2024 14:30", 45366.604166666664, "mmm-yy", "15.03.2024 14:30:00"],
  ["mmm-yy", "1 234", 1234, "#,##0", "1234"],
  ["# ?/?", "1/2", 0.5, "# ?/?", "0,5"],
  ["[$€-2]#,##0", "5 €", 5, "[$€-2]#,##0", "5"],
  ["[$€-2]#,##0", "$5", 5, "[$$-409]#,##0", "5"],
  ["h:mm", "14:30", 14.5 / 24, "h:mm", "14:30:00"],
])(
  "in a cell with the format %s, typing %s gives %s with the format %s",
  async (format, text, value, after, editText) => {
    // The cell already holds the number 1, so each row tests replacing a value in a formatted
    // cell.
    const before = await openSheet(`<row><c s="${formats.indexOf(format)}"><v>1</v></c></row>`, { styles });
    const model = edit(before, type("A1", text));
    expect(contentOf(model)).toBe(value);
    expect(cellFormatAt(model, cellAt("A1")).formatCode).toBe(after);
    expect(getCellEditText(model, cellAt("A1"), "ru")).toBe(editText);
  },
);

// The order matters: the first text sets `quotePrefix` on the style, and the second must take it
// away again while adding the wrapping.
test("text loses its apostrophe when a new value is typed, and text with a line break is wrapped", async () => {
  const model = edit(await openSheet(), type("A1", "'1"), type("A1", "two\nlines"));
  expect(model.styleSheet.cellXfs.xf[model.worksheet[0]!.sheetData.styleAt(0, 0)!]!.quotePrefix).toBeUndefined();
  expect(cellFormatAt(model, cellAt("A1")).alignment.wrapText).toBe(true);
});

// A1 has an ordinary formula, which takes a single cell of A2:A3, so the edit text shows this with
// `@`. B1 has an array formula and needs no sign. B2 is filled by the formula of B1 and has none
// of its own, so its edit text is empty.
test('the edit text of old formulas has "@" where they take one cell of a range', async () => {
  const model = await openSheet(
    `<row><c><f>A2:A3*2</f><v>0</v></c><c><f t="array" ref="B1:B2">A2:A3*2</f><v>0</v></c></row><row><c/><c><v>1</v></c></row>`,
  );
  const texts = ["A1", "B1", "B2"].map((cell) => getCellEditText(model, cellAt(cell), "ru"));
  expect(texts).toEqual(["=@A2:A3*2", "=A2:A3*2", ""]);
});

// Style 1 is the text format, in which a typed `=1` normally becomes text. The existing formula
// makes `writeCellText` read the new one as if the format were General.
test("a formula in a cell with the text format stays a formula when it is edited", async () => {
  const model = edit(await openSheet(`<row><c s="1"><f>1+1</f><v>2</v></c></row>`, { styles }), type("A1", "=1+2"));
  expect(contentOf(model)).toBe("=1+2");
});

test("a formula in or beside a table is stored with the name of the table, and elsewhere it is invalid", async () => {
  const model = edit(
    await openTable(),
    ...["C2", "E2", "E4"].map((cell) => type(cell, "=[@Q1]*2")),
    type("E3", "=[@Q7]"),
  );
  // C2 lies in the table and E2 beside it, and both get the full form with `#This Row`. The edit
  // text shortens this to `@` but keeps the table name.
  for (const cell of ["C2", "E2"]) {
    expect(contentOf(model, cell)).toBe("=Sales[[#This Row],[Q1]]*2");
    expect(getCellEditText(model, cellAt(cell), "ru")).toBe("=Sales[@Q1]*2");
  }
  const { sheetData } = model.worksheet[0]!;
  // Rows and columns count from 0, so these are E3, with the column `Q7`, and E4, with the same
  // text as the valid E2.
  for (const row of [2, 3]) expect(sheetData.formulaAt(row, 4)!.validation_).toBe(false);
});

test("a formula finds sheets and names whatever the case of their letters in the user's language", async () => {
  setLocale("tr");
  const workbook = `<definedNames><definedName name="İskonto">Data!$A$9</definedName></definedNames>`;
  const before = await openSheet("", { workbook, sheets: { Işık: "<sheetData/>", "İl 1": "<sheetData/>" } });
  const model = edit(before, type("A1", "=SUM(ışık!a1;'il 1'!B2:B3)*iskonto+data!A2+\"ışık!\""));
  // `data` keeps its small letter, because names that are found in all languages aren't replaced.
  // The quoted `ışık!` is a string and not a reference, so it stays too.
  expect(contentOf(model)).toBe("=SUM(Işık!A1,'İl 1'!B2:B3)*İskonto+data!A2+\"ışık!\"");
  setLocale("ru");
});

// C1 starts with the text format. Choosing A1 must bring over the boolean and `0%`; choosing B1
// must store the text `007`, which would become the number 7 if it were typed.
test("a value that is chosen from a list of cells keeps its type and its formatting", async () => {
  const cells = `<row><c t="b" s="3"><v>1</v></c><c t="s"><v>0</v></c><c s="1"/></row>`;
  const before = await openSheet(cells, { styles, strings: ["007"] });
  const choose = (cell: string) => (context: InstructionContext) => writeListValue(context, cellAt("C1"), cellAt(cell));
  const model = edit(before, choose("A1"));
  expect([contentOf(model, "C1"), cellFormatAt(model, cellAt("C1")).formatCode]).toEqual([true, "0%"]);
  expect(contentOf(edit(model, choose("B1")), "C1")).toBe("007");
});

describe("a validation", () => {
  // The rule covers A1:A3 while the tests write to A2, so a relative reference moves down one row.
  // The formulas become `formula1` and `formula2` in the given order.
  const validation = (attributes: string, ...formulas: string[]) =>
    openSheet(`<row r="5"><c r="E5" t="str"><v>Да</v></c><c r="F5"><v>2.5</v></c></row>`, {
      after: `<dataValidations><dataValidation sqref="A1:A3" showErrorMessage="1" ${attributes}>${formulas.map((text, at) => `<formula${at + 1}>${text}</formula${at + 1}>`).join("")}</dataValidation></dataValidations>`,
    });

  // Items match by value and regardless of case: `0,2` equals the item `20%`, but `20` doesn't. A
  // formula passes where the plain value 1 is refused. Lists computed by `INDIRECT` or `IF`, and
  // rules that only warn, accept other values too. Limits follow the operator: 10 is within 1 to
  // 10, but 0 isn't greater than 0.
  it.each([
    [`type="list"`, ['"Да,Нет,0.5"'], ["да", "0,5", "=1", ""], ["Может", "1"]],
    [`type="list"`, ['"20%,1 500 ₽"'], ["20%", "0,2", "1500"], ["20"]],
    [`type="list"`, ["$E$5:$F$5"], ["Да", "2,5"], ["Нет"]],
    [`type="list"`, ['INDIRECT("E5")'], ["Нет"], []],
    [`type="list"`, ["IF(E5=F5,E5,F5)"], ["Нет"], []],
    [`type="list" errorStyle="warning"`, ['"Да"'], ["Нет"], []],
    [`type="whole"`, ["1", "10"], ["10"], ["11", "1,5", "один"]],
    [`type="decimal" operator="greaterThan"`, ["0"], ["0,1"], ["0", "-1"]],
    [`type="textLength" operator="lessThan"`, ["3"], ["аб"], ["абв"]],
  ])("with %s %j accepts and refuses the right values", async (attributes, formulas, allowed, refused) => {
    const model = await validation(attributes, ...formulas);
    const answer = (text: string) => resultOf(model, (context) => writeCellText(context, cellAt("A2"), text));
    for (const text of allowed) expect(answer(text), text).toMatchObject({ ok: true });
    for (const text of refused) expect(answer(text), text).toEqual({ ok: false, error: "invalid-value" });
  });

  it("lets a Turkish user type the items of a list in upper and lower case", async () => {
    setLocale("tr");
    const model = await validation(`type="list"`, '"İzin,sınır"');
    // `sinir` has dotted letters, which in Turkish are different from the dotless ones of `sınır`,
    // so it is refused.
    const answers = ["izin", "SINIR", "sinir"].map(
      (text) => resultOf(model, (context) => writeCellText(context, cellAt("A2"), text)).ok,
    );
    expect(answers).toEqual([true, true, false]);
    setLocale("ru");
  });

  // Items are trimmed, and empty or repeated ones are left out. `0012` and `10-12` stay text. The
  // relative `E5` is written for A1, so for A2 it means the empty E6 and offers nothing, while
  // `undefined` means that there is no list to offer.
  it.each([
    [`type="list"`, '"Да, Нет,,Да,0.5"', ["Да", "Нет", 0.5]],
    [`type="list"`, '"20%,1 500,0012,10-12"', [0.2, 1500, "0012", "10-12"]],
    [`type="list"`, "$E$5:$G$5", ["Да", 2.5]],
    [`type="list"`, "E5", []],
    [`type="list"`, 'INDIRECT("E5")', undefined],
    [`type="whole"`, "1", undefined],
  ])("with %s %s offers the right values", async (attributes, formula, expected) => {
    const model = await validation(attributes, formula);
    const source = listSourceAt(model, cellAt("A2"), testHost);
    // Writes each choice into the cell and reads it back, so the stored types are compared and not
    // the labels of the list.
    const chosen =
      source &&
      listChoices(model, source).map((choice) =>
        contentOf(
          edit(model, (context) => writeListChoice(context, cellAt("A2"), choice)),
          "A2",
        ),
      );
    expect(chosen).toEqual(expected);
  });
});
