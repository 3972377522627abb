// @vitest-environment happy-dom
import { toastStore } from "@zorvy/design-system/core";
import { AppLoadingState, appStore } from "@zorvy/editor-shared";
import { fontRuler } from "@zorvy/graphics";
import { FileRuler } from "@zorvy/graphics/testing";
import { type EditInstruction, SheetOp } from "@zorvy/instructions";
import { MAX_ROWS } from "@zorvy/ranges";
import { freezePanes, setRowsColumnsVisibility } from "@zorvy/sheet-operations";
import { autorun, service } from "@zorvy/signals";
import { openWorkbook } from "@zorvy/workbook/testing";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { commandManager } from "../editing/CommandManager.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { gridDataStore } from "./GridDataStore.ts";
import { panesStore } from "./PanesStore.ts";
import { pointerStore } from "./PointerStore.ts";
import { scrollStore } from "./ScrollStore.ts";

/**
 * One column and two rows are frozen, and the other panes begin at E41, so rows 3 to 40 and
 * columns B to D are scrolled away. Of the two selections, the one of the active pane must win,
 * and its `activeCellId` picks the second range. The active cell F50 is part of a merged range.
 */
const FROZEN = `<sheetViews><sheetView workbookViewId="0" zoomScale="50">
  <pane xSplit="1" ySplit="2" topLeftCell="E41" activePane="bottomRight" state="frozen"/>
  <selection pane="topRight" activeCell="B1" sqref="B1"/>
  <selection pane="bottomRight" activeCell="F50" activeCellId="1" sqref="A1:B2 F50:G60"/></sheetView></sheetViews>
  <sheetFormatPr defaultRowHeight="15"/><sheetData/><mergeCells><mergeCell ref="F50:F51"/></mergeCells>`;
const PLAIN = `<sheetFormatPr defaultRowHeight="15"/><sheetData/>`;

async function open(sheet: string): Promise<void> {
  commandManager.load(await openWorkbook({ sheets: { A: sheet } }));
  appStore.appLoadingState = AppLoadingState.Complete;
  // The column headers take 19 pixels at full zoom, which leaves 600 for the cells, or 30 rows of
  // 20 pixels.
  scrollStore.size = { width: 800, height: 619 };
}

beforeEach(() => service.override(fontRuler, FileRuler));
// The spy on the prototype of the ruler has to be undone too, or later tests would measure with
// its fixed width.
afterEach(() => {
  vi.restoreAllMocks();
  service.destroy();
});

it("starts with the zoom, scroll position and selection of each sheet in the file", async () => {
  await open(FROZEN);
  // A height of 15 points is 20 pixels. The 38 rows with indexes 2 to 39 lie between the frozen
  // rows and row 41. The scroll position is counted without the zoom, so it isn't halved here.
  expect([scrollStore.zoom, scrollStore.currentScroll.y]).toEqual([0.5, 38 * 20]);
  expect(panesStore.panes.map(({ range }) => range.slice(0, 2))).toEqual([
    [0, 0],
    [0, 4],
    [40, 0],
    [40, 4],
  ]);
  expect([selectionStore.selections, selectionStore.activeCell]).toEqual([
    [
      [0, 0, 1, 1],
      [49, 5, 59, 6],
    ],
    [49, 5, 50, 5],
  ]);
});

it("keeps the visible cells in place when rows above them change their heights", async () => {
  await open(PLAIN);
  // Row 100 begins at 2000, so the view starts 5 pixels inside it.
  scrollStore.scrollTo({ y: 2005 });
  // The path covers the rows 3 to 12. Each of the ten grows from 20 to 40 pixels, so the position
  // must move by 200, to 2205, to keep row 100 and the 5 pixels.
  const higher: EditInstruction = { t: SheetOp.UpdateRows, path: [0, 3, -1, 12, -1], props: [["ht", 30]] };
  commandManager.applyInstructions([higher]);
  expect([panesStore.panes[0]!.range[0], scrollStore.currentScroll.y]).toEqual([100, 2205]);
});

it("stays at the start when the first rows are shown again or unfrozen", async () => {
  // In the file rows count from 1, so these are the indexes 2 and 3, right below the two frozen
  // rows.
  const hidden = PLAIN.replace("<sheetData/>", '<sheetData><row r="3" hidden="1"/><row r="4" hidden="1"/></sheetData>');
  await open(
    `<sheetViews><sheetView workbookViewId="0"><pane ySplit="2" topLeftCell="A3" state="frozen"/></sheetView></sheetViews>${hidden}`,
  );
  // Scrolling away and back makes sure that the start is a position the user has scrolled to, not
  // just the one from the file.
  scrollStore.scrollTo({ y: 400 });
  scrollStore.scrollTo({ y: 0 });
  const firstScrolled = () => panesStore.panes.at(-1)!.range[0];
  expect(firstScrolled()).toBe(4);
  // Here the view must not hold on to row 4, as it would further down the sheet. At the very
  // start, the rows that appear above are shown.
  commandManager.change({}, (context) => setRowsColumnsVisibility(context, 0, "rows", [2, 3], false));
  expect(firstScrolled()).toBe(2);
  commandManager.change({}, (context) => freezePanes(context, 0, { numFrozenRows: 0, numFrozenColumns: 0 }));
  expect(firstScrolled()).toBe(0);
});

it("scrolls to the last row, and extends the scroll bar on the way", async () => {
  await open(PLAIN);
  const before = scrollStore.rows.extent;
  // Reaching the current end makes the extent grow, so the sheet seems to get longer until it has
  // all its rows.
  scrollStore.scrollTo({ y: before });
  expect(scrollStore.rows.extent).toBeGreaterThan(before);
  // A target far past the end is limited to the last full screen.
  scrollStore.scrollTo({ y: 1e9 });
  expect(gridDataStore.maxRows).toBe(MAX_ROWS);
  expect(scrollStore.rows).toEqual({ position: MAX_ROWS * 20 - 600, seen: 600, extent: MAX_ROWS * 20 });
  // A toast of 100 pixels allows scrolling 100 pixels further, so that it doesn't hide the last
  // rows.
  toastStore.height = 100;
  scrollStore.scrollTo({ y: 1e9 });
  expect(scrollStore.rows.position).toBe(MAX_ROWS * 20 - 500);
  // Row 10 is above the visible rows, so it becomes the first one: 10 rows of 20 pixels are 200.
  scrollStore.updateScroll([10, 0]);
  expect(scrollStore.rows.position).toBe(200);
});

it("keeps space for scrolling if a file freezes more rows than fit into the window", async () => {
  const pane = '<pane xSplit="2" ySplit="90" topLeftCell="C91" activePane="bottomRight" state="frozen"/>';
  await open(`<sheetViews><sheetView workbookViewId="0">${pane}</sheetView></sheetViews>${PLAIN}`);
  const { range, height } = panesStore.panes.at(-1)!;
  // The 90 rows would take 1800 pixels of the 600. Only 26 are kept frozen, which take 520 and
  // leave 80 to scroll in. The scrolling pane still begins at row 90, as the file says.
  expect([scrollStore.frozenRows, range[0], height >= 80]).toEqual([[0, 25], 90, true]);
  scrollStore.scrollTo({ y: 0 });
  // The rows 26 to 89, which the file wanted frozen, can be reached by scrolling.
  expect(panesStore.panes.at(-1)!.range[0]).toBe(26);
  expect([scrollStore.canFreeze(20, 2), scrollStore.canFreeze(90, 2), scrollStore.canFreeze(1, 90)]).toEqual([
    true,
    false,
    false,
  ]);
});

it("keeps the cell visible that was just scrolled to when a bar opens, unless the user has scrolled since", async () => {
  await open(PLAIN);
  // Resizes the grid as an opening bar does, then tells whether any pane still shows row 60.
  const seenAfter = (height: number) => {
    scrollStore.resize({ width: 800, height });
    return panesStore.getPaneByPath([60, 0]) !== undefined;
  };
  scrollStore.updateScroll([60, 0]);
  expect([seenAfter(619), seenAfter(500)]).toEqual([true, true]);
  scrollStore.scrollTo({ y: 0 });
  // Row 60 begins at 1200 pixels, far below a window of 400. The scroll by the user has ended the
  // hold on that cell, so the resize doesn't bring it back.
  expect(seenAfter(400)).toBe(false);
});

it("keeps the cell under the pointer in place while zooming", async () => {
  await open(PLAIN);
  scrollStore.scrollTo({ x: 500, y: 1000 });
  // The pointer rests on the same point that is passed to `setZoom`, so its place on the sheet
  // must stay the same to within half a pixel.
  pointerStore.setPosition({ x: 400, y: 300 });
  const { dataX, dataY } = pointerStore;
  scrollStore.setZoom(2, { x: 400, y: 300 });
  expect(pointerStore.dataX).toBeCloseTo(dataX, 0);
  expect(pointerStore.dataY).toBeCloseTo(dataY, 0);
});

it("finds the cell or header under the pointer", async () => {
  await open(FROZEN);
  const at = (x: number, y: number) => {
    pointerStore.setPosition({ x, y });
    return pointerStore.hovered;
  };
  // An index of -1 means a header: both are -1 in the corner, only the column over the row
  // headers, and only the row over the column headers.
  expect([at(2, 2), at(2, 12), at(500, 2)?.row, at(799, 618)!.row > 60]).toEqual([
    { row: -1, column: -1 },
    { row: 0, column: -1 },
    -1,
    true,
  ]);
});

it("updates the column widths when the font of the workbook loads late, however the file spells its name", async () => {
  // The spy sits on the prototype, so it also covers the ruler that the service creates later.
  const measureWidth = vi.spyOn(FileRuler.prototype, "measureWidth").mockReturnValue(1);
  const styles = `<fonts><font><sz val="12"/><name val="calibri"/></font></fonts>`;
  commandManager.load(await openWorkbook({ styles, sheets: { A: "<sheetData/>" } }));
  const width = () => gridDataStore.cs.at(2) - gridDataStore.cs.at(1);
  // Computed values are only cached while something observes them.
  const stop = autorun(width);
  const before = width();
  measureWidth.mockReturnValue(2);
  // The file says "calibri" and the event "Calibri", so the names must be matched regardless of
  // case. The event is what tells the cached widths that the measure has changed.
  (fontRuler as FileRuler).familyChanged.fire("Calibri");
  expect(width()).toBeGreaterThan(before);
  stop();
});
