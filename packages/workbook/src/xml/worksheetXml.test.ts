/*
 * Checks that worksheets survive reading and writing, mostly by comparing the `sheetData` text
 * before and after. Small helpers wrap rows in a worksheet, read it into a `CellStore`, optionally
 * change the cells and write everything again. The cases cover unchanged content, irregular
 * addresses, colliding cells, long sheets, and formulas that must be wrapped for other programs
 * and unwrapped on reading.
 */
import { namespaceByPrefix, OoxmlTransformer } from "@zorvy/ooxml-transformer";
import { describe, expect, test } from "vitest";
import { CellStore } from "../cells/CellStore.ts";
import type { Cells } from "../model/Cells.ts";
import type { CellNode } from "../model/PartNode.ts";
import { readWorksheetXml } from "./readWorksheetXml.ts";
import { parseArrayConstant } from "./wrappedFormula.ts";
import { writeWorksheetXml } from "./writeWorksheetXml.ts";

const MAIN = namespaceByPrefix.get("s");
const sheet = (rows: string) =>
  `<worksheet xmlns="${MAIN}" xmlns:f="urn:foreign"><sheetData>${rows}</sheetData></worksheet>`;

/**
 * `change` runs between reading and writing, so a test can add cells that no file could contain in
 * that form, such as formulas that have yet to be wrapped.
 */
function rewritten(xml: string, change?: (cells: CellStore) => void): string {
  const transformer = new OoxmlTransformer();
  const { root, cells } = readWorksheetXml(xml, transformer);
  change?.(cells);
  return Buffer.concat([...writeWorksheetXml(root, cells, transformer)]).toString();
}

const rowsOf = (xml: string) => /<sheetData>(.*)<\/sheetData>/s.exec(xml)?.[1];
const cellsOf = (xml: string): Cells => readWorksheetXml(xml, new OoxmlTransformer()).cells;

// Each entry holds the cells of row 1 exactly as the writer must produce them, including the order
// of attributes. A `v` with a foreign attribute isn't read as a plain value but kept as a tree,
// and a wrapper with an unknown function name stays an ordinary formula.
test.each([
  ["numbers", '<c r="A1" s="0" t="n"><v>-0</v></c><c r="B1"><v>1.7976931348623157e+308</v></c><c r="XFD1" s="3"/>'],
  ["other types", '<c r="A1" t="b"><v>0</v></c><c r="B1" t="e"><v>#N/A</v></c><c r="C1" t="d"><v>2020-01-31</v></c>'],
  ["empty values", '<c r="A1"><f>B1</f><v/></c><c r="B1" t="str"><f>""</f><v/></c><c r="C1" t="s"/>'],
  ["escapes", '<c r="A1" t="str"><f>"_x005F_x0041_"&amp;B1</f><v xml:space="preserve"> a_x000D_\n</v></c>'],
  ["a plain inline string", '<c r="A1" t="inlineStr"><is><t xml:space="preserve">\n я_x0001_</t></is></c>'],
  ["runs", '<c r="A1" t="inlineStr"><is><r><rPr><b val="1"/></rPr><t>a</t></r><r><t>b</t></r></is></c>'],
  ["metadata", '<c r="A1" t="e" cm="1" vm="2" ph="1"><f t="array" ref="A1:A2" aca="0">B1:B2</f><v>#VALUE!</v></c>'],
  ["shared formulas", '<c r="A1"><f t="shared" ref="A1:B1" si="0">C1</f></c><c r="B1"><f t="shared" si="0"/></c>'],
  ["a value with an attribute", '<c r="A1"><v f:a="1">2</v></c>'],
  ["a data table", '<c r="A1"><f t="dataTable" ref="A1:B2" dt2D="1" r1="C1" r2="C2"/><v>1</v></c>'],
  ["the wrapper of another program", '<c r="A1"><f>IFERROR(__xludf.OTHER("AI(1)"),2)</f><v>2</v></c>'],
  [
    "unknown content",
    '<c f:a="1" r="A1"><f f:b="2">1</f><extLst><ext uri="u"><f:c/></ext></extLst></c><extLst><ext uri="v"/></extLst>',
  ],
])("a row with %s is written as it was read", (_, cells) => {
  // Row 2 has neither cells nor attributes and is kept only because the reader stores empty
  // properties for such rows. Row 1048576 is the last one that a sheet can have.
  const rows = `<row r="1" f:z="0.25" ht="20.25">${cells}</row><row r="2"/><row r="1048576" hidden="1"/>`;
  const written = rewritten(sheet(rows));
  expect(rowsOf(written)).toBe(rows);
  // Compares the whole part, so anything generated outside `sheetData` must be stable too.
  expect(rewritten(written)).toBe(written);
});

// A row without a number follows the previous one, so the second becomes row 5. The third would be
// row 6, but the address B2 moves it to row 2, along with its height. The cell after `b4` gets
// column C. The wrong dimension is replaced by the area actually used.
test("rows and cells are read without addresses, in any order, and with any prefix", () => {
  const xml = `<x:worksheet xmlns:x="http://purl.oclc.org/ooxml/spreadsheetml/main"><x:dimension ref="A1:XFD999999"/>
    <x:sheetData>
      <x:row r="4"><x:c r="D4"/> <x:c r="b4"/> <x:c><x:v> 1.50 </x:v></x:c></x:row>
      <x:row><x:c t="b"><x:v>true</x:v></x:c></x:row>
      <x:row ht="9"><x:c r="B2"/></x:row>
    </x:sheetData></x:worksheet>`;
  expect(rewritten(xml)).toContain(
    '<dimension ref="A2:D5"/><sheetData><row r="2" ht="9"><c r="B2"/></row>' +
      '<row r="4"><c r="B4"/><c r="C4"><v>1.5</v></c><c r="D4"/></row><row r="5"><c r="A5" t="b"><v>1</v></c></row></sheetData>',
  );
  // The cell without an address comes after XFD, the last column, and so falls outside the sheet.
  expect(() => cellsOf(sheet('<row><c r="XFD1"/><c/></row>'))).toThrow("outside the sheet");
});

// In the first case, B0 only sets the column, so its value lands in B1 and is displaced by the
// later B1 to C1. In the second, the formula moves to D1 instead of B1, because the free column is
// determined for the whole sheet and C2 is in use; its array range is dropped. In the third, the
// last A1 has only a style, so the cell with the value stays and the style is discarded.
test.each([
  [
    "a row 0",
    '<row r="0"><c r="B0"><v>1</v></c></row><row r="1"><c r="A1"><v>2</v></c><c r="B1"><v>3</v></c></row>',
    '<row r="1"><c r="A1"><v>2</v></c><c r="B1"><v>3</v></c><c r="C1"><v>1</v></c></row>',
  ],
  [
    "a repeated row",
    '<row><c><f t="array" ref="A1">1</f></c></row><row><c r="C2"/></row><row r="1"><c><v>2</v></c></row>',
    '<row r="1"><c r="A1"><v>2</v></c><c r="D1"><f>1</f></c></row><row r="2"><c r="C2"/></row>',
  ],
  [
    "empty cells with the same address",
    '<row><c r="A1"/><c r="A1"><v>1</v></c><c r="A1" s="1"/></row>',
    '<row r="1"><c r="A1"><v>1</v></c></row>',
  ],
])("no content is lost if a sheet has %s", (_, rows, written) => expect(rowsOf(rewritten(sheet(rows)))).toBe(written));

test("a long sheet is written completely, and `spans` is omitted where it is wrong", () => {
  // Rows 1 to 3999, 9000 to 12999 and 18000 onwards have only a height, so long stretches without
  // cells alternate with stretches that have them.
  const row = (r: number) =>
    r % 9000 < 4000 ? `<row r="${r}" ht="1"/>` : `<row r="${r}" spans="1:1"><c r="A${r}"/></row>`;
  const rows = Array.from({ length: 20_000 }, (_, at) => row(at + 1)).join("");
  // Adds B5000, with zero-based indexes. Row 5000 then reaches beyond `1:1`, so only its `spans`
  // may disappear.
  const written = rewritten(sheet(rows), (cells) => cells.setCell(4999, 1, {}));
  expect(rowsOf(written)).toBe(rows.replace(' spans="1:1"><c r="A5000"/>', '><c r="A5000"/><c r="B5000"/>'));
});

test("an error that only this program supports is saved as a standard one", () => {
  const cell: CellNode = { t: "e", f: { v_: "A1*2" }, v: { v_: "#ERROR!" } };
  const written = rewritten(sheet(""), (cells) => cells.merge(CellStore.fromRows([{ c: [cell] }])));
  expect(written).toContain('t="e"><f>A1*2</f><v>#VALUE!</v>');
});

describe("a formula that only this program supports", () => {
  // An emoji takes two UTF-16 units, so the text exceeds the limit of 255 for one string. It is
  // split after every 127 code points, at most 254 units, which never separates a surrogate pair.
  const long = `ELVANIPRO("${"😀".repeat(300)}")`;
  // Each entry has a cell and a fragment of its saved form. An import without a spill range gets
  // an empty second argument, so that the error stays third. A spilled array keeps only its own
  // cell in `ref`, with the full range moved into the wrapper. The `MYELVANIPRO` formula isn't
  // wrapped, since the name there is part of a longer one or stands in quotes.
  test.each<[CellNode, string]>([
    [
      { f: { v_: 'SUM("a"', validation_: false }, v: { v_: "5" } },
      '<f>IFERROR(__xludf.ZORVY_FORMULA("SUM(""a"""),5)</f>',
    ],
    [
      {
        t: "e",
        f: { v_: "IMPORTRANGE(A1,B1)", importRangeError: "no-access" },
        v: { v_: "#REF!" },
        errorType: "import",
      },
      'ZORVY_IMPORTRANGE("IMPORTRANGE(A1,B1)","","no-access"),#REF!)',
    ],
    [
      {
        t: "str",
        f: { v_: "ELVANIPRO(B1)", t: "array", ref: "A1:A2", aiSpill: [['a;"'], ["b"]], inputSignature: "5f" },
        v: { v_: "a" },
        ai: "done",
      },
      'ref="A1">IFERROR(__xludf.ZORVY_AI("ELVANIPRO(B1)","A1:A2","5f"),{"a;""";"b"})',
    ],
    [
      { t: "e", f: { v_: 'IF("a")', isMiscounted_: true }, v: { v_: "#VALUE!" } },
      '<f>IFERROR(__xludf.ZORVY_MISCOUNTED("IF(""a"")"),#VALUE!)</f>',
    ],
    [{ t: "e", f: { v_: "1+", validation_: false }, v: { v_: "=1+" } }, 't="str"'],
    [{ f: { v_: long } }, '😀"&amp;"😀'],
    [{ f: { v_: "MYELVANIPRO(1)&\"ELVANIPRO(\"&'ELVANIPRO('!A1" } }, "<f>MYELVANIPRO(1)"],
    [{ zorvyVm: "hash" }, 'mc:Ignorable="qix"'],
    [{ s: 1, isBoldByFilter: true }, 'qix:isBoldByFilter="1"'],
  ])("is saved in a form that other programs accept, and restored: %#", (cell, form) => {
    const written = rewritten(sheet(""), (cells) => cells.merge(CellStore.fromRows([{ c: [cell] }])));
    expect(written).toContain(form);
    // `r` is derived from the position. `toEqual` ignores fields that are `undefined`.
    expect(cellsOf(written).cell(0, 0)).toEqual({ r: "A1", ...cell });
  });

  // Text after a closing quote is dropped, as with `x`. A quote after a space doesn't start a
  // literal, so `"c"` keeps its quotes.
  test.each([
    [
      ' {1, 2;"a""b"x, "c"} ',
      [
        ["1", "2"],
        ['a"b', '"c"'],
      ],
    ],
    ["{}", [[]]],
    ["1,2", undefined],
  ])("restores its values from %s", (text, rows) => expect(parseArrayConstant(text)).toEqual(rows));
});
