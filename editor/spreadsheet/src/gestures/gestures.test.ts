// @vitest-environment happy-dom
import { FormattedText } from "@zorvy/grid";
import { fromA1Text, fromSqref, toA1Text } from "@zorvy/ranges";
import { columnSpans, freezePanes } from "@zorvy/sheet-operations";
import { service } from "@zorvy/signals";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { formulaBarStore } from "../cellEditor/FormulaBarStore.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { dragStore } from "../grid/DragStore.ts";
import { gridDataStore } from "../grid/GridDataStore.ts";
import { panesStore } from "../grid/PanesStore.ts";
import { pointerStore } from "../grid/PointerStore.ts";
import { scrollStore } from "../grid/ScrollStore.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { openInPage } from "../testing/openInPage.ts";
import { dragFreezeLine } from "./dragFreezeLine.ts";
import { handleGestures } from "./handleGestures.ts";
import { resizeLines } from "./resizeLines.ts";
import { selectByDrag } from "./selectByDrag.ts";
import { touchSheet } from "./touchSheet.ts";

beforeEach(async () => {
  // Rows 2 and 3 are hidden in each test that doesn't open its own workbook, so expected cells and
  // offsets have to skip them.
  const sheet = `<sheetData><row r="2" hidden="1"/><row r="3" hidden="1"/></sheetData>`;
  await openInPage({ sheets: { A: sheet } }, { width: 800, height: 619 });
});
afterEach(() => service.destroy());

// The expected text begins with the active cell, followed by the selected ranges. Taking A1 out of
// A1:A6 leaves A2:A6, whose first visible cell is A4. In the third case B4 is taken out, while C4
// and B5:C5, which weren't selected, are added. The only selected cell can't be deselected, and a
// drag that begins outside the selection adds its range.
it.each([
  ["A1:A6", "A1", "A1", "A4 A2:A6"],
  ["A1:C6", "A4", "C5", "A6 A1:C3 A6:C6"],
  ["A1:B4", "B4", "C5", "C4 A1:B3 A4 C4 B5:C5"],
  ["A1 C1", "C1", "C1", "A1 A1"],
  ["A1", "A1", "A1", "A1 A1"],
  ["A1", "C1", "D1", "C1 A1 C1:D1"],
])(
  "with %s selected, dragging over %s:%s with Ctrl deselects cells that were selected",
  (selected, from, to, expected) => {
    const ranges = fromSqref(selected);
    selectionStore.updateSelections({ ranges, active: ranges.length - 1, activeCell: [0, 0] });
    const placeOf = (text: string) => {
      const [row, column] = fromA1Text(text)!;
      return { point: { x: 0, y: 0 }, row, column };
    };
    const drag = selectByDrag.begin({ ...placeOf(from), adds: true, extends: false, isTouch: false })!;
    // Equal ends make no move, so these cases cover a plain click.
    if (from !== to) drag.move(placeOf(to));
    drag.end!();
    const { activeCell, selections } = selectionStore;
    expect([activeCell, ...selections].map(toA1Text).join(" ")).toBe(expected);
  },
);

it.each([
  [false, "A1:B2"],
  [true, "D4 A1:B2"],
])("a click with Shift replaces all selected ranges, or with Ctrl (%s) only the active one", (adds, expected) => {
  // The active range is the second one, A1:C3, with A1 as its active cell. The press on B2
  // therefore shrinks it to A1:B2, and D4 survives only with Ctrl.
  selectionStore.updateSelections({ ranges: fromSqref("D4 A1:C3"), active: 1, activeCell: [0, 0] });
  const press = { point: { x: 0, y: 0 }, row: 1, column: 1, adds, extends: true, isTouch: false };
  selectByDrag.begin(press)!.end!();
  expect(selectionStore.selections.map(toA1Text).join(" ")).toBe(expected);
});

it("a context menu on another sheet completes the edit of a formula first, and stays on that sheet", async () => {
  await openInPage({ sheets: { A: "<sheetData/>", B: "<sheetData/>" } });
  // The edit has to begin while the first sheet is active, and the switch comes after it, so that
  // an open formula belongs to another sheet than the one that is clicked.
  formulaBarStore.setEditMode("textComponent", { isProxy: true });
  formulaBarStore.setText(FormattedText.of("=B1+C1"), { start: 6, end: 6 });
  sheetsStore.setActiveSheetByIndex(1);
  selectByDrag.select!({ point: { x: 0, y: 0 }, row: 3, column: 3 });
  // Read from the first sheet, where the edit began. The model keeps the formula without its
  // equals sign.
  const written = commandManager.model.worksheet[0]!.sheetData.formulaAt(0, 0)?.v_;
  expect([formulaBarStore.isEditing, written]).toEqual([false, "B1+C1"]);
  expect([sheetsStore.activeSheetIndex, toA1Text(selectionStore.selection)]).toEqual([1, "D4"]);
});

it("a tap on a selected cell makes it the active cell, and keeps the selection", () => {
  // The range is A4:D7, and the tap at row index 4 and column index 1 is B5, inside it.
  selectionStore.updateSelection([3, 0, 6, 3], { activeCell: [3, 0] });
  const press = { point: { x: 200, y: 200 }, row: 4, column: 1, adds: false, extends: false, isTouch: true };
  touchSheet.begin(press)!.end!();
  const { activeCell, selections } = selectionStore;
  expect([activeCell, ...selections].map(toA1Text)).toEqual(["B5", "A4:D7"]);
});

it("shows the previous frozen edge, the pointer and the new edge while the edge is dragged", () => {
  commandManager.change({}, (context) => freezePanes(context, 0, { numFrozenRows: 4, numFrozenColumns: 0 }));
  // The last pane begins where the frozen rows end. The gesture looks for the line at the position
  // in pointerStore, not in the press, so that must be set before it begins.
  const { y } = panesStore.panes.at(-1)!;
  pointerStore.setPosition({ x: 300, y });
  const press = { point: { x: 300, y: 19 }, row: 0, column: 3, adds: false, extends: false, isTouch: false };
  const drag = dragFreezeLine.begin(press)!;
  drag.move({ ...press, point: { x: 300, y: 65 } });
  const { frozen = [], resize } = dragStore.drags;
  // The ghost comes first and is there only because rows were frozen before the drag.
  expect([...frozen, resize].map((line) => line?.role)).toEqual(["ghost", "aim", "accent"]);
  expect(resize?.place).toBe(65);
  drag.cancel!();
});

// The size is where the right edge is dropped, measured from the left edge of the column. Beyond
// the left edge the column is hidden, while 1 pixel becomes 2.
it.each([
  [-5, { hidden: true, pixels: 0 }],
  [1, { hidden: undefined, pixels: 2 }],
])("a column that is dragged to %i pixels becomes %o", (size, expected) => {
  const { cs } = gridDataStore;
  const pointAt = (x: number) => ({
    point: { x, y: 5 },
    row: -1,
    column: 2,
    adds: false,
    extends: false,
    isTouch: false,
  });
  // The offset of column 3 is also the right edge of column 2, the one that is resized.
  const drag = resizeLines.begin(pointAt(cs.at(3)))!;
  drag.move(pointAt(cs.at(2) + size));
  drag.end!();
  const { hidden } = columnSpans(commandManager.model.worksheet[0]!, [2, 2])[0]!.column!;
  expect({ hidden, pixels: gridDataStore.cs.sizeOf(2) }).toEqual(expected);
});

// Each case has the start, the end and the expected signs of the scrolling in x and y. The third
// pointer is at 900, to the right of the 800 pixels of the sheet.
it.each([
  ["in a column header, the sheet stays at its row", [200, 9], [300, 5], [0, 0]],
  ["in a row header, the sheet stays at its column", [20, 300], [5, 200], [0, 0]],
  ["along a header, the sheet scrolls to the pointer", [200, 9], [900, 9], [1, 0]],
  ["over cells, the sheet scrolls to a pointer above them", [200, 300], [200, 5], [0, -1]],
] as const)("while a drag is %s", (_, from, to, directions) => {
  const element = document.body.appendChild(document.createElement("div"));
  const ended = new AbortController();
  const frames: FrameRequestCallback[] = [];
  // Frames are collected instead of run, so the test decides when they happen and at what time.
  vi.stubGlobal("requestAnimationFrame", (run: FrameRequestCallback) => frames.push(run));
  handleGestures(element, [selectByDrag], ended.signal);
  // Away from the origin, the sheet has room to scroll in both directions. At the start, a wrong
  // scroll to the left or up couldn't show.
  scrollStore.scrollBy({ x: 500, y: 500 });
  const before = scrollStore.currentScroll;
  const send = (type: string, [clientX, clientY]: readonly [number, number]) =>
    element.dispatchEvent(new PointerEvent(type, { clientX, clientY, isPrimary: true, buttons: 1, bubbles: true }));
  send("pointerdown", from);
  send("pointermove", to);
  // The first frame has to request another one, which the second pop then runs.
  for (const time of [0, 100]) frames.pop()!(time);
  const { x, y } = scrollStore.currentScroll;
  expect([Math.sign(x - before.x), Math.sign(y - before.y)]).toEqual(directions);
  // Ends the drag and removes the listeners before the stubbed frame function is restored.
  ended.abort();
  element.remove();
  vi.unstubAllGlobals();
});
