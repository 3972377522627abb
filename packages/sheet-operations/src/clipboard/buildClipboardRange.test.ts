/*
 * Checks copying, cutting, dragging and moving of cells end to end. Sheets are written as small
 * XML strings, opened as a model, changed by operations that run through `edit`, and then read
 * back as compact text and compared with literal expectations. `paste` wraps `buildClipboardRange`
 * as such an operation, so several operations can be chained on one sheet, while `resultOf` gives
 * access to the answer or the reason of a refusal. Because the expectations are positional,
 * changing a fixture row shifts the expected rows, formulas and references of the cases that use
 * it.
 */
import { formulaTextAt } from "@zorvy/instructions";
import { cellText, fromA1Text, type RangePath, rangeOf, toA1Text } from "@zorvy/ranges";
import { columnRecordAt, type SpreadsheetModel, textOfRichText, type WorksheetNode } from "@zorvy/workbook";
import { saveAndReopen } from "@zorvy/workbook/testing";
import { describe, expect, test } from "vitest";
import { ensureDynamicArrayMetadata } from "../areas/dynamicArrayMetadata.ts";
import { applyBorders } from "../borders/applyBorders.ts";
import { setNote } from "../comments/setNote.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { setHyperlink } from "../links/hyperlinks.ts";
import { addSheet } from "../sheets/sheets.ts";
import { describeBorders } from "../testing/describeBorders.ts";
import {
  at,
  cellAt,
  contentsOf,
  edit,
  FILTER_XML,
  mapCells,
  openSheet,
  openTable,
  resultOf,
  stylesOf,
} from "../testing/sheetFixtures.ts";
import { createDataValidation } from "../validations/dataValidations.ts";
import { setCellValues } from "../values/setCellValues.ts";
import { buildClipboardRange } from "./buildClipboardRange.ts";
import { moveLines } from "./moveLines.ts";
import type { RangeCopyOptions } from "./PasteLayout.ts";

/**
 * Cells, rows and columns refer to these formats by position, so the numbers 1 and 2 in the style
 * tests mean the second and third entry.
 */
const styles = `<cellXfs><xf/><xf numFmtId="9"/><xf numFmtId="14"/></cellXfs>`;
/**
 * The name matters: `pathOf` recognizes the second sheet by the "!" and cuts off exactly six
 * characters, the length of "Other!". A sheet with a longer or shorter name would be parsed
 * wrongly.
 */
const sheets = { Other: "<sheetData/>" };
const [cut, drag] = [{ cut: true }, { drag: true }];

/** Parses a range. "Other!B2" is on the second sheet. */
const pathOf = (text: string): RangePath => (text.includes("!") ? [1, ...fromA1Text(text.slice(6))!] : at(text));
const paste = (from: string, to: string, options?: RangeCopyOptions) => (context: InstructionContext) =>
  buildClipboardRange(context, pathOf(from), pathOf(to), options);

/**
 * Builds rows from cells that are separated by spaces: numbers, formulas, or "." for an empty cell. A row that begins
 * with "-" is hidden.
 */
function rowsOf(...rows: string[]): string {
  // The column letters end at F, so a row can have at most six entries. Formulas get the stored
  // result 0, which is why a formula that is pasted as its value appears as 0 in later
  // expectations.
  const toCell = (text: string, col: number, row: number) =>
    text === "."
      ? ""
      : `<c r="${"ABCDEF"[col]}${row + 1}">${text[0] === "=" ? `<f>${text.slice(1)}</f><v>0</v>` : `<v>${text}</v>`}</c>`;
  // The leading "-" is removed before the cells are split, so "-3 8" is a hidden row with 3 and 8,
  // not a row with a negative number.
  const cellsOf = (row: string, index: number) =>
    row
      .replace(/^-/, "")
      .split(" ")
      .map((text, col) => toCell(text, col, index));
  // Rows carry no number and take their position from their order. An empty row therefore needs a
  // placeholder such as ".", otherwise the rows after it would move up.
  return rows
    .map((row, index) => `<row${row[0] === "-" ? ' hidden="1"' : ""}>${cellsOf(row, index).join("")}</row>`)
    .join("");
}

const merged = (...refs: string[]) =>
  `<mergeCells>${refs.map((ref) => `<mergeCell ref="${ref}"/>`).join("")}</mergeCells>`;
const mergesOf = (model: SpreadsheetModel, sheet = 0) =>
  model.worksheet[sheet]!.mergeCells.mergeCell.map(({ ref }) => ref);

describe("pasting", () => {
  const rows = rowsOf("1 =A1*$A$1", "2 . 9", "3 . 9", "4 . . =SUM(A1:A2)");
  // Each case gives source, destination, options, the range that is reported as pasted, and the
  // contents of A1:D4 afterwards. Two rows fit only once into the three rows of C1:D3, so the
  // result ends at D2. A cut isn't repeated, however large the destination is. When A2:A4 is
  // dragged up to A1, the target has one row and the source three, so the copy begins at index 1 -
  // 3 = -2 and A1 receives the third source cell, 4.
  test.each<[string, string, RangeCopyOptions | undefined, string, string[]]>([
    ["A1:B2", "B2", undefined, "B2:C3", ["1 =A1*$A$1 . .", "2 1 =B2*$A$1 .", "3 2 . .", "4 . . =SUM(A1:A2)"]],
    ["A1:A2", "C1:D3", undefined, "C1:D2", ["1 =A1*$A$1 1 1", "2 . 2 2", "3 . 9 .", "4 . . =SUM(A1:A2)"]],
    ["B1", "A2", undefined, "A2", ["1 =A1*$A$1 . .", "=#REF!*$A$1 . 9 .", "3 . 9 .", "4 . . =SUM(A1:A2)"]],
    ["A1:B2", "B2:D9", cut, "B2:C3", [". . . .", ". 1 =B2*$B$2 .", "3 2 . .", "4 . . =SUM(B2:B3)"]],
    ["C2", "A1", cut, "A1", ["9 =A1*$A$1 . .", "2 . . .", "3 . 9 .", "4 . . =SUM(A1:A2)"]],
    ["A1:B1", "Other!A1", cut, "A1:B1", [". . . .", "2 . 9 .", "3 . 9 .", "4 . . =SUM(A1:A2)"]],
    ["A1:B1", "A1:B3", drag, "A2:B3", ["1 =A1*$A$1 . .", "1 =A2*$A$1 9 .", "1 =A3*$A$1 9 .", "4 . . =SUM(A1:A2)"]],
    ["A2:A4", "A1:A4", drag, "A1", ["4 =A1*$A$1 . .", "2 . 9 .", "3 . 9 .", "4 . . =SUM(A1:A2)"]],
  ])("%s to %s (options: %j) fills the right cells", async (from, to, options, pasted, contents) => {
    const before = await openSheet(rows, { sheets });
    // The operation runs twice from the same starting model: here for its answer, and below for
    // the changed workbook.
    const answer = resultOf(before, paste(from, to, options));
    expect(answer.ok && toA1Text(rangeOf(answer.payload))).toBe(pasted);
    expect(contentsOf(edit(before, paste(from, to, options)), "A1:D4")).toEqual(contents);
  });

  // Rows 3 and 4 are filtered out. Copying A2:A5 reads rows 2 and 5 and writes them next to each
  // other in B7:B8, while A1 to B2:B5 fills B2 and B5 and leaves the 8 in B3. Cutting A2:A5 leaves
  // 3 and 4 behind, but cutting the whole column takes them along, and then the 8 is overwritten
  // too.
  test.each<[string, string, RangeCopyOptions | undefined, string[]]>([
    ["A2:A5", "B7", undefined, ["1 .", "2 .", "3 8", "4 .", "5 .", "6 .", ". 2", ". 5"]],
    ["A5:A7", "B2", undefined, ["1 .", "2 5", "3 8", "4 .", "5 6", "6 .", ". .", ". ."]],
    ["A1", "B2:B5", undefined, ["1 .", "2 1", "3 8", "4 .", "5 1", "6 .", ". .", ". ."]],
    ["A:A", "B:B", undefined, ["1 1", "2 2", "3 8", "4 .", "5 5", "6 6", ". .", ". ."]],
    ["A2:A5", "B1", cut, ["1 2", ". 5", "3 8", "4 .", ". .", "6 .", ". .", ". ."]],
    ["A5:A6", "A2", cut, ["1 .", "5 .", "3 8", "4 .", "6 .", ". .", ". .", ". ."]],
    ["A:A", "B:B", cut, [". 1", ". 2", ". 3", ". 4", ". 5", ". 6", ". .", ". ."]],
  ])("%s to %s (options: %j) skips two filtered-out rows", async (from, to, options, contents) => {
    const before = await openSheet(rowsOf("1", "2", "-3 8", "-4", "5", "6"), { after: FILTER_XML });
    expect(contentsOf(edit(before, paste(from, to, options)), "A1:B8")).toEqual(contents);
  });
});

// Two rows don't fit below row 1048576, and a whole column fits only if it begins in the first
// row. C2 belongs to the array formula of C1:C2, which can't be overwritten in part.
test.each([
  ["A1:A2", "A1048576", "paste-leaves-sheet"],
  ["A:A", "B2", "paste-leaves-sheet"],
  ["A1", "A:XFD", "paste-too-large"],
  ["A1", "C2", "part-of-array"],
])("pasting %s to %s is refused", async (from, to, reason) => {
  const model = await openSheet(`<row><c><v>1</v></c><c r="C1"><f t="array" ref="C1:C2">A1:A2</f></c></row>`);
  expect(resultOf(model, paste(from, to))).toMatchObject({ ok: false, error: reason });
});

test("copied shared formulas become separate ones, arrays stay arrays, and copies have no outdated results", async () => {
  // A1:A2 share one formula, B1:B2 is an array formula, and C1 is one that is marked with `cm` as
  // a dynamic array. The second row holds only results, apart from the shared formula.
  const rows = `
    <row><c><f t="shared" si="0" ref="A1:A2">F1</f><v>1</v></c><c><f t="array" ref="B1:B2">F1:F2</f><v>1</v></c>
      <c cm="1"><f t="array" ref="C1:C2">F1:F2</f><v>1</v></c></row>
    <row><c><f t="shared" si="0"/><v>2</v></c><c><v>2</v></c><c><v>2</v></c></row>`;
  // The mark `cm="1"` of C1 refers to workbook metadata, which the fixture doesn't contain, so it
  // is added before anything is copied.
  const before = edit(await openSheet(rows), ensureDynamicArrayMetadata);
  // The second paste takes row 2 without the beginnings of the arrays, so B6 and C6 get plain
  // values, while A6 gets its own formula: F2 moved down by four rows is F6.
  const copied = edit(before, paste("A1:C2", "A4"), paste("A2:C2", "A6"));
  expect(contentsOf(copied, "A4:C6")).toEqual(["=F4 =F4:F5 =F4:F5", "=F5 2 .", "=F6 2 2"]);
  // A stored `v` in these cells would be an outdated result, because the references have changed.
  // The ordinary array keeps its size as B4:B5. The dynamic one shrinks to C4, and C5 stays empty,
  // since its values are spilled again by calculation.
  expect([0, 1, 2].map((col) => copied.worksheet[0]!.sheetData.cell(3, col))).toEqual([
    { r: "A4", f: { v_: "F4" } },
    { r: "B4", f: { v_: "F4:F5", t: "array", ref: "B4:B5" } },
    { r: "C4", f: { v_: "F4:F5", t: "array", ref: "C4" }, cm: 1 },
  ]);
  // A cut keeps the references to F1:F2, so the stored results are still right and are expected to
  // move along. Cutting B2 alone is refused, because it would tear a cell out of B1:B2.
  const moved = edit(before, paste("A1:C2", "B2", cut));
  expect(contentsOf(moved, "A1:D3")).toEqual([". . . .", ". =F1 =F1:F2 =F1:F2", ". =F2 2 2"]);
  expect(moved.worksheet[0]!.sheetData.cell(1, 2)).toMatchObject({ f: { ref: "C2:C3" }, v: { v_: "1" } });
  expect(resultOf(before, paste("B2", "E5", cut))).toMatchObject({ error: "part-of-array" });
});

test("cells without an entry are copied with the styles of their row or column, and whole rows and columns with their sizes", async () => {
  const before = await openSheet(`<row r="2" s="2" customFormat="1" ht="30" customHeight="1"/>`, {
    styles,
    before: `<cols><col min="1" max="1" style="1" width="20" customWidth="1"/></cols>`,
  });
  // D2 shows why a missing style has to be copied as well: B1 has none, so D2 must not keep style
  // 2 of its row. C2 gets style 1, which A1 has from its column.
  expect(stylesOf(edit(before, paste("A1:B2", "C2")), "A1:D3")).toEqual(["1 . . .", "2 2 1 .", "1 . 2 2"]);
  expect(stylesOf(edit(before, paste("B1:B2", "C2")), "C1:C4")).toEqual([".", ".", "2", "."]);
  // Index 3 is column D, the second of the two copies. The used area must stay undefined, because
  // copying a formatted empty column shouldn't create cells.
  const columns = edit(before, paste("A:A", "C:D")).worksheet[0]!;
  expect([columnRecordAt(columns, 3), columns.sheetData.usedArea]).toMatchObject([{ width: 20, style: 1 }, undefined]);
  // After the cut, row 2 has lost its own format and height, so A2 falls back to style 1 of its
  // column.
  const rows = edit(before, paste("2:2", "A3", cut));
  expect(stylesOf(rows, "A2:B3")).toEqual(["1 .", "2 2"]);
  expect([1, 2].map((row) => rows.worksheet[0]!.sheetData.rowProperties(row)?.ht)).toEqual([undefined, 30]);
});

describe("merged ranges", () => {
  // D1:H5 has room for two copies of A1:B2 in each direction, up to G4, which gives four merged
  // ranges. C2:D2 disappears because D2 is overwritten. B1:C2 contains only a part of both merged
  // ranges, so neither is copied.
  test.each<[string, string, RangeCopyOptions | undefined, string[]]>([
    ["A1:B2", "D1:H5", undefined, ["A1:B1", "D1:E1", "F1:G1", "D3:E3", "F3:G3"]],
    ["A1:B2", "D1:H5", cut, ["D1:E1"]],
    ["B1:C2", "A5", undefined, ["A1:B1", "C2:D2"]],
  ])("are adjusted when %s is pasted to %s with %j", async (from, to, options, merges) => {
    const before = await openSheet("", { after: merged("A1:B1", "C2:D2") });
    expect(mergesOf(edit(before, paste(from, to, options)))).toEqual(merges);
  });

  test("whose first cell is filtered out are copied with the value of that cell", async () => {
    // The merged range begins in row 4, which is filtered out, and only rows 5 and 6 are copied.
    // The value 4 must still arrive, because it is the one that the merged range displays.
    const before = await openSheet(rowsOf("1", "2", "-3", "-4"), { sheets, after: FILTER_XML + merged("A4:B6") });
    const model = edit(before, paste("A5:B6", "Other!A1"));
    expect([mergesOf(model, 1), model.worksheet[1]!.sheetData.numberAt(0, 0)]).toEqual([["A1:B2"], 4]);
  });

  test("stay when a single cell is pasted into them, and get its outline", async () => {
    const thin = { style: "thin" };
    const model = edit(
      await openSheet(rowsOf("7"), { after: merged("C1:D2") }),
      (context) => applyBorders(context, [at("A1")], { top: thin, right: thin }),
      paste("A1", "C1:D2"),
    );
    expect([mergesOf(model), contentsOf(model, "C1:D2")]).toEqual([["C1:D2"], ["7 .", ". ."]]);
    // The outline is distributed over the merged range: the top border goes to C1 and D1, the
    // right border to D1 and D2.
    expect(describeBorders(model, "C1:D2")).toEqual(["t tr", ". r"]);
  });
});

describe("rules and links of pasted cells", () => {
  const bar = "{11111111-1111-4111-8111-111111111111}";
  // The data bar is stored in two places that are connected by the id in `bar`: the ordinary rule
  // and its extension at the end of the sheet. Copies need a new id in both places.
  const after = `
    <conditionalFormatting sqref="B2:B3"><cfRule type="expression" priority="1"><formula>A2>$A$1</formula></cfRule>
      <cfRule type="dataBar" priority="2"><dataBar><cfvo type="min"/><cfvo type="max"/><color rgb="FF0000FF"/></dataBar>
        <extLst><ext uri="{B025F937-C7B1-47D3-B67F-A62EFF666E3E}"><x14:id>${bar}</x14:id></ext></extLst></cfRule>
    </conditionalFormatting>
    <dataValidations><dataValidation type="custom" sqref="D1:D4"><formula1>C1</formula1></dataValidation></dataValidations>
    <hyperlinks><hyperlink ref="B2" location="Other!A1"/><hyperlink ref="D2" location="Old"/></hyperlinks>
    <extLst><ext uri="{78C0D931-6437-407d-A8EE-F0AAD7539E65}"><x14:conditionalFormattings><x14:conditionalFormatting>
      <x14:cfRule type="dataBar" id="${bar}"><x14:dataBar/></x14:cfRule><xm:sqref>B2:B3</xm:sqref>
    </x14:conditionalFormatting></x14:conditionalFormattings></ext></extLst>`;
  // Only the first rule of each conditional format is described, so the data bar with the next
  // priority doesn't appear in the expectations.
  const describeSheet = (model: SpreadsheetModel, sheet = 0) => {
    const { conditionalFormatting, dataValidations, hyperlinks } = model.worksheet[sheet]!;
    return [
      ...conditionalFormatting.map(
        ({ sqref, ruleList: [rule] }) => `${sqref} ${rule!.formulaList[0]!.v_} ${rule!.priority}`,
      ),
      ...dataValidations.dataValidation.map(({ sqref, formula1 }) => `${sqref} ${formula1!.v_}`),
      ...hyperlinks.hyperlink.map(({ ref, location }) => `${ref} ${location}`),
    ];
  };

  // Relative references in a rule are written for the top left corner of its whole area. For
  // D1:D2,B2:B3 this is B1, so A2 becomes A1, with the same meaning for each cell. After a cut,
  // the rule still reads A2. The validation of D1:D4 shrinks to D3:D4, and its formula changes
  // from C1 to C3 accordingly, but on the protected sheet it stays as it was.
  test.each<[RangeCopyOptions | undefined, string, string[]]>([
    [undefined, "", ["D1:D2,B2:B3 A1>$A$1 1", "D3:D4 C3", "B2 Other!A1", "D1 Other!A1"]],
    [cut, "", ["D1:D2 A2>$A$1 1", "D3:D4 C3", "D1 Other!A1"]],
    [undefined, '<sheetProtection sheet="1"/>', ["D1:D2,B2:B3 A1>$A$1 1", "D1:D4 C1", "B2 Other!A1", "D1 Other!A1"]],
  ])("replace those of the target (options: %j) %s", async (options, protection, found) => {
    const start = await openSheet("", { sheets, after: protection + after });
    const model = edit(start, paste("B2:B3", "D1", options));
    expect(describeSheet(model)).toEqual(found);
  });

  test("become separate rules on another sheet, also in the saved file", async () => {
    const before = await openSheet("", { sheets, after });
    const model = await saveAndReopen(edit(before, paste("B3", "Other!C5:C9"), paste("B2", "Other!F2:F3")));
    // The first paste adds two rules with the priorities 1 and 2, so the first rule of the second
    // paste has priority 3. Its formula read A2 from B2 and therefore reads E2 from F2.
    expect(describeSheet(model, 1)).toEqual(["C5:C9 B5>$A$1 1", "F2:F3 E2>$A$1 3", "F2:F3 Other!A1"]);
    const { conditionalFormatting, extLst } = model.worksheet[1]!;
    const ids = extLst.ext[0]!.conditionalFormattings!.conditionalFormatting.map(({ cfRule }) => cfRule[0]!.id!);
    // Three different ids mean that the two copies share an id neither with each other nor with
    // the original. The next check ensures that each rule contains the id of its own extension,
    // since a mismatch would separate the two halves.
    expect(new Set([bar, ...ids]).size).toBe(3);
    expect(conditionalFormatting.map((rules, index) => JSON.stringify(rules).includes(ids[index]!))).toEqual([
      true,
      true,
    ]);
  });
});

test("a formula is pasted as its value if hidden rows between it and the cells that it reads are left out", async () => {
  // Rows 3 and 4 are hidden, and C5, C6 and the sums in row 7 differ in whether they reach into
  // them. The end of the filter changes from C6 to C7 because this sheet has seven rows.
  const model = await openSheet(
    rowsOf(
      "0 5 8",
      "1 =A2*2 =B1+A2",
      "-2 =A3*2 =B2",
      "-3 =A4*2 =B3",
      "1 =A5*2 =B4+$A$2",
      "1 =A6*2 =B5",
      "=SUM(A2:A6) =SUM(A$2:A$6) =SUM(A5:A6)",
    ),
    { after: FILTER_XML.replace("C6", "C7"), sheets },
  );
  const pasted = edit(model, paste("A1:C7", "E1"));
  // C5 reads B4, which isn't copied, so G5 gets the stored value 0. C6 reads B5, which is copied,
  // and becomes F5. The sums over rows 2 to 6 include hidden rows and become values, while the sum
  // over rows 5 and 6 stays a formula.
  expect(contentsOf(pasted, "E1:G7")).toEqual([
    "0 5 8",
    "1 =E2*2 =F1+E2",
    ". . .",
    ". . .",
    "1 =E5*2 0",
    "1 =E6*2 =F5",
    "0 0 =SUM(E5:E6)",
  ]);
  const { sheetData } = edit(model, paste("A1:C7", "Other!A1")).worksheet[1]!;
  // The other sheet has no hidden rows, so the five copied rows close up: row 7 arrives in row 5,
  // which has index 4, and A5:A6 becomes A3:A4.
  expect([0, 1, 2].map((col) => sheetData.formulaAt(4, col)?.v_)).toEqual([undefined, undefined, "SUM(A3:A4)"]);
});

test("notes are copied with each repetition, but not from hidden rows, and are moved with cut cells", async () => {
  const before = edit(await openSheet(rowsOf("1", "2", "-3", "-4", "5"), { after: FILTER_XML }), (context) => {
    for (const cell of ["A2", "A3", "B8"]) setNote(context, cellAt(cell), cell);
  });
  const notesOf = ({ worksheet }: SpreadsheetModel) =>
    worksheet[0]!.comments.commentList.comment.map(({ ref, text }) => `${textOfRichText(text)}>${ref}`).sort();
  // Only A2 and A5 are read. The note of A2 appears in both columns, the one of A3 isn't copied,
  // and B8 keeps its note, because A5 has none to replace it with.
  expect(notesOf(edit(before, paste("A2:A5", "B7:C8")))).toEqual(["A2>A2", "A2>B7", "A2>C7", "A3>A3", "B8>B8"]);
  expect(notesOf(edit(before, paste("A2:A5", "B6", cut)))).toEqual(["A2>B6", "A3>A3", "B8>B8"]);
  // Each of the 1010 target cells would need its own note, and such a number is refused as a
  // whole.
  expect(resultOf(before, paste("A2", "D1:D1010"))).toEqual({ ok: false, error: "too-many-comments" });
});

test("pasting into the header row of a table renames its column", async () => {
  // The pasted text "Name" already belongs to the first column. Since column names must be unique
  // within a table, it becomes "Name2", and the formula in A5 has to follow the new name.
  const model = edit(await openTable(), paste("A1", "B1"));
  expect([contentsOf(model, "A1:C1"), contentsOf(model, "A5")]).toEqual([
    ["Name Name2 Q2"],
    ["=SUM(Sales[Name2])-SUM(Sales[Q2])"],
  ]);
});

// The table covers A1:C3 and is copied only if all of it is in the source. Six target rows hold
// two copies of its three rows. No table is created at C3, where the copy would overlap the
// original. The formula copied from A5 to E5 refers to the new table.
test.each([
  ["A1:C5", "E1", "A1:C3 E1:G3", "=SUM(Sales1[Q1])-SUM(Sales1[Q2])"],
  ["A1:C3", "A7:A12", "A1:C3 A7:C9 A10:C12", "."],
  ["A1:B3", "E1", "A1:C3", "."],
  ["A1:C3", "C6", "A1:C3 C6:E8", "."],
  ["A1:C3", "C3", "A1:C3", "."],
])("copying %s to %s results in tables at %s", async (from, to, refs, formula) => {
  const model = edit(await openTable(), paste(from, to));
  const tables = model.worksheet[0]!.tableParts.tablePart.map(({ table }) => table!);
  expect(tables.map(({ ref }) => ref).join(" ")).toBe(refs);
  // Ids and names are collected in one set, so two different entries per table prove that neither
  // is repeated.
  expect(new Set(tables.flatMap(({ id, displayName }) => [id, displayName])).size).toBe(tables.length * 2);
  expect(contentsOf(model, "E5")).toEqual([formula]);
});

// Outside the table, "this row" has no meaning, so the reference is turned into a cell: B2 of the
// pasted row if that cell was copied too, or the original Data!B2 if only C2 was. In E2, next to
// the table, and in C4, directly below it, the reference keeps its form.
test.each<[string, string, RangeCopyOptions | undefined, string]>([
  ["A2:C2", "Other!A2", undefined, "Other!C2=B2*2"],
  ["A2:C2", "Other!A2", cut, "Other!C2=B2*2"],
  ["A2:C2", "E7", undefined, "G7=F7*2"],
  ["C2", "Other!A2", undefined, "Other!A2=Data!B2*2"],
  ["C2", "E2", undefined, "E2=Sales[[#This Row],[Q1]]*2"],
  ["A2:C2", "A4", undefined, "C4=Sales[[#This Row],[Q1]]*2"],
])(
  "a formula that reads its row of a table still does so after %s is pasted to %s with %j",
  async (from, to, options, formula) => {
    const { worksheet } = edit(
      await openTable(),
      (context) => addSheet(context),
      (context) =>
        setCellValues(context, [
          { path: cellAt("B2"), value: 5 },
          { path: cellAt("C2"), value: { formula: "=Sales[[#This Row],[Q1]]*2" } },
        ]),
      paste(from, to, options),
    );
    // The expectation is split into a cell and a formula at the "=", after the sheet name has been
    // removed. The formulas themselves must therefore not contain another "=".
    const [cell, text] = formula.replace("Other!", "").split("=");
    const [row, col] = fromA1Text(cell!)!;
    expect(formulaTextAt(worksheet[formula.startsWith("Other!") ? 1 : 0]!.sheetData, row, col)).toBe(text);
  },
);

test("a copied table keeps its headers when its cells are pasted over part of the original", async () => {
  const moved = edit(await openTable(), paste("A1:C5", "A6", cut));
  // The five copied rows go to A2:C6, so the last one overwrites the header row of the table in
  // row 6. The headers of the copy must come from the state before that.
  const model = edit(moved, paste("A6:C10", "A2"));
  const names = model.worksheet[0]!.tableParts.tablePart.map(({ table }) =>
    table!.tableColumns!.tableColumn.map(({ name }) => name).join(" "),
  );
  expect([names[1], ...contentsOf(model, "A2:C2")]).toEqual(["Name Q1 Q2", "Name Q1 Q2"]);
});

// If the end of A1:A3 followed the cut cell to row 6, the total in row 4 would be part of its own
// range, a circular reference. Moving the whole row closes the gap instead, so the total goes up
// to row 3 and its range ends at row 2.
test.each<[string, (context: InstructionContext) => unknown, string[]]>([
  ["cut", paste("A3:B3", "A6", cut), ["1 1", "2 2", ". .", "=SUM(A1:A3) =SUM(B1:B3)", ". .", "3 3"]],
  [
    "moved as a row",
    (context) => moveLines(context, at("3:3"), 5),
    ["1 1", "2 2", "=SUM(A1:A2) =SUM(B1:B2)", ". .", "3 3"],
  ],
])("a total doesn't include itself after its last summand is %s to a position below it", async (_, move, contents) => {
  const before = await openSheet(rowsOf("1 1", "2 2", "3 3", "=SUM(A1:A3) =SUM(B1:B3)"));
  expect(contentsOf(edit(before, move), `A1:B${contents.length}`)).toEqual(contents);
});

// Whether a range follows its first or last cell depends on what lies between. Moving A2 into the
// empty A3 extends A1:A2 to A1:A3, but moving it to A6 doesn't, because the range would then take
// in 4 and 5 of the next group.
test.each([
  ["the last row of a group is moved to another group", "A2", "A6", "A1:A2", "A1:A2"],
  ["the last row is moved down into an empty one", "A2", "A3", "A1:A2", "A1:A3"],
  ["the first row is moved out of the range", "A1", "A9", "A1:A2", "A1:A2"],
  ["the first row is moved to the end of the range", "A4", "A6", "A4:A5", "A4:A6"],
  ["a row is moved into the empty one at the end of the range", "A7", "A6", "A4:A6", "A4:A6"],
  ["a row is moved into the empty one at the beginning of the range", "A1", "A3", "A3:A6", "A3:A6"],
  ["the last value of the range is replaced", "A7", "A5", "A4:A5", "A4:A5"],
  ["a row is moved into an empty range", "A4:A5", "A8", "A8:A9", "A8:A9"],
])("all sums of a range still agree after %s", async (_, from, to, before, after) => {
  const sum = (range: string, sheet = "") => `SUM(${sheet}${range})`;
  const other = `<sheetData><row><c><f>${sum(before, "Data!")}</f></c></row></sheetData>`;
  const rows = rowsOf(`1 =${sum(before)}`, "2", ".", "4", "5", ".", "7");
  const { worksheet } = edit(await openSheet(rows, { sheets: { Other: other } }), paste(from, to, cut));
  // The same sum is in B1 of the first sheet and in A1 of the second, hence the column `1 -
  // sheet`. Both must change alike, or equal formulas would give different totals depending on
  // their sheet.
  expect([0, 1].map((sheet) => formulaTextAt(worksheet[sheet]!.sheetData, 0, 1 - sheet))).toEqual([
    sum(after),
    sum(after, "Data!"),
  ]);
});

test("formulas, links, notes and validations follow cells that are cut from a range with hidden rows", async () => {
  // Cutting A2:B5 takes rows 2 and 5 to rows 1 and 2 of the other sheet and leaves rows 3 and 4
  // behind. The formulas are chosen so that some read moved cells, some read remaining ones, and
  // Other!A5 reads both.
  const rows = rowsOf("1", "2 =A2*2", "-3 =A3*2", "-4 =A4*2", "5 =A5*A2", "6 =SUM(A1:A5)");
  const other = `<sheetData><row r="5"><c><f>Data!A5+Data!A3</f></c><c><f>SUM(B1:B2)</f></c></row></sheetData>`;
  const start = edit(
    await openSheet(rows, { after: FILTER_XML, sheets: { Other: other } }),
    (context) => setHyperlink(context, at("A2:A5"), { target: "https://example.com/" }),
    (context) => setNote(context, cellAt("A5"), "five"),
    (context) => createDataValidation(context, { type: "list", sheetIndex: 0, seqRef: ["A2:A5"], value: '"1,2"' }),
  );
  const model = edit(start, paste("A2:B5", "Other!A1", cut));
  const formulasOn = (sheet: number) => {
    const formulas: string[] = [];
    const { sheetData } = model.worksheet[sheet]!;
    sheetData.walkFormulas(
      (row, col) => void formulas.push(`${cellText(row, col)}=${formulaTextAt(sheetData, row, col)}`),
    );
    return formulas.sort();
  };
  // B6 keeps A1:A5, since only some of its rows have left. In Other!A5, the reference to Data!A5
  // follows to A2, while Data!A3 stays.
  expect(formulasOn(0)).toEqual(["B3=A3*2", "B4=A4*2", "B6=SUM(A1:A5)"]);
  expect(formulasOn(1)).toEqual(["A5=Other!A2+Data!A3", "B1=A1*2", "B2=A2*A1", "B5=SUM(B1:B2)"]);
  expect(contentsOf(model, "A1:A6")).toEqual(["1", ".", "3", "4", ".", "6"]);
  const [data, target] = model.worksheet;
  const placesIn = ({ hyperlinks, comments, dataValidations }: WorksheetNode) => [
    hyperlinks.hyperlink.map(({ ref }) => ref),
    comments.commentList.comment.map(({ ref }) => ref),
    dataValidations.dataValidation.flatMap(({ sqref }) => sqref),
  ];
  // The link is split and remains on A3:A4, and the note leaves with A5. The validation is
  // expected to keep its full range in the source, and the target receives one as well.
  expect([data!, target!].map(placesIn)).toEqual([
    [["A3:A4"], [], ["A2:A5"]],
    [["A1:A2"], ["A2"], ["A1:A2"]],
  ]);
});

describe("moved rows and columns", () => {
  // The number is a position between the lines before the move, counted from 0. Row 2 before index
  // 4 thus lands in row 4, as removing it shifts the others up. Rows 2:3 before index 3 are
  // already there, so nothing changes. When row 3 goes to the end, A1:A4 shrinks to A1:A3, but the
  // single reference A3 follows to A5.
  test.each<[string, number, string[]]>([
    ["2:3", 0, ["2 .", "3 .", "1 =SUM(A1:A4)+A2", "4 .", "5 ."]],
    ["2:2", 4, ["1 =SUM(A1:A4)+A2", "3 .", "4 .", "2 .", "5 ."]],
    ["3:3", 5, ["1 =SUM(A1:A3)+A5", "2 .", "4 .", "5 .", "3 ."]],
    ["A:A", 2, ["=SUM(B1:B4)+B3 1", ". 2", ". 3", ". 4", ". 5"]],
    ["2:3", 3, ["1 =SUM(A1:A4)+A3", "2 .", "3 .", "4 .", "5 ."]],
  ])("%s before index %i take their cells with them", async (lines, before, contents) => {
    const model = await openSheet(rowsOf("1 =SUM(A1:A4)+A3", "2", "3", "4", "5"));
    expect(
      contentsOf(
        edit(model, (context) => moveLines(context, at(lines), before)),
        "A1:B5",
      ),
    ).toEqual(contents);
  });

  test("stay hidden and merged, and can't split a table", async () => {
    const before = await openSheet(rowsOf("1", "2", "-3", "-4", "5", "6"), {
      after: FILTER_XML + merged("B2:C3", "D3:D4"),
    });
    // The rows end up in the order 1, 4, 5, 2, 3, 6. The hidden state travels with rows 3 and 4,
    // to rows 5 and 2. B2:C3 moves as a whole, whereas D3:D4 is torn apart and no longer merged.
    const model = edit(before, (context) => moveLines(context, at("2:3"), 5));
    const hidden = mapCells("A1:A6", ([, row]) => model.worksheet[0]!.sheetData.rowProperties(row)?.hidden);
    expect([contentsOf(model, "A1:A7").join(""), hidden.join(" "), mergesOf(model)]).toEqual([
      "145236.",
      ". true . . true .",
      ["B4:C5"],
    ]);
    expect(resultOf(await openTable(), (context) => moveLines(context, at("B:B"), 3))).toMatchObject({ ok: false });
  });
});
