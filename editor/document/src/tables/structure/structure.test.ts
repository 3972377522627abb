/*
 * Checks changes to a table's structure end to end: a table is built from a one-line sketch, a
 * command runs on the selected cells, and the result is compared as a sketch, as saved XML or as
 * column widths. The commands are small functions that take their table from the current
 * selection, so each needs an open editor with a selection inside a table. Many results are
 * checked again after saving and reopening. The last group repeats this with tracked changes,
 * where accepting and rejecting must both lead to a known table.
 */
import { FeatureFlagKey } from "@zorvy/constants";
import { toastStore } from "@zorvy/design-system/core";
import { featureFlags } from "@zorvy/editor-shared";
import { service } from "@zorvy/signals";
import { afterEach, beforeEach, describe, expect, it } from "vitest";
import { selectedRect } from "../../positions/TableRect.ts";
import { findFaults } from "../../testing/findFaults.ts";
import { openEditor, TestEditor } from "../../testing/index.ts";
import { openTable, sketchedTable, sketchOf, tableIn } from "../../testing/sketchedTables.ts";
import { bookmark, p, run, table } from "../../testing/xml.ts";
import { revisionMode, setTracking } from "../../tracking/RevisionMode.ts";
import { resolveAllRevisions } from "../../tracking/resolveRevisions.ts";
import { typeText } from "../../typing/typeText.ts";
import { visibleBordersOf } from "../formatting/borders.ts";
import { selectRect } from "../selectRect.ts";
import { stepToCell } from "../stepToCell.ts";
import { insertTableColumns, removeSelectedTableColumns } from "./columns.ts";
import { shrinkProportionally } from "./grid.ts";
import { insertTable } from "./insertTable.ts";
import { mergeCells, unmergeCells } from "./mergeCells.ts";
import { moveLines } from "./moveLines.ts";
import { resizeColumns } from "./resize.ts";
import { insertTableRowsAction, removeSelectedTableRows } from "./rows.ts";

/**
 * Without a count, `undefined` reaches `insertTableRowsAction`, which then inserts as many rows as
 * are selected. This is a factory, unlike `above`, so the cases pass `below()` but plain `above`.
 */
const below = (count?: number) => () => insertTableRowsAction("next", undefined, count);
const above = () => insertTableRowsAction("prev");
const right = () => insertTableColumns("next", selectedRect()!);
const left = () => insertTableColumns("prev", selectedRect()!);
/**
 * The index is a line between rows, counted before the move. In a table of three rows, `toRow(3)`
 * moves the selected rows to the end.
 */
const toRow = (index: number) => () => moveLines(selectedRect()!, { isRowAxis: true, index });
const toColumn = (index: number) => () => moveLines(selectedRect()!, { isRowAxis: false, index });
/**
 * The typed x shows which cell was reached. The cell's old text must survive, as in `xb`, so
 * stepping may not leave that text selected for replacement.
 */
const typeInto = (side: "next" | "prev") => () => {
  stepToCell(side);
  typeText("x");
};
/**
 * Replaces the selection, but takes the table from the old one, so something in the table must be
 * selected already. The ranges include both ends: row 0, columns 0 and 1.
 */
const mergeFirstTwo = () => {
  selectRect({ table: selectedRect()!.table, rows: [0, 0], columns: [0, 1] });
  mergeCells();
};
const [removeRows, removeColumns] = [removeSelectedTableRows, removeSelectedTableColumns];
/**
 * One selected column is enough, because rows are deleted as a whole. In "a b / c ^ / d ^" only c
 * is selected, and the merged cell b, which begins above and ends below, gets one row shorter.
 */
const removeSecondRow = () => {
  selectRect({ table: selectedRect()!.table, rows: [1, 1], columns: [0, 0] });
  removeRows();
};

/**
 * Gives a border to one side only, so that a test can tell which part of a merged cell it came
 * from.
 */
const borders = (side: string) => `<w:tcBorders><w:${side} w:val="single" w:sz="4"/></w:tcBorders>`;
/** Returns the first letters of the sides with a border, for each cell in the first column. */
const bordersIn = (editor: TestEditor) => {
  const { meta } = tableIn(editor);
  // Covered positions are left out, so a merged cell counts once, however many rows it spans.
  const areas = meta.matrix.map((_, row) => meta.metaAt(row, 0)!).filter(({ isVisible }) => isVisible);
  // A cell without borders yields an empty string but still gets its separator: "lr " means a cell
  // with left and right borders, followed by one with none.
  return areas
    .map((area) => visibleBordersOf(area).map(([side]) => side[0]))
    .map((sides) => sides.join(""))
    .join(" ");
};

describe("the structure of a table", () => {
  // Each case has a name, a sketch, the first and last selected cell, a command and the expected
  // sketch. In sketches, "/" separates rows, "." is an empty cell, "<" is covered from the left,
  // "^" is covered from above, "_" is a place without a cell, and "|" marks the caret. For
  // example, three rows below "a b / ^ c" follow the model's span of two: the first new row starts
  // a pair, the second is covered, and the third starts a pair that has no second row, so its cell
  // stays single.
  it.each<[string, string, string, () => unknown, string]>([
    ["gets as many new rows as are selected", "a b / c d / e f", "ac", above, "| . / . . / a b / c d / e f"],
    ["gets rows that are merged like their model", "a b / ^ c", "c", below(3), "a b / ^ c / | . / ^ . / . ."],
    ["gets one row for a merged cell", "a < / ^ < / b c", "a", below(), "a < / ^ < / | < / b c"],
    ["gets a row inside a merged cell, which grows", "a b / ^ c", "b", below(), "a b / ^ | / ^ c"],
    [
      "gets rows inside a merged cell of several columns",
      "a < b / ^ < c / ^ < d",
      "d",
      above,
      "a < b / ^ < c / ^ < | / ^ < d",
    ],
    ["gets a row that begins late", "a b / _ c", "c", below(), "a b / _ c / _ |"],
    ["gets as many columns as are selected", "a b c", "ab", right, "a b | . c"],
    [
      "gets a column inside a merged cell, which grows",
      "a < < / ^ < < / b c d",
      "b",
      right,
      "a < < < / ^ < < < / b | c d",
    ],
    ["gets a column inside a merged cell in a row that begins late", "a b c / _ d <", "c", left, "a b | c / _ d < <"],
    ["gets a column that some rows skip", "a b c / _ d _", "a", left, "| a b c / _ _ d _"],
    ["gets a column after a short row", "a b / c _", "b", right, "a b | / c _ _"],
    ["keeps a merged cell without its middle row", "a b / ^ c / ^ d", "c", removeRows, "a b / ^ |d"],
    [
      "keeps a merged cell without its middle row in a row that begins late",
      "a b c / _ ^ d / _ ^ e",
      "d",
      removeRows,
      "a b c / _ ^ |e",
    ],
    ["keeps the text of a merged cell without its top row", "x y / a b / ^ c / ^ d", "bc", removeRows, "x y / a |d"],
    ["keeps two merged cells without the rows between them", "a b / ^ c / d e / ^ f", "ce", removeRows, "a b / d |f"],
    [
      "keeps the text of a merged cell without its left column",
      "a < < / ^ < < / b c d",
      "b",
      removeColumns,
      "a < / ^ < / |c d",
    ],
    ["can lose a column that a row skips", "a b c / _ d e", "a", removeColumns, "|b c / d e"],
    ["loses a row when its last cell is deleted", "a b / _ c / d e", "b", removeColumns, "|a / d"],
    ["merges cells with their text", "a . x / b c y", "ac", mergeCells, "|a¶b¶c < x / ^ < y"],
    ["keeps the text of cells merged into an empty one", ". a / b <", "ab", mergeCells, "|a¶b < / ^ <"],
    ["allows merging empty cells", ". . a", "a", mergeFirstTwo, "| < a"],
    ["doesn't allow merging cells around a gap", "a b / _ c", "ac", mergeCells, "a b / _ c"],
    ["allows unmerging cells", "a < b / ^ < c", "a", unmergeCells, "|a . b / . . c"],
    ["allows moving rows", "a b / ^ c / d e", "ac", toRow(3), "d e / a b / ^ c"],
    ["allows no row to be moved into a merged cell", "a b / ^ c / d e", "de", toRow(1), "a b / ^ c / d e"],
    ["allows moving columns", "a b c / _ d e", "ce", toColumn(1), "a c b / _ e d"],
    ["allows no column to be moved into a gap", "a b c / _ d e", "ce", toColumn(0), "a b c / _ d e"],
    ["is stepped through without covered cells", "a < / b c", "a", typeInto("next"), "a < / |xb c"],
    ["is stepped through backwards", "a b / ^ c", "c", typeInto("prev"), "a |xb / ^ c"],
    ["has nothing before its first cell", "a b", "a", () => stepToCell("prev"), "|a b"],
    [
      "gets a new row when Tab is pressed in the last cell",
      "a b / c ^",
      "c",
      () => stepToCell("next"),
      "a b / c ^ / | .",
    ],
  ])("%s", async (_, sketch, selection, command, expected) => {
    const editor = await openTable(sketch, selection);
    editor.run(command);
    expect(sketchOf(editor)).toBe(expected);
    // A sketch shows only cells, text and caret, so the document itself is checked for faults as
    // well.
    expect(findFaults(editor.document)).toEqual([]);
    const edited = sketchOf(editor, { withCaret: false });
    // The reopened table must have the same cells, which also covers how spans and gaps are
    // written and read. The caret is left out because it isn't part of the comparison with a newly
    // opened document.
    expect(sketchOf(new TestEditor(editor.save()), { withCaret: false })).toBe(edited);
  });

  // The selection from a to d covers both rows and both columns, so nothing of the table can
  // remain. The caret must land in the paragraph after it.
  it.each([removeRows, removeColumns])("is deleted with the last of its rows or columns", async (remove) => {
    const editor = await openTable("a b / c d", "ad");
    editor.run(remove);
    expect(editor.text).toBe("|end¶");
  });

  it("grows up to the margins, and its new grid is saved", async () => {
    const editor = await openTable("a b c d e", "e");
    editor.run(right);
    // There is still room here, so the sixth column gets the full 100 and the others keep theirs.
    expect(tableIn(editor).grid).toEqual(Array(6).fill(100));
    editor.run(removeColumns);
    expect(editor.savedBody.match(/<w:gridCol/g)).toHaveLength(5);
    editor.run(() => insertTableColumns("next", selectedRect()!, 5));
    // Ten columns of 100 wouldn't fit, so all shrink to about 62. The widths are rounded because
    // the available width needn't divide evenly.
    expect(tableIn(editor).grid!.map(Math.round)).toEqual(Array(10).fill(62));
  });

  // The total stays 624 in both cases. Next to b, the new column takes half of 540, which gives
  // 270 and 270. Next to a, it gets 60 like its neighbour, and the wide column pays for it: 540 -
  // 60 = 480. The column of 24 is never reduced.
  it.each<[string, string, number[]]>([
    ["a wide neighbour", "b", [60, 270, 270, 24]],
    ["a narrow neighbour", "a", [60, 60, 480, 24]],
  ])("keeps narrow columns when a new one takes its space from %s", async (_, at, grid) => {
    const editor = await openTable("a b c", at);
    editor.run(() => resizeColumns(tableIn(editor), [60, 540, 24]));
    editor.run(right);
    expect(tableIn(editor).grid!.map(Math.round)).toEqual(grid);
  });

  it("has its previous width after a new column was deleted", async () => {
    const editor = await openEditor(p());
    editor.select("|").run(() => insertTable(1, 3));
    const { grid } = tableIn(editor);
    editor.run(right);
    expect(tableIn(editor).grid).toHaveLength(4);
    editor.run(removeColumns);
    // Shrinking and growing back can leave fractions, so only rounded widths are compared.
    expect(tableIn(editor).grid!.map(Math.round)).toEqual(grid!.map(Math.round));
  });

  it("gets a new row with the formatting of its model, except repetition on each page and hiding cells without text", async () => {
    const formatting = (hideMark: string) => `<w:tcPr><w:shd w:val="clear" w:fill="FF0000"/>${hideMark}</w:tcPr>`;
    const format = '<w:jc w:val="center"/><w:rPr><w:b/></w:rPr>';
    const row = (trPr: string, text: string, hideMark = "") =>
      `<w:tr><w:trPr><w:cantSplit/>${trPr}</w:trPr><w:tc>${formatting(hideMark)}${p(text, format)}</w:tc></w:tr>`;
    const editor = await openEditor(`<w:tbl>${row("<w:tblHeader/>", "a", "<w:hideMark/>")}</w:tbl>${p()}`);
    editor.select("|a").run(below());
    // The whole row is matched as one string, so an extra or missing property fails too. The model
    // can't match by itself, because it has text, `tblHeader` and `hideMark`.
    expect(editor.savedBody).toContain(row("", ""));
  });

  // The last "t" belongs to d, which has no border of its own: it is the bottom border of the cell
  // above, seen from below. Inserted rows give "tb tb t" because the new cell takes its top border
  // from the first part of the merged cell and its bottom border from the last.
  it.each<[string, string, () => unknown, string]>([
    ["inserting a row below", "c", below(), "tb tb t"],
    ["inserting a row above", "b", above, "tb tb t"],
    ["inserting a column", "a", left, "tb t"],
    ["removing its first row", "b", removeRows, "tb t"],
    ["removing its last row", "c", removeRows, "tb t"],
  ])("keeps the top and bottom border of a merged cell after %s", async (_, at, change, expected) => {
    // `replace` with a string changes only the first match, which is the cell of a. The bottom
    // border goes into the covered part, since each border of a merged cell is stored in the part
    // at that edge.
    const split = sketchedTable("a b / ^ c / d e")
      .replace("<w:tcPr></w:tcPr>", `<w:tcPr>${borders("top")}</w:tcPr>`)
      .replace("<w:vMerge/>", `$&${borders("bottom")}`);
    const editor = (await openEditor(split + p())).select(`|${at}`);
    editor.run(change);
    expect(bordersIn(editor)).toBe(expected);
  });

  // After the merge, d lies below the first column of the merged cell and e below the second. So
  // the part with the left border is deleted in one case and the part with the right border in the
  // other, and the remaining part must take over the lost one.
  it.each(["d", "e"])(
    'keeps the left and right border of merged cells after deleting the column of "%s"',
    async (at) => {
      const split = sketchedTable("a b c / d e f")
        .replace("<w:tcPr></w:tcPr>", `<w:tcPr>${borders("left")}</w:tcPr>`)
        .replace(/<w:tcPr><\/w:tcPr>(?=<w:p><w:r><w:t>b)/, `<w:tcPr>${borders("right")}</w:tcPr>`);
      const editor = (await openEditor(split + p())).select("|a");
      mergeFirstTwo();
      editor.select(`|${at}`).run(removeColumns);
      expect(bordersIn(editor)).toBe("lr ");
      expect(bordersIn(new TestEditor(editor.save()))).toBe("lr ");
    },
  );

  it.each<[string, string, () => unknown, number]>([
    ["above the heading", "a", above, 3],
    ["within the heading", "b", above, 3],
    ["below the heading", "b", below(), 2],
    ["from below into the heading", "c", toRow(1), 3],
  ])("repeats all header rows after a row was inserted %s", async (_, at, insert, expected) => {
    const headed = sketchedTable("a / b / c").replace("<w:trPr></w:trPr>", "<w:trPr><w:tblHeader/></w:trPr>");
    const editor = await openEditor(headed.replace("<w:trPr></w:trPr>", "<w:trPr><w:tblHeader/></w:trPr>") + p());
    editor.select(`|${at}`).run(insert);
    expect(editor.savedBody.match(/<w:tblHeader/g)).toHaveLength(expected);
  });

  it("has no bookmark marker in a covered cell after the column next to it was deleted", async () => {
    const [start, end] = bookmark("|").split("|");
    const sketched = sketchedTable("a b c / d e ^ / f g h");
    // The bookmark starts in e, whose column is deleted, and ends in f. The cell after e is
    // covered by c, so the start marker has to skip it and go on to f.
    const editor = await openEditor(sketched.replace(run("e"), `${start}$&`).replace(run("f"), `$&${end}`) + p());
    editor.select("|b").run(removeColumns);
    expect(editor.savedBody).toContain(p(bookmark(run("f"))));
  });

  it("keeps the markers of a bookmark in order when their rows are swapped", async () => {
    const [start, end] = bookmark("|").split("|");
    const editor = await openEditor(table([p(start + run("a"))], [p(run("b") + end)]) + p());
    editor.select("|b").run(toRow(0));
    // Moving b up would put the end marker before the start marker. Both must end up around a
    // instead.
    expect(editor.savedBody).toContain(p(bookmark(run("a"))));
  });
});

// The new table contributes two paragraph marks, one for each cell. "a¶|¶¶b¶" is therefore a split
// paragraph with the table between its halves, and the additional mark in "a¶¶|¶¶b¶" is an empty
// paragraph that keeps two tables apart.
it.each([
  ["in a paragraph", p("ab"), "a|b", "a¶|¶¶b¶"],
  ["before a paragraph", p("ab"), "|ab", "|¶¶ab¶"],
  ["between paragraphs", p("a") + p("b"), "a|", "a¶|¶¶b¶"],
  ["after selected text", p("ab"), "[ab]", "ab¶|¶¶¶"],
  ["without joining the table above", table(["a"]) + p("b"), "|b", "a¶¶|¶¶b¶"],
  ["without joining a table that a bookmark follows", table(["a"]) + bookmark("") + p("b"), "|b", "a¶¶|¶¶b¶"],
])("a table can be inserted %s", async (_, body, selection, expected) => {
  const editor = await openEditor(body);
  const inserted = editor.select(selection).run(() => insertTable(1, 2))!;
  expect(editor.text).toBe(expected);
  const [cell] = inserted.meta.matrix[0]!;
  expect(cell!.positionNode.effectiveVisualBorders.right?.val).toBe("single");
  const nested = editor.run(() => insertTable(1, 1))!;
  // The caret is in the first cell after the first insertion, so the second table is nested there.
  // Its column has the cell's width less the padding on both sides.
  expect(nested.grid![0]).toBeCloseTo(inserted.grid![0]! - 2 * cell!.positionNode.tcMar.start);
});

it("text typed into a new table has the formatting of the text around it", async () => {
  const formatting = '<w:rFonts w:ascii="Tinos"/>';
  const editor = await openEditor(p(run("a", formatting)) + p());
  editor.select("a|").run(() => insertTable(1, 1));
  editor.run(() => typeText("b"));
  expect(editor.savedBody).toContain(run("b", formatting));
});

// A reduction by 40 would take 20 from each, but the first size can only give 10, so the second
// gives 30. With 500, both stop at their minimum and the rest of the amount is dropped.
it.each([
  [40, [90, 70]],
  [10, [95, 95]],
  [500, [90, 0]],
])("sizes are reduced by a total of %i, but none below its minimum", (amount, expected) => {
  expect(shrinkProportionally(amount, [100, 100], [90, 0])).toEqual(expected);
});

describe("while changes are tracked", () => {
  // Tracking is switched on only after the table is open and before the command runs, so the
  // command's changes are the only ones that can be tracked.
  async function track(sketch: string, command: () => unknown): Promise<TestEditor> {
    const editor = await openTable(sketch, "a");
    service.instantiate(revisionMode);
    setTracking(true);
    command();
    return editor;
  }

  // The toast store and the flags are shared between tests. A message left by an earlier test
  // would look like an untracked change in this one.
  beforeEach(() => {
    toastStore.close("untracked-change");
    featureFlags.overrideFlagsSet.add(FeatureFlagKey.REVISION_TABLES);
  });
  afterEach(() => featureFlags.overrideFlagsSet.clear());

  it.each<[string, string, () => unknown, string]>([
    ["a new row", "a < / b c", below(), "a < / . < / b c"],
    ["a new row inside a merged cell", "a b / c ^", below(), "a b / . ^ / c ^"],
    ["a new column", "a b / _ c", right, "a . b / _ _ c"],
    ["a removed row", "a / b", removeRows, "b"],
    ["a removed row within a merged cell", "a b / c ^ / d ^", removeSecondRow, "a b / d ^"],
    ["a removed column", "a b / _ c", removeColumns, "b / c"],
    ["a column removed through a new row", "a b", () => [insertTableRowsAction("next"), removeColumns()], "b / ."],
    ["a new row through a removed column", "a b", () => [removeColumns(), insertTableRowsAction("next")], "b / ."],
    ["a column that the user has inserted and removed", "a b / c d", () => [right(), removeColumns()], "a b / c d"],
  ])("allows accepting and rejecting %s, also after saving", async (_, sketch, command, accepted) => {
    // Saved once, then opened anew for each decision, because resolving the revisions changes the
    // document.
    const saved = (await track(sketch, command)).save();
    expect(toastStore.has("untracked-change")).toBe(false);
    const resolved = (["accept", "reject"] as const).map((decision) => {
      const editor = new TestEditor(saved);
      resolveAllRevisions(decision);
      return sketchOf(editor, { withCaret: false });
    });
    // Rejecting must restore the original sketch exactly. A column that was inserted and removed
    // again leaves the same table either way.
    expect(resolved).toEqual([accepted, sketch]);
  });

  // In the second case b begins in the deleted row and ends below it. Its text has to stay, so the
  // row is removed at once instead of being marked as deleted.
  it.each<[string, string, () => unknown, string, boolean]>([
    ["inserts no column through a merged cell", "a b / c <", right, "|a b / c <", false],
    ["removes part of a merged cell untracked, and notifies the user", "a b / c ^", removeRows, "|c b", true],
  ])("%s", async (_, sketch, command, expected, isTold) => {
    // The elements are evaluated in order, so the command has finished before the toast is looked
    // up.
    expect([sketchOf(await track(sketch, command)), toastStore.has("untracked-change")]).toEqual([expected, isTold]);
  });
});
