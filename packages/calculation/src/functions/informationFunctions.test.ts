/*
 * Checks logical and information functions by calculating whole formulas. A table of formulas runs
 * against a few shared cells, and a separate test covers CELL and INFO, including the short signs
 * that CELL returns for number formats.
 */
import { expect, it } from "vitest";
import { calculate } from "../testing/calculate.ts";

const CELLS = {
  A1: [
    [1, "", "x"],
    [true, null, "=A1/0"],
  ],
};

it.each([
  ["=AND(A1:C2)", "#DIV/0!"],
  ["=AND(A1:C1,TRUE)&OR(A1:C1,0)&XOR(1,1,1)", "TRUETRUETRUE"],
  ["=AND(B1:C1)", "#VALUE!"],
  ['=AND("x")', "#VALUE!"],
  ['=OR("true",FALSE)', true],
  ["=NOT(A1)", false],
  ["=ISBLANK(B2)&ISBLANK(B1)", "TRUEFALSE"],
  ["=ISERROR(C2)&ISERR(NA())&ISNA(NA())", "TRUEFALSETRUE"],
  ["=ISTEXT(B1)&ISNONTEXT(B2)&ISNUMBER(A2)&ISLOGICAL(A2)", "TRUETRUEFALSETRUE"],
  ["=ISEVEN(2.5)&ISODD(-1)", "TRUETRUE"],
  ["=N(A2)+N(C1)+N(7)", 8],
  ['=T(C1:A2)&T(A1)&SUM(N({1,TRUE,"a"}))', "2"],
  ["=ERROR.TYPE(C2)&ERROR.TYPE(#N/A)", "27"],
  ["=ERROR.TYPE(1)", "#N/A"],
  ["=ISFORMULA(B2:C2)", [[false, true]]],
  ['=SHEET()&SHEET(A1)&SHEET("sheet1")&SHEETS()', "1111"],
  ['=SHEET("none")', "#N/A"],
])("%s returns the right value", (formula, value) => {
  expect(calculate(formula, CELLS)).toEqual(value);
});

it("CELL returns the position, value and format of a cell", () => {
  // The list mixes in a Russian word for the row, which has to work like the English ones.
  const words = ["address", "col", "строка", "type", "contents", "filename", "prefix", "protect", "width"];
  const tell = (word: string) => calculate(`=CELL("${word}",C1)`, CELLS);
  expect(words.map(tell)).toEqual(["$C$1", 3, 1, "l", "x", "[Book.xlsx]Sheet1", '"', 1, 8]);
  expect([calculate('=CELL("none",A1)'), calculate('=CELL("row")'), calculate('=INFO("release")')]).toEqual([
    "#VALUE!",
    100,
    "16.0",
  ]);

  // Maps each format code to its expected sign.
  const signs = {
    General: "G",
    "0.00": "F2",
    "#,##0": ",0",
    "0%": "P0",
    "0.00E+00": "S2",
    "# ?/?": "G",
    '"$"#,##0.00_);[Red]("$"#,##0.00)': "C2-",
    "(0)": "F0()",
    "d-mmm-yy": "D1",
    "m/d/yyyy h:mm": "D4",
    "h:mm:ss AM/PM": "D6",
    "[$-F400]h:mm": "D9",
  };
  const formatCodes = Object.keys(signs);
  // Gives every code its own row, the first one A1, and leaves the cells empty, so that the result
  // depends on the format alone. Keys and values of `signs` come in the same order, which makes
  // the lists comparable.
  const shown = formatCodes.map((_, row) => calculate(`=CELL("format",A${row + 1})`, {}, { formatCodes }));
  expect(shown).toEqual(Object.values(signs));
});
