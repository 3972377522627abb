/*
 * Checks border dragging against real layouts: each test builds a document, lays it out, and
 * compares positions or limits, mostly before and after an edit. The edits run through the editor,
 * and the result is read from a fresh layout.
 */
import { fontRuler } from "@zorvy/graphics";
import { FileRuler } from "@zorvy/graphics/testing";
import { DocumentLayout, findPagePositions, type PlacedTable } from "@zorvy/mapper";
import { service } from "@zorvy/signals";
import { runToEnd } from "@zorvy/utils";
import { expect, it } from "vitest";
import { openEditor, TestEditor } from "../../testing/index.ts";
import { openTable, sketchedTable } from "../../testing/sketchedTables.ts";
import { p, table } from "../../testing/xml.ts";
import { resizeRows } from "../structure/resize.ts";
import { columnBorderLimits, moveColumnBorder, rowBorderLimits, rowSizesAfterBorderDrag } from "./borderDrag.ts";

service.override(fontRuler, FileRuler);

/** Returns the innermost table of the first page. */
function shown({ document }: TestEditor): PlacedTable {
  const layout = new DocumentLayout(document);
  runToEnd(layout.update());
  return findPagePositions(layout.pages[0]!).tables.at(-1)!;
}

/**
 * Adds the table's own position, because edges are relative to it and a table that moves would
 * otherwise seem unchanged.
 */
function bordersOf({ x, layout }: PlacedTable): number[] {
  return layout.edges.map((edge) => Math.round(x + edge));
}

// Each case gives the dragged border and the expected shift of every edge. In the centred table,
// moving border 3 by -40 also moves edge 0 by +40.
it.each<[string, string, string, number, number[]]>([
  ["between columns", "a b c", "", 1, [0, -40, 0, 0]],
  ["in a table of full width", "a b c", '<w:tblW w:w="5000" w:type="pct"/>', 3, [0, 0, 0, -40]],
  [
    "if a long word is wider than the column",
    "a неделимоеслово c",
    '<w:tblW w:w="4500" w:type="dxa"/>',
    2,
    [0, 0, -40, 0],
  ],
  ["at the left edge", "a b / _ c", '<w:tblInd w:w="150" w:type="dxa"/>', 0, [-40, 0, 0]],
  ["at the edge of a centred table", "a b c", '<w:jc w:val="center"/>', 3, [40, 0, 0, -40]],
  ["at the left edge of a right-aligned table", "a b", '<w:jc w:val="right"/>', 0, [-40, 0, 0]],
])("a border stays where it is dropped: %s", async (_, sketch, properties, border, moves) => {
  const editor = await openTable(sketch, "a", properties);
  const before = shown(editor);
  const expected = bordersOf(before).map((x, index) => x + moves[index]!);
  editor.run(() => moveColumnBorder(before, border, -40));
  expect(bordersOf(shown(editor))).toEqual(expected);
  // Saving and reopening proves that the new widths are also in the file.
  expect(bordersOf(shown(new TestEditor(editor.save())))).toEqual(expected);
});

it("dragging a border is limited by the minimum column width, the page and the cell", async () => {
  const limitsIn = (tablePage: PlacedTable) =>
    tablePage.layout.edges.map((_, border) => Object.values(columnBorderLimits(tablePage, border)!).map(Math.round));
  const outer = shown(await openTable("a b", "a"));
  const [left, , right] = bordersOf(outer);
  // Each pair is `back`, then `forth`. Inner limits are the column's width less the minimum, outer
  // ones the distance to the page's edge.
  expect(limitsIn(outer)).toEqual([
    [left, 77],
    [77, 77],
    [77, Math.round(outer.page.width) - right!],
  ]);
  const fixed = '<w:tblLayout w:type="fixed"/>';
  // `replace` changes only the first grid, that of the outer table, and `$&` puts the matched tag
  // back.
  const nested = shown(
    await openEditor(
      table([sketchedTable("a b", fixed) + p()]).replace("<w:tblGrid>", `<w:tblPr>${fixed}</w:tblPr>$&`) + p(),
    ),
  );
  expect([limitsIn(nested)[0]![0], limitsIn(nested)[2]![1]]).toEqual([0, 0]);
});

it("dragging a row's border resizes all selected rows, but none below the height of its text", async () => {
  const margins = '<w:tblCellMar><w:top w:w="90" w:type="dxa"/></w:tblCellMar>';
  const editor = await openTable("a / b / c", "a", margins);
  const before = shown(editor);
  const [first, second] = before.layout.rows;
  // All rows start with one line of text, so the first row's old height serves as the baseline for
  // each.
  const growth = () => shown(editor).layout.rows.map(({ height }) => Math.round(height - first!.height));
  expect(rowBorderLimits(before, first!)!.back).toBeCloseTo(0);
  editor.run(() => resizeRows(rowSizesAfterBorderDrag(first!, 30, [first!.node, second!.node])));
  expect(growth()).toEqual([30, 30, 0]);
  // The row can shrink by just the 30 it gained. `before` only supplies values for `forth`, so its
  // age doesn't matter here.
  expect(rowBorderLimits(before, shown(editor).layout.rows[0]!)!.back).toBeCloseTo(30);
});
