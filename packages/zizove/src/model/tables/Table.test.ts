/*
 * Checks the grid of a table: the spans counted for merged cells, the parts of the table style and
 * the borders that each cell gets, and what is left when revisions are accepted or rejected.
 * `tableOf` turns short strings into a table in a new document, and `spansIn` turns the resulting
 * grid back into strings of the same form, so stored and counted spans can be compared directly.
 * Spans in the strings are what the cells store, while `spansIn` shows what the grid makes of
 * them. Tests that switch the display of revisions read `table.display`, whose grid can differ
 * from that of the table itself.
 */
import { autorun } from "@zorvy/signals";
import { afterEach, describe, expect, it } from "vitest";
import { setDisplayedTree } from "../../common/displayedTree.ts";
import { DocumentNode } from "../document/DocumentNode.ts";
import { TableStyleClass } from "../documentStyles/styleClasses.ts";
import { BorderStyle } from "../properties/BorderStyle.ts";
import { TableStyleMask } from "../properties/TableStyleMask.ts";
import { showRevisedTree } from "../revisedTree/showRevisedTree.ts";
import { RevisionDisplayMode } from "../revisions/RevisionDisplayMode.ts";
import type { RevisionNode } from "../revisions/RevisionNode.ts";
import { SectionNode } from "../sections/SectionNode.ts";
import { CellEdge } from "./CellEdge.ts";
import { calcGridWithAppliedRevisions } from "./calcGridWithAppliedRevisions.ts";
import { resolveBorderConflict } from "./resolveBorderConflict.ts";
import type { TableCellNode } from "./TableCellNode.ts";
import { TableNode } from "./TableNode.ts";
import type { TableNodeMeta } from "./TableNodeMeta.ts";
import type { TableRowNode } from "./TableRowNode.ts";
// The module that registers all node types must be loaded before snapshots are read.
import "../../index.ts";

/**
 * Creates a table in a document. Each row is a string with a word per cell: its column span and row span, followed by
 * "+" or "-" for an inserted or deleted cell. "-" before the first word marks the row as deleted.
 */
function tableOf(rows: string[], data: object = {}): TableNode {
  // "21-" becomes a cell with column span 2, row span 1 and a deletion. Each span is a single
  // digit, and 0 marks a cell that continues its neighbour to the left or above.
  const cell = (word: string) => ({
    _typeName: "TableCellNode",
    colSpan: Number(word[0]),
    rowSpan: Number(word[1]),
    ins: word[2] === "+" ? {} : undefined,
    del: word[2] === "-" ? {} : undefined,
  });
  // A leading "-" belongs to the row and is removed before the words are split. Otherwise
  // `replace` puts the first "-" back, so "11 11-" stays as it is and its last cell is deleted.
  const children = rows.map((row) => ({
    _typeName: "TableRowNode",
    del: row[0] === "-" ? {} : undefined,
    children: row
      .replace("-", row[0] === "-" ? "" : "-")
      .split(" ")
      .map(cell),
  }));
  return TableNode.from({ ...data, children }).appendTo(new SectionNode().appendTo(new DocumentNode()));
}

/**
 * Uses the spans of the grid entries. A merged area of two by two reads "22 01" and "20 01": the
 * size at the top left, 0 rows below it, and 0 columns with 1 row in the other column.
 */
const spansIn = ({ matrix }: TableNodeMeta) =>
  matrix.map((row) => row.map(({ colSpan, rowSpan }) => `${colSpan}${rowSpan}`).join(" "));

/**
 * `column` is the index in the row, which isn't the grid column if the row starts further right.
 */
const cellAt = (table: TableNode, row: number, column: number): TableCellNode =>
  table.meta.matrix[row]![column]!.positionNode;

// The displayed tree is set outside the tables, so it is reset to keep one test from affecting the
// next.
afterEach(() => setDisplayedTree(undefined));

// Sizes are counted from the cells that continue an area, so a stored "79" shrinks to "22". A 0
// with nothing to continue counts as a start: "00" in the first row becomes "12" with the cell
// below it. In the last case the "10" under a two-column cell is one column wide, so it starts an
// area of its own, which the third row continues.
it.each([
  ["merged cells with wrong sizes", ["79 01", "50 01"], ["22 01", "20 01"]],
  ["adjacent merged areas", ["12 11 21 01", "10 11 11 11"], ["12 11 21 01", "10 11 11 11"]],
  ["cells that continue a missing cell", ["00 11", "10 10 10"], ["12 12", "10 10 11"]],
  ["a cell below a wider one", ["21 01", "10 11", "10 10"], ["21 01", "12 12", "10 10"]],
])("the spans of %s are calculated", (_, stored, counted) => {
  expect(spansIn(tableOf(stored).meta)).toEqual(counted);
});

it("has a thin black default border for each cell", () => {
  const cell = cellAt(tableOf(["11"]), 0, 0);
  const { sz, value, base } = cell.defaultBorder;
  expect([sz, value, base, cell.defaultBorder]).toEqual([1, "#000000", cell, cell.defaultBorder]);
  // The default border is made for display and must not end up in the stored data of the cell.
  expect(cell.snap()).not.toHaveProperty("defaultBorder");
});

it("updates its grid after changes of its cells", () => {
  const table = tableOf(["21 01", "11 11"]);
  const shapes: string[] = [];
  // Records the grid once at the start and once after each of the four changes, even if the spans
  // come out the same.
  const stop = autorun(() => void shapes.push(spansIn(table.meta).join("/")));
  // This cell now asks to continue the one above, which is two columns wide while this one is one
  // wide, so the spans don't change yet.
  cellAt(table, 1, 0).rowSpan = 0;
  // Now the lower cells form an area two columns wide as well, and the two rows merge into "22
  // 01/20 01".
  cellAt(table, 1, 1).colSpan = 0;
  // The remaining row still stores "10 01", but has nothing above it and starts an area: "21 01".
  // Its clone, appended next, continues it.
  table.firstChild!.removeSelf();
  table.append(table.firstChild!.clone());
  stop();
  expect(shapes).toEqual(["21 01/11 11", "21 01/11 11", "22 01/20 01", "21 01", "22 01/20 01"]);
  const { colSpan, rowSpan, isInvisible, isMerged } = cellAt(table, 1, 1);
  expect([colSpan, rowSpan, isInvisible, isMerged]).toEqual([0, 1, true, true]);
});

it("merges and splits cells", () => {
  const table = tableOf(["11 11 11", "11 11 11"]);
  // Growing the cell covers its right and lower neighbours. Shrinking it to one row afterwards
  // must give the two lower cells their own spans of 1 back, while the upper pair stays merged.
  table.meta.updateCellSize(cellAt(table, 0, 1), { rowSpan: 2, colSpan: 2 });
  expect(spansIn(table.meta)).toEqual(["11 22 01", "11 20 01"]);
  table.meta.updateCellSize(cellAt(table, 0, 1), { rowSpan: 1, colSpan: 2 });
  expect(spansIn(table.meta)).toEqual(["11 21 01", "11 11 11"]);
});

// `partsIn` combines the flags of the cell with those of its row, since either can switch on parts
// of the style.
describe("the parts of a table style that apply", () => {
  const partsIn = (table: TableNode) =>
    table.meta.matrix.map((row) =>
      row.map(({ positionNode: cell }) =>
        TableStyleMask.getActiveTblStyleTypes(cell.effectiveCnfStyle | cell.tableRow!.effectiveCnfStyle).join(" "),
      ),
    );

  // The second row has two cells, so its second one is `seCell` and `lastCol` although the grid
  // has a third column. Bands are counted after the first row and column, which themselves fall in
  // band 2.
  it("depend on the position of the cell, where the last cell of every row is at the right edge", () => {
    expect(partsIn(tableOf(["11 11 11", "11 11"]))).toEqual([
      [
        "nwCell firstCol firstRow band2Horz band2Vert",
        "firstRow band2Horz band1Vert",
        "neCell lastCol firstRow band2Horz band2Vert",
      ],
      ["swCell firstCol lastRow band1Horz band2Vert", "seCell lastCol lastRow band1Horz band1Vert"],
    ]);
  });

  // Each digit is the band of one row. With a header row and bands of two rows, "2112211" is the
  // header, then rows 1 and 2 in band 1, rows 3 and 4 in band 2, and the last two in band 1 again.
  it.each([
    ["one row each, with a header row", { firstRow: true }, 1, "2121212"],
    ["one row each, without a header row", { firstRow: false }, 1, "1212121"],
    ["two rows each, with a header row", { firstRow: true }, 2, "2112211"],
    ["two rows each, without a header row", { firstRow: false }, 2, "1122112"],
  ])("include bands that start after the header: %s", (_, tblLook, tblStyleRowBandSize, stripes) => {
    // Seven rows of one cell are enough, as horizontal bands depend on the row alone.
    const table = tableOf(Array(7).fill("11"), { styles: { ownStyles: { tblPr: { tblLook, tblStyleRowBandSize } } } });
    expect(
      partsIn(table)
        .map(([parts]) => /band(.)Horz/.exec(parts!)![1])
        .join(""),
    ).toBe(stripes);
  });
});

describe("borders", () => {
  // The last number is the index of the winner: 0 for the cell's own line, 1 for the neighbour's.
  // The kind of line is compared before the width, so a dotted line of size 1 beats a single one
  // of size 24. "auto" counts as black, and pure red beats pure blue.
  it.each([
    ["a double line takes precedence over a thick one", { val: "double", sz: 4 }, { val: "thick", sz: 24 }, 0],
    ["a dotted line takes precedence over a single one", { val: "single", sz: 24 }, { val: "dotted", sz: 1 }, 1],
    ["a known kind of line takes precedence over an unknown one", { val: "apples" }, { val: "single" }, 1],
    ["any line takes precedence over none", { val: "nil" }, { val: "single" }, 1],
    ["the darker colour takes precedence", { color: "0000FF" }, { color: "FF0000" }, 1],
    ["black takes precedence", { color: "auto" }, { color: "000001" }, 0],
    ["the wider line takes precedence", { sz: 1 }, { sz: 2 }, 1],
    ["the cell's own line takes precedence over an equal one", { sz: 1 }, { sz: 1 }, 0],
  ])("of adjacent cells are resolved: %s", (_, own, neighbour, winner) => {
    // `indexOf` compares identity, so the function must return one of the two borders it was
    // given. A copy would give -1.
    const borders = [BorderStyle.new(own), BorderStyle.new(neighbour)] as const;
    expect(borders.indexOf(resolveBorderConflict(...borders))).toBe(winner);
  });

  it("come from the cell, the adjacent cell, the part of the table style, and the table", () => {
    // Each border has a width of its own, so the number read back tells where the border came
    // from: 1 to 6 from the table, 7 from the `lastRow` part, 8 and 9 from a cell.
    const border = (sz: number) => ({ sz });
    const sides = { left: border(1), top: border(2), right: border(3), bottom: border(4) };
    const tblPr = { styleId: "T", tblBorders: { ...sides, insideH: border(5), insideV: border(6) } };
    const table = tableOf(["11 11", "11 11"], { styles: { ownStyles: { tblPr } } });
    const condStylesCollection = { lastRow: { type: "lastRow", tcPr: { tcBorders: { bottom: border(7) } } } };
    table.root.styles!.addClass(TableStyleClass.from({ styleId: "T", ownStyles: { condStylesCollection } }));
    const widths = (row: number, column: number) => {
      const { left, top, right, bottom } = cellAt(table, row, column).effectiveVisualBorders;
      return [left, top, right, bottom].map((side) => side?.sz);
    };
    expect([widths(0, 0), widths(1, 1)]).toEqual([
      [1, 2, 6, 5],
      [6, 5, 3, 7],
    ]);
    cellAt(table, 0, 0).styles.ownStyles.update({ tcPr: { tcBorders: { right: border(9), left: border(8) } } });
    expect([widths(0, 0), widths(0, 1)]).toEqual([
      [8, 2, 9, 5],
      [9, 2, 3, 5],
    ]);
  });
});

describe("a table with revisions", () => {
  // Deleting the start of a merged area passes the area on to what remains: "13" without its first
  // row becomes "12" in the next one. In the deleted column, the "01" of the first row isn't
  // marked itself but goes too, which narrows its area from 2 columns to 1. The last case loses a
  // row and a column, so three by three becomes two by two.
  it.each([
    ["a deleted row", ["11 11", "-11 11", "11 11"], ["11 11", "11 11"]],
    ["a deleted column", ["21 01 11", "11 11- 11"], ["11 11", "11 11"]],
    ["the first row of a merged area", ["-13 11", "10 11", "10 11"], ["12 11", "10 11"]],
    ["all but one row of a merged area", ["-12 11", "10 11"], ["11 11"]],
    ["part of a merged area", ["33 01 01", "-30 01 01", "30 01 01-"], ["22 01", "20 01"]],
  ])("is displayed without %s if all revisions are accepted", (_, stored, displayed) => {
    const table = tableOf(stored);
    showRevisedTree(table.root);
    table.root.revisions!.mode = RevisionDisplayMode.Final;
    expect(spansIn(table.display.meta)).toEqual(displayed);
    // Edges have to follow the displayed grid. If the last stored row is hidden, the one above it
    // must be at the bottom.
    const lastRow = table.display.meta.matrix.at(-1)!;
    expect(lastRow.every(({ positionNode }) => positionNode.effectiveMeta!.edgeMask & CellEdge.Bottom)).toBe(true);
    // With all markup nothing is hidden, so the displayed grid must be the very same object as
    // that of the table.
    table.root.revisions!.mode = RevisionDisplayMode.AllMarkup;
    expect(table.display.meta).toBe(table.meta);
  });

  // The revision exists once the table is built, so the cases hold a function that picks it from
  // the table.
  const insertion = (table: TableNode) => new Set([cellAt(table, 0, 1).ins!]);
  // Without a set, all revisions count as resolved and just `grid` is left. Accepting the one
  // insertion adds its column to `orignialGrid` too: [4, 5] becomes [4, 2, 5] with the 2 from
  // `grid`, or 100 if `grid` has no width there. Rejecting it removes the 2 from `grid`, which
  // leaves [1, 3].
  it.each([
    ["all revisions rejected", [1, 2, 3], undefined, false, undefined, { grid: [1, 3] }],
    ["all revisions accepted", [1, 2, 3], undefined, true, undefined, { grid: [1, 2, 3] }],
    [
      "no revision accepted or rejected",
      [1, 2, 3],
      [4, 5],
      true,
      () => new Set<RevisionNode>(),
      { grid: [1, 2, 3], orignialGrid: [4, 5] },
    ],
    ["an accepted insertion", [1, 2, 3], [4, 5], true, insertion, { grid: [1, 2, 3], orignialGrid: [4, 2, 5] }],
    ["an accepted insertion without a width", [1], [4, 5], true, insertion, { grid: [1], orignialGrid: [4, 100, 5] }],
    ["a rejected insertion", [1, 2, 3], [1, 3], false, insertion, { grid: [1, 3] }],
  ])("has the right column widths with %s", (_, grid, orignialGrid, accept, resolved, expected) => {
    const table = tableOf(["11 11+ 11"], { grid, orignialGrid });
    expect(calcGridWithAppliedRevisions(table, accept, resolved?.(table))).toEqual(expected);
  });

  // The revision is on the table's own formatting, not on a cell. Rejecting it makes the original
  // widths the current ones, accepting it keeps `grid`, and no separate original widths remain in
  // either case.
  it.each([
    ["rejected", false, [4, 5]],
    ["accepted", true, [1, 2]],
  ])("has the right column widths after a change of the table is %s", (_, accept, grid) => {
    const styles = { ownStyles: { change: { diff: { tblPr: {} } } } };
    const table = tableOf(["11 11"], { grid: [1, 2], orignialGrid: [4, 5], styles });
    expect(calcGridWithAppliedRevisions(table, accept, new Set([table.styles.ownStyles.change!]))).toEqual({ grid });
  });

  it("loses the width of the right column if a row starts later than the others", () => {
    const table = tableOf(["11 11 11-", "11 11-"], { grid: [1, 2, 3] });
    // The second row now covers grid columns 1 and 2, so its deleted cell lies in column 2 like
    // that of the first row. By its index in the row it would be column 1, and the wrong width
    // would go.
    (table.lastChild as TableRowNode).styles.ownStyles.update({ trPr: { gridBefore: 1 } });
    expect(calcGridWithAppliedRevisions(table, true).grid).toEqual([1, 2]);
  });

  it("displays the column widths of the current mode", () => {
    const table = tableOf(["11 11+ 11"], { grid: [1, 2, 3] });
    const { revisions } = table.root;
    // Just the mode changes between the reads. "original" leaves out the inserted column, and
    // "final" afterwards gives all three widths again, so the stored grid wasn't touched.
    const widths = (["all_markup", "original", "final"] as const).map((mode) => {
      revisions!.mode = mode;
      return table.getGrid();
    });
    expect(widths).toEqual([
      [1, 2, 3],
      [1, 3],
      [1, 2, 3],
    ]);
  });
});

// Resolved grids must not outlive a change of `gridBefore`, which shifts a row without changing
// any cell.
it("cells get new positions if the first column of their row changes, with or without tracking", () => {
  const table = tableOf(["11 11 11", "11"]);
  const firstColumn = (meta: TableNodeMeta) => meta.matrix[1]![0]!.gridColumn;
  const { ownStyles } = (table.lastChild as TableRowNode).styles;
  expect(firstColumn(table.meta)).toBe(0);
  ownStyles.update({ trPr: { gridBefore: 1 } });
  expect(firstColumn(table.meta)).toBe(1);
  // The tracked value 2 is in the `diff`, while `trPr` still holds 1. The table's own grid uses
  // the new value.
  ownStyles.update({ change: { diff: { trPr: { gridBefore: 2 } } } });
  expect(firstColumn(table.meta)).toBe(2);
  table.root.revisions!.mode = "original";
  // The mode affects the displayed grid, which goes back to the 1 from before the change, and
  // leaves the table's own grid at 2.
  expect([firstColumn(table.meta), firstColumn(table.display.meta)]).toEqual([2, 1]);
});
