/*
 * Checks the pane, the selection and the scroll position that freezing leaves in the view of a
 * sheet. The table of cases starts from a scrolled view, and the last test from a sheet without
 * views.
 */
import { expect, test } from "vitest";
import { edit, openSheet } from "../testing/sheetFixtures.ts";
import { type FrozenCounts, freezePanes } from "./freezePanes.ts";

const VIEW = `<sheetViews><sheetView workbookViewId="0" topLeftCell="A9"><selection activeCell="B12" sqref="B12"/></sheetView></sheetViews>`;

test.each<[number, number, string | undefined, string | undefined]>([
  [2, 1, "B3", "bottomRight"],
  [2, 0, "A3", "bottomLeft"],
  [0, 3, "D1", "topRight"],
  [0, 0, undefined, undefined],
])(
  "freezing %d rows and %d columns makes the rest of the sheet begin at %s, and the pane %s is active",
  async (rows, columns, corner, active) => {
    const freeze = (numFrozenRows: number, numFrozenColumns: number) => (context: Parameters<typeof freezePanes>[0]) =>
      freezePanes(context, 0, { numFrozenRows, numFrozenColumns } satisfies FrozenCounts);
    const before = await openSheet("", { before: VIEW });
    // Freezing one row and column first means that the second call has to replace a pane, or
    // remove it for zero of both, and find the selection in "bottomRight".
    const { pane, selection, topLeftCell } = edit(before, freeze(1, 1), freeze(rows, columns)).worksheet[0]!.sheetViews
      .sheetView[0]!;
    expect([pane?.ySplit ?? 0, pane?.xSplit ?? 0, pane?.topLeftCell, pane?.activePane]).toEqual([
      rows,
      columns,
      corner,
      active,
    ]);
    // The selected cell stays B12 and only changes its pane. The scroll position A9 is gone, even
    // when nothing is frozen at the end.
    expect([selection.map((entry) => [entry.activeCell, entry.pane]), topLeftCell]).toEqual([
      [["B12", active]],
      undefined,
    ]);
  },
);

test("a sheet without a view gets one", async () => {
  const { worksheet } = edit(await openSheet(), (context) =>
    freezePanes(context, 0, { numFrozenRows: 1, numFrozenColumns: 0 }),
  );
  expect(worksheet[0]!.sheetViews.sheetView).toMatchObject([{ pane: { ySplit: 1, state: "frozen" } }]);
});
