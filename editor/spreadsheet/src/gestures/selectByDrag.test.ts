// @vitest-environment happy-dom
import { AppLoadingState, appStore } from "@zorvy/editor-shared";
import { fontRuler } from "@zorvy/graphics";
import { FileRuler } from "@zorvy/graphics/testing";
import { fromA1Text, fromSqref, toA1Text } from "@zorvy/ranges";
import { service } from "@zorvy/signals";
import { openWorkbook } from "@zorvy/workbook/testing";
import { afterEach, beforeEach, expect, it } from "vitest";
import { commandManager } from "../editing/CommandManager.ts";
import { scrollStore } from "../grid/ScrollStore.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { selectByDrag } from "./selectByDrag.ts";

beforeEach(async () => {
  service.override(fontRuler, FileRuler);
  // Two hidden rows below the first show whether the active cell skips rows that can't be seen.
  const sheet = `<sheetData><row r="2" hidden="1"/><row r="3" hidden="1"/></sheetData>`;
  commandManager.load(await openWorkbook({ sheets: { A: sheet } }));
  appStore.appLoadingState = AppLoadingState.Complete;
  scrollStore.size = { width: 800, height: 619 };
});
afterEach(() => service.destroy());

// Each expected text names the active cell first and then the remaining ranges. Taking A1 out of
// A1:A6 leaves A2:A6, and A4 becomes active because the rows 2 and 3 are hidden. Where A1 is all
// that is selected, it stays selected, since the selection can't become empty.
it.each([
  ["A1:A6", "A1", "A1", "A4 A2:A6"],
  ["A1:C6", "A4", "C5", "A6 A1:C3 A6:C6"],
  ["A1:B4", "B4", "C5", "C4 A1:B3 A4 C4 B5:C5"],
  ["A1 C1", "C1", "C1", "A1 A1"],
  ["A1", "A1", "A1", "A1 A1"],
  ["A1", "C1", "D1", "C1 A1 C1:D1"],
])("of %s, drawing over %s:%s with Ctrl takes out what was selected", (selected, from, to, expected) => {
  const ranges = fromSqref(selected);
  selectionStore.updateSelections({ ranges, active: ranges.length - 1, activeCell: [0, 0] });
  const placeOf = (text: string) => {
    const [row, column] = fromA1Text(text)!;
    return { point: { x: 0, y: 0 }, row, column };
  };
  const drag = selectByDrag.begin({ ...placeOf(from), adds: true, extends: false, isTouch: false })!;
  // Equal ends stand for a click without movement. For a cell that is already selected, the
  // gesture then decides only at its end that it is deselected.
  if (from !== to) drag.move(placeOf(to));
  drag.end!();
  const { activeCell, selections } = selectionStore;
  expect([activeCell, ...selections].map(toA1Text).join(" ")).toBe(expected);
});
