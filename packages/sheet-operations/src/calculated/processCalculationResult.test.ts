/*
 * Feeds made-up calculation results into small workbooks and checks what is written: values, spill
 * metadata, number formats, link formats and the request to recalculate on load. No formula is
 * calculated here, so a result doesn't have to match its formula. The tests pass their results
 * through `calculate` and often continue with the model that it returns, while the earlier model
 * stays usable for comparisons.
 */
import { SheetOp } from "@zorvy/instructions";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { saveAndReopen } from "@zorvy/workbook/testing";
import { expect, test } from "vitest";
import { findArrayFormulas } from "../areas/findArrayFormulas.ts";
import { clearContents } from "../clearing/clearCells.ts";
import { buildClipboardRange } from "../clipboard/buildClipboardRange.ts";
import { cellFormatAt } from "../styles/cellFormat.ts";
import { runOperation } from "../testing/runOperation.ts";
import { at, cellAt, contentsOf, edit, mapCells, openSheet } from "../testing/sheetFixtures.ts";
import { writeCellText } from "../typing/writeCellText.ts";
import { setCellValues } from "../values/setCellValues.ts";
import { type CalculatedUpdate, processCalculationResult } from "./processCalculationResult.ts";
import type { CalculatedCell } from "./writeCalculatedCells.ts";

/**
 * A1 already stores the result 2, B1 stores an error with value metadata, and C1 has never been
 * calculated. A result of "2" for A1 is therefore no change.
 */
const ROW = `<row><c><f>1+1</f><v>2</v></c><c t="e" vm="1"><f>X</f><v>#VALUE!</v></c><c><f>Y</f></c></row>`;

/**
 * Takes results by cell address and returns `undefined` if they change nothing, so callers that
 * expect a change assert the result with `!`.
 */
function calculate(
  model: SpreadsheetModel,
  cells: Record<string, Omit<CalculatedCell, "path">>,
  update?: CalculatedUpdate,
) {
  const results = Object.entries(cells).map(([cell, fields]) => ({ path: cellAt(cell), ...fields }));
  return runOperation(model, (context) => processCalculationResult(context, results, update));
}

test("only changed results are written, as a side effect, and only by the client that made the edit", async () => {
  const before = await openSheet(ROW, { workbook: `<calcPr calcId="1" fullCalcOnLoad="1"/>` });
  const cells = {
    A1: { value: "2" },
    B1: { value: "", type: "str" },
    C1: { value: "text", type: "inlineStr" },
  } as const;
  const { model, cmd } = calculate(before, cells, { isOthers: false })!;
  // A1 is missing from the path because its stored value is already 2.
  expect(cmd.bundle).toMatchObject([{ t: SheetOp.UpdateCells, path: at("B1:C1"), sparse: true, sideEffect: true }]);
  // The error type and `vm` have to disappear together with the old value, while the formula
  // stays. An empty text is a result too, and is stored as a value.
  expect(model.worksheet[0]!.sheetData.cell(0, 1)).toEqual({ r: "B1", t: "str", f: { v_: "X" }, v: { v_: "" } });
  expect(model.worksheet[0]!.sheetData.textAt(0, 2)).toBe("text");
  // Writing the same results again must give no operation, and results of another user's edit are
  // dropped even though `before` still has the old values.
  expect(calculate(model, cells)).toBeUndefined();
  expect(calculate(before, cells, { isOthers: true })).toBeUndefined();
  // The values are unchanged here, so the only edit is the removal of `fullCalcOnLoad`. The other
  // calculation properties have to stay.
  expect(calculate(model, cells, { isComplete: true })!.model.workbook.calcPr).toEqual({ calcId: 1 });
});

test("spilling arrays share one metadata entry next to that of pictures, and cells that they no longer fill are cleared", async () => {
  // The file already has a metadata type and a cell entry for it, so the entry for arrays has to
  // be appended without renumbering these.
  const content = `<metadata><metadataTypes><metadataType name="XLRICHVALUE" minSupportedVersion="120000"/></metadataTypes>
    <futureMetadata name="XLRICHVALUE"><bk/></futureMetadata><cellMetadata><bk><rc t="1" v="0"/></bk></cellMetadata></metadata>`;
  const type = "http://schemas.openxmlformats.org/officeDocument/2006/relationships/sheetMetadata";
  const before = await openSheet(ROW, { parts: { "xl/metadata.xml": { content, type } } });
  const spilled = calculate(before, {
    A1: { value: "1", spillRange: [0, 0, 1, 0] },
    A2: { value: "2", spillRoot: "A1" },
    C1: { value: "3", spillRange: [0, 2, 0, 2] },
  })!.model;
  const saved = await saveAndReopen(spilled);
  // `t` counts the metadata types from 1, and `v` counts from 0. A1 and C1 both spill, but only
  // one entry with type 2 is added.
  expect(saved.metadata.cellMetadata.bk.map(({ rc }) => rc)).toEqual([[{ t: 1, v: 0 }], [{ t: 2, v: 0 }]]);
  // C1 is a dynamic array although its spill range is just one cell.
  expect(findArrayFormulas(saved, at("1:1")).map(({ isDynamic }) => isDynamic)).toEqual([true, true]);
  expect(contentsOf(saved, "A1:A2")).toEqual(["=1+1", "2"]);

  // A1 now fills only itself, and the empty result for A2 clears that cell, so row 0 is the last
  // used one. The metadata stays because A1 is still a dynamic array.
  const { model } = calculate(spilled, { A1: { value: "1", spillRange: [0, 0, 0, 0] }, A2: {} })!;
  expect([model.worksheet[0]!.sheetData.usedArea?.[2], model.metadata]).toEqual([0, spilled.metadata]);
});

test.each([
  ["=A1/7", 142.857, "#,##0.00"],
  ["=ROUND(A1/7,0)", 143, "#,##0"],
  ["=A2/12", 0.0125, "0.00%"],
  ["=A2+0.05", 0.2, "0%"],
])("the result of %s, %d, is shown with its decimals: %s", async (formula, result, formatCode) => {
  const styles = `<cellXfs><xf/><xf numFmtId="3"/><xf numFmtId="9"/></cellXfs>`;
  const before = await openSheet(
    `<row><c s="1"><v>1000</v></c><c/><c s="1"/></row><row><c s="2"><v>0.15</v></c></row>`,
    { styles },
  );
  const typed = edit(before, (context) =>
    setCellValues(
      context,
      ["B1", "C1"].map((cell) => ({ path: cellAt(cell), value: { formula } })),
    ),
  );
  // B3 gets its formula by filling and not by typing, and must be treated alike.
  const filled = edit(typed, (context) => buildClipboardRange(context, at("B1"), at("B3")));
  const value = `${result}`;
  const { model } = calculate(filled, { B1: { value: "7" }, B3: { value }, C1: { value } })!;
  const formatsIn = (where: SpreadsheetModel) =>
    ["B3", "C1"].map((cell) => cellFormatAt(where, cellAt(cell)).formatCode);
  // C1 had the format `#,##0` before the formula was entered, so it never gets decimals.
  expect(formatsIn(model)).toEqual([formatCode, "#,##0"]);
  // After reopening, the same results leave the formats alone, so a file's existing formulas don't
  // change their look when they are recalculated.
  const later = calculate(await saveAndReopen(filled), { B3: { value }, C1: { value } })!;
  expect(formatsIn(later.model)).toEqual(formatsIn(filled));
});

test("new cells of a spilling array get the formats of the columns that it reads", async () => {
  const formula = "_xlfn._xlws.FILTER(B3:C4,B3:B4&gt;0)";
  // Only row 3 of the source has formats. D2 and E2 show values of the array's second row, but
  // still get the formats of columns B and C.
  const before = await openSheet(
    `<row r="1"><c r="D1" s="1"><f>${formula}</f></c></row><row r="3"><c r="B3" s="1"/><c r="C3" s="2"/></row>`,
    { styles: `<cellXfs><xf/><xf numFmtId="14"/><xf numFmtId="4"/></cellXfs>` },
  );
  const filled = { value: "45000", spillRoot: "D1" };
  const root = { value: "45000", spillRange: [0, 3, 1, 4] as const };
  // All values are the same number, so a difference between the columns can only come from the
  // formats.
  const { model } = calculate(before, { D1: root, E1: filled, D2: filled, E2: filled })!;
  expect(mapCells("D1:E2", (cell) => cellFormatAt(model, cell).formatCode)).toEqual([
    "mm-dd-yy #,##0.00",
    "mm-dd-yy #,##0.00",
  ]);
});

test("an imported format doesn't replace the user's own, and is removed when the source loses it", async () => {
  const before = await openSheet(`<row><c/><c s="1"/></row>`, { styles: `<cellXfs><xf/><xf numFmtId="2"/></cellXfs>` });
  const codes = (model: SpreadsheetModel) => mapCells("A1:B1", (cell) => cellFormatAt(model, cell).formatCode);
  const imported = { value: "1", importRangeNumFmt: "0.0%" };
  const { model } = calculate(before, { A1: imported, B1: imported })!;
  expect(codes(model)).toEqual(["0.0% 0.00"]);
  // The former format tells which formats came from the import. A1 has exactly this one and
  // returns to General, whereas B1 has 0.00 and keeps it.
  const plain = { value: "1", importRangeNumFmt: null, formerImportRangeNumFmt: "0.0%" };
  expect(codes(calculate(model, { A1: plain, B1: plain })!.model)).toEqual(["General 0.00"]);
});

test("a new link of a formula is formatted as a link, unless the cell has its own link", async () => {
  const before = await openSheet(ROW, { after: `<hyperlinks><hyperlink ref="B1" location="A1"/></hyperlinks>` });
  const link = "https://example.com";
  const cells = { A1: { value: "2", link }, B1: { value: "5", link }, C1: { value: "5", link } };
  const underlines = (update?: CalculatedUpdate) =>
    mapCells("A1:C1", (cell) => cellFormatAt(calculate(before, cells, update)!.model, cell).font.u);
  // A1 stays plain because its value doesn't change, and B1 because it has a link of its own. Only
  // C1 is both changed and free of other links.
  expect(underlines()).toEqual([". . single"]);
  // New documents and updates that change merges skip link formats entirely, so C1 stays plain
  // too.
  expect(underlines({ isNewDocument: true })).toEqual([". . ."]);
  expect(underlines({ changesMerges: true })).toEqual([". . ."]);
});

test("a cell is no longer formatted as a link after its formula is removed or stops creating a link", async () => {
  const formula = "<c><f>HYPERLINK(A9,1)</f><v>1</v></c>";
  const before = await openSheet(`<row>${formula.repeat(3)}${formula}</row>`, {
    after: `<hyperlinks><hyperlink ref="D1" location="A1"/></hyperlinks>`,
  });
  // The value differs from the stored 1, because only changed cells are considered for link
  // formats.
  const linked = { value: "2", link: "https://example.com" };
  const { model } = calculate(before, { A1: linked, B1: linked, C1: linked })!;
  const underlines = (after: SpreadsheetModel) => mapCells("A1:C1", (cell) => cellFormatAt(after, cell).font.u).join();
  expect(underlines(model)).toBe("single single single");
  // Each cell loses its link in another way: A1 by a result without a link, B1 by typing over the
  // formula, and C1 by clearing. Each step continues with the previous model, so the final check
  // covers all three.
  const calculated = calculate(model, { A1: { value: "0" } })!.model;
  const typed = runOperation(calculated, (context) => writeCellText(context, cellAt("B1"), "text"))!.model;
  const cleared = runOperation(typed, (context) => clearContents(context, [at("C1")]))!.model;
  expect(underlines(cleared)).toBe(". . .");
});
