// @vitest-environment happy-dom
import { runInSlices } from "@zorvy/editor-shared";
import { PrintedWorkbook } from "@zorvy/grid";
import { cellText, fromSqref } from "@zorvy/ranges";
import { service } from "@zorvy/signals";
import { afterEach, expect, it, vi } from "vitest";
import { selectionStore } from "../selection/SelectionStore.ts";
import { openInPage } from "../testing/openInPage.ts";
import { printSnapshotService } from "./PrintSnapshotService.ts";

// The tests share one printSnapshotService and change its settings, so this also has to run after
// a failed test.
afterEach(() => service.destroy());

it("is loading until the last requested sheets are measured", async () => {
  await openInPage({ sheets: { A: "", B: "" } });
  // Collects the resolver of each loadFonts call in call order, so that the test decides when each
  // preparation continues.
  const fontsCome: (() => void)[] = [];
  vi.spyOn(printSnapshotService, "loadFonts").mockImplementation(
    () => new Promise((resolve) => void fontsCome.push(resolve)),
  );
  const measure = vi.spyOn(PrintedWorkbook.prototype, "measure");
  // Both changes contain printArea, so each starts a preparation, and the second starts while the
  // first still waits for its fonts.
  printSnapshotService.change({ printArea: "this_sheet" });
  printSnapshotService.change({ printArea: "all_sheets" });
  fontsCome[0]!();
  await vi.waitFor(() => expect(measure).toHaveBeenCalled());
  // Tasks run alternately, so the earlier measurement has also finished when this one has.
  await runInSlices((measure.mock.contexts[0] as PrintedWorkbook).measure([0]));
  // The first preparation has number 1 but the counter is at 2, so its end must leave the loading
  // state on.
  expect(printSnapshotService.isLoading).toBe(true);
  fontsCome[1]!();
  await vi.waitFor(() => expect(printSnapshotService.isLoading).toBe(false));
});

// With contents in A1, C3, B4 and A9, "B:C" ends at row 4 because of B4; A9 lies outside these
// columns and doesn't count. "2:3" ends at column C because of C3. Bounded ranges are kept even if
// empty, like C2.
it.each([
  ["B2:C3", "B2:C3"],
  ["B:C", "B1:C4"],
  ["2:3", "A2:C3"],
  ["A1:A1 C2:C2", "A1:A1 C2:C2"],
  ["E:E", ""],
])("with %s selected, prints the cells %s", async (selected, printed) => {
  const cell = (place: string) => `<c r="${place}"><v>1</v></c>`;
  const rows = `<row r="1">${cell("A1")}</row><row r="3">${cell("C3")}</row><row r="4">${cell("B4")}</row><row r="9">${cell("A9")}</row>`;
  await openInPage({ sheets: { A: `<sheetData>${rows}</sheetData>` } });
  const ranges = fromSqref(selected);
  selectionStore.updateSelections({ ranges, active: 0, activeCell: [0, 0] });
  printSnapshotService.change({ printArea: "selection" });
  // A blank page has a box without width and shows no cells, so it is left out.
  const pages = printSnapshotService.pages.filter(({ box }) => box.width);
  expect(
    pages.map(({ path: [, ...range] }) => `${cellText(range[0], range[1])}:${cellText(range[2], range[3])}`).join(" "),
  ).toBe(printed);
});
