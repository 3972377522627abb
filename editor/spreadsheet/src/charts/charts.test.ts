// @vitest-environment happy-dom
import { analytics } from "@zorvy/desktop-ipc";
import { sidebarStore } from "@zorvy/editor-shared";
import { cellText } from "@zorvy/ranges";
import { InstructionContext, insertRows, removeDrawing, replaceChartRanges } from "@zorvy/sheet-operations";
import { service } from "@zorvy/signals";
import { openWorkbook } from "@zorvy/workbook/testing";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { formulaBarStore } from "../cellEditor/FormulaBarStore.ts";
import { drawingsStore } from "../drawings/DrawingsStore.ts";
import { drawingsFeature } from "../drawings/drawingsFeature.ts";
import { drawingRectOf } from "../drawings/placeInVisibleArea.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { sheetContext } from "../editing/PageSheetContext.ts";
import { type RangeReceiver, rangePickStore } from "../fields/RangePickStore.ts";
import { formatRanges } from "../fields/rangeTexts.ts";
import { dragDrawing } from "../gestures/dragDrawing.ts";
import { pointerStore } from "../grid/PointerStore.ts";
import { scrollStore } from "../grid/ScrollStore.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { openInPage } from "../testing/openInPage.ts";
import { receiveRemoteEdit } from "../testing/receiveRemoteEdit.ts";
import { chartSettingsStore } from "./ChartSettingsStore.ts";
import { insertChart } from "./insertChart.ts";

/**
 * Cells without addresses are placed one after another, so this fills A1:B2 with 1 and 5 above 2
 * and 6.
 */
const NUMBERS = `<sheetData><row><c><v>1</v></c><c><v>5</v></c></row><row><c><v>2</v></c><c><v>6</v></c></row></sheetData>`;

beforeEach(async () => {
  // The space in "My plan" makes its name appear in quotes in range texts. "Facts" is the other
  // sheet to pick a range from.
  await openInPage({ sheets: { "My plan": NUMBERS, Facts: NUMBERS } }, { width: 1400, height: 700 });
  void [drawingsStore.selected, chartSettingsStore.chart];
});
afterEach(() => service.destroy());

/**
 * Falls back to an empty list, so that it can also be called while no chart is selected.
 */
const range = () => formatRanges(chartSettingsStore.chart?.ranges?.fullRange ?? []);
const showsSettings = () => expect.poll(() => sidebarStore.sidebarData?.id).toBe("chart-settings");
/**
 * Writes the picked ranges through the store, so that picking can be tested without rendering the
 * settings panel.
 */
const receiver: RangeReceiver = {
  apply: (paths) => chartSettingsStore.change("SetChartRange", (...place) => replaceChartRanges(...place, paths)),
};

it("creates a chart of the data region around the active cell, and closes its settings when the chart is deselected or undone", async () => {
  expect([insertChart("col"), range()]).toEqual([true, "A1:B2"]);
  await showsSettings();
  // J10 is away from the numbers. Selecting it deselects the chart, and there is no data around it
  // for the next insertion, which must therefore fail.
  selectionStore.selectCell([9, 9]);
  expect([chartSettingsStore.chart, sidebarStore.sidebarData]).toEqual([undefined, undefined]);
  expect(insertChart("col")).toBe(false);
  drawingsStore.select(0);
  chartSettingsStore.show();
  await showsSettings();
  // The refused insertion left no undo step, so this takes back the first chart, which was just
  // selected again.
  commandManager.undo();
  expect([chartSettingsStore.chart, sidebarStore.sidebarData]).toEqual([undefined, undefined]);
});

it("leaves the title above a data region and the total below it out of the chart", async () => {
  const text = (value: string) => `<c t="inlineStr"><is><t>${value}</t></is></c>`;
  // The rows are a title, the headers, one item and a total, which together span A1:B4. Without
  // the first and the last row, A2:B3 remains.
  const rows = [
    text("Goods"),
    text("Name") + text("Sum"),
    `${text("Pen")}<c><v>1</v></c>`,
    `${text("Total")}<c><f>SUM(B3)</f><v>1</v></c>`,
  ];
  const sheetData = rows.map((cells) => `<row>${cells}</row>`).join("");
  commandManager.load(await openWorkbook({ sheets: { Goods: `<sheetData>${sheetData}</sheetData>` } }));
  insertChart("col");
  expect(range()).toBe("A2:B3");
});

it("a chart stays selected when other users insert rows, and is deselected when they delete it", () => {
  // Runs the edit in a context of its own and delivers the resulting commands as a remote edit,
  // bypassing `commandManager.change`. The edit must change something, because the result of
  // `finish` is used without a check.
  const doAsOthers = (edit: (context: InstructionContext) => unknown) => {
    const context = new InstructionContext(commandManager.model, sheetContext);
    edit(context);
    receiveRemoteEdit(...context.finish()!.cmd.bundle);
  };
  insertChart("col");
  selectionStore.selectCell([0, 0]);
  insertChart("line");
  // The second chart is selected, with anchor index 1 and the range A1:B2. The new row on top
  // moves its range to A2:B3, and removing the first chart lowers its index to 0. The selection
  // has to follow both.
  doAsOthers((context) => insertRows(context, 0, 0));
  doAsOthers((context) => removeDrawing(context, 0, 0));
  expect([drawingsStore.selectedDrawing?.anchorIndex, range()]).toEqual([0, "A2:B3"]);
  // Index 0 now means the selected chart itself.
  doAsOthers((context) => removeDrawing(context, 0, 0));
  expect(drawingsStore.heldDrawing).toBeUndefined();
});

it.each([
  ["Shift+F6", () => drawingsFeature.actions!.find(({ name }) => name === "enterFloating")!.run(undefined, "Shortcut")],
  ["inserting a chart", () => insertChart("line")],
])("%s completes the edit of a cell, so that Backspace can't delete the chart instead of text", (_, goToChart) => {
  insertChart("col");
  selectionStore.selectCell([0, 0]);
  formulaBarStore.setEditMode("textComponent", { isProxy: true });
  formulaBarStore.insertText("7");
  goToChart();
  // Checks the text as well, because a cancelled edit would also end the editing, but without
  // keeping the 7.
  expect([formulaBarStore.isEditing, formulaBarStore.textInput]).toEqual([false, "7"]);
  expect(drawingsStore.selected).toBeDefined();
});

it("scrolls back to the active cell after a chart was selected by keyboard, unless the user has scrolled since", () => {
  const run = (name: string) =>
    drawingsFeature.actions!.find((action) => action.name === name)!.run(undefined, "Shortcut");
  insertChart("col");
  // Row 501 is far below the chart, so entering the chart has to scroll up, and leaving it has to
  // scroll a long way back.
  selectionStore.selectCell([500, 0]);
  const { y } = scrollStore.currentScroll;
  // The deletion comes last, because it removes the only chart that the other rounds can enter.
  const afterwards = ["", "scrolled", "removed"].map((how) => {
    run("enterFloating");
    expect(scrollStore.currentScroll.y).toBeLessThan(100);
    if (how === "scrolled") scrollStore.scrollTo({ y: 50 });
    run(how === "removed" ? "DeleteDrawing" : "LeaveDrawing");
    return scrollStore.currentScroll.y;
  });
  // The third round starts at 50, where the second one ended, and still returns to `y`. So the
  // target is the active cell, not the scroll position from before.
  expect(afterwards).toEqual([y, 50, y]);
});

// Each case gives the columns and rows of the data, and the cell expected at the corner of the
// chart. Beside two columns the chart starts in the next one, C. With twelve columns and five rows
// it goes below instead, to row 6.
it.each([
  ["next to small data", 2, 5, "C1"],
  ["below wide data", 12, 5, "A6"],
  ["at the end of a page, scaled down", 12, 22, "A23"],
  ["on the next page if less than half of it fits", 12, 30, "P1"],
  ["in the middle if no free space is visible", 40, 90, "G12"],
])("a new chart is placed %s", async (_, columns, rows, corner) => {
  const row = `<row>${"<c><v>1</v></c>".repeat(columns)}</row>`;
  commandManager.load(await openWorkbook({ sheets: { A: `<sheetData>${row.repeat(rows)}</sheetData>` } }));
  insertChart("col");
  const { colIndex, rowIndex } = drawingRectOf(drawingsStore.selected!.position);
  expect(cellText(rowIndex, colIndex)).toBe(corner);
  const [first] = drawingsStore.drawings;
  // Charts the same data again. The first chart now occupies the preferred place, so the second
  // one must end up elsewhere.
  selectionStore.selectCell([0, 0]);
  insertChart("col");
  const { x, y } = drawingsStore.selected!.position;
  expect([x, y]).not.toEqual([first!.position.x, first!.position.y]);
});

it("a new chart covers neither data next to its own nor another chart", async () => {
  const row = `<row>${"<c><v>1</v></c>".repeat(5)}</row>`;
  commandManager.load(await openWorkbook({ sheets: { A: `<sheetData>${row.repeat(5)}</sheetData>` } }));
  const places = [1, 2].map(() => {
    // Charts only A1:B5 of the data in A1:E5. Directly beside its own range the chart would cover
    // columns C to E, so it goes below to A6, and the next one goes to the right of it, to H6.
    selectionStore.updateSelection([0, 0, 4, 1], { activeCell: [0, 0] });
    insertChart("col");
    const { colIndex, rowIndex } = drawingRectOf(drawingsStore.selected!.position);
    return cellText(rowIndex, colIndex);
  });
  expect(places).toEqual(["A6", "H6"]);
});

it("selects a range for the chart on another sheet, and returns to the chart", () => {
  insertChart("col");
  rangePickStore.begin(receiver, range());
  sheetsStore.setActiveSheetByIndex(1);
  // The chart is still found while another sheet is active, and its range now shows the sheet
  // name. Nothing is framed on "Facts" until a range is picked there.
  expect([range(), rangePickStore.framed]).toEqual(["'My plan'!A1:B2", []]);
  rangePickStore.insertRange([0, 0, 1, 0]);
  expect(rangePickStore.framed).toHaveLength(1);
  rangePickStore.apply();
  rangePickStore.end(receiver);
  expect([sheetsStore.activeSheetIndex, drawingsStore.selectedDrawing?.anchorIndex, range()]).toEqual([
    0,
    0,
    "Facts!A1:A2",
  ]);
  rangePickStore.begin(receiver, range());
  // A text that names no range must be refused, and the chart must keep the range applied before.
  rangePickStore.type("no such cells");
  rangePickStore.apply();
  expect([rangePickStore.isRefused, range()]).toEqual([true, "Facts!A1:A2"]);
});

it("counts the user's actions on a chart", async () => {
  const count = vi.fn();
  // Replaces the analytics before the first action on the chart, so that the spy sees all counts
  // from there on.
  service.mock(analytics, { count, hold: () => () => {} });
  insertChart("col");
  await showsSettings();
  const { x, y, width, height } = drawingsStore.selected!.position;
  const place = { point: { x: 0, y: 0 }, row: 0, column: 0 };
  // The middle of the chart starts a drag, and its right edge starts a resize.
  for (const left of [x + width / 2, x + width]) {
    pointerStore.setPosition({ x: left, y: y + height / 2 });
    const drag = dragDrawing.begin({ ...place, adds: false, extends: false, isTouch: false })!;
    pointerStore.setPosition({ x: left + 9, y: y + height / 2 });
    drag.move(place);
    drag.end!();
    // The position and size were read once before the loop, so the chart has to be back there for
    // the next round.
    commandManager.undo();
    drawingsStore.select(0);
  }
  chartSettingsStore.changeTitle("Plan", "Sidebar");
  sidebarStore.close();
  // Compares the complete list, so it also proves that inserting, undoing and selecting add no
  // counts of their own.
  expect(count.mock.calls.map(([path]) => path.slice(1).join(" "))).toEqual([
    "Charts Manage Drag Canvas User_action",
    "Charts Manage Resize Canvas User_action",
    "Charts Title Change_title Sidebar User_action",
    "Charts Manage Close_chart_settings Canvas User_action",
  ]);
});
