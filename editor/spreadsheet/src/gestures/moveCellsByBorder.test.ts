// @vitest-environment happy-dom
import { modalStore } from "@zorvy/design-system/core";
import { formulaTextAt } from "@zorvy/instructions";
import { fromA1Text, toA1Text } from "@zorvy/ranges";
import { service } from "@zorvy/signals";
import type { ReactElement } from "react";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { commandManager } from "../editing/CommandManager.ts";
import { dragStore } from "../grid/DragStore.ts";
import { gridDataStore } from "../grid/GridDataStore.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { openInPage } from "../testing/openInPage.ts";
import { moveCellsByBorder } from "./moveCellsByBorder.ts";

/** Column A numbers the rows of a filtered list that shows the rows 1, 3, 4 and 9 to 12. C1 refers to the last one. */
const ROWS = Array.from({ length: 12 }, (_, at) => {
  // The list holds row numbers counted from 1, while the index counts from 0.
  const isHidden = [2, 5, 6, 7, 8].includes(at + 1);
  // Each cell in column A holds its own row number, so a moved value shows which row it came from.
  // Only the first row gets the formula.
  return `<row r="${at + 1}"${isHidden ? ' hidden="1"' : ""}><c><v>${at + 1}</v></c>${at ? "" : `<c r="C1"><f>A12</f></c>`}</row>`;
});
const SHEET = `<sheetData>${ROWS.join("")}</sheetData><autoFilter ref="A1:A12"><filterColumn colId="0"><filters><filter val="3"/></filters></filterColumn></autoFilter>`;

beforeEach(() => openInPage({ sheets: { A: SHEET } }, { width: 800, height: 619 }));
afterEach(() => service.destroy());

/** Drags the selection by the border of one of its cells, and returns the previewed range. */
function drag(selected: string, grip: string, to: string): string {
  const [range, held, target] = [selected, grip, to].map((text) => fromA1Text(text)!);
  // The gesture takes its source from the selection store, so the selection must be set before it
  // begins.
  selectionStore.updateSelection(range!, { activeCell: [range![0], range![1]] });
  // The point is on the left edge of the cell and slightly below its top. For a selection in
  // column A this lies on the left side of the frame, where the gesture can begin.
  const placeOf = ([row, column]: readonly number[]) => ({
    point: { x: gridDataStore.cs.at(column!), y: gridDataStore.rs.at(row!) + 5 },
    row: row!,
    column: column!,
  });
  const gesture = moveCellsByBorder.begin({ ...placeOf(held!), adds: false, extends: false, isTouch: false })!;
  gesture.move(placeOf(target!));
  // The preview must be read before the end of the gesture, which resets the drag.
  const outline = toA1Text(dragStore.drags.copyRange!);
  gesture.end!();
  return outline;
}

const column = () => {
  const { sheetData } = commandManager.model.worksheet[0]!;
  // Reads four rows more than the list has, with a dot for each cell without a value, so that
  // cells dropped below the list show up.
  return Array.from({ length: 16 }, (_, row) => sheetData.cell(row, 0)?.v?.v_ ?? ".").join(" ");
};
const selected = () => selectionStore.selections.map(toA1Text).join();

// Of A4:A9 only the rows 4 and 9 are visible, so two cells move and 5 to 8 stay. Held by A4, the
// first of them lands on row 15 and the other on row 16. Held by A9, the second lands on row 15,
// which puts the first on row 14.
it.each([
  ["A4", "A15", "A15:A16", "1 2 3 . 5 6 7 8 . 10 11 12 . . 4 9"],
  ["A9", "A15", "A14:A15", "1 2 3 . 5 6 7 8 . 10 11 12 . 4 9 ."],
])("visible rows of a filtered list that are dragged by %s stay together at %s", async (grip, to, range, cells) => {
  const start = column();
  expect(drag("A4:A9", grip, to)).toBe(range);
  // The end of the gesture doesn't wait for the paste, so the test polls until both the cells and
  // the selection have changed.
  await vi.waitFor(() => expect([column(), selected()]).toEqual([cells, range]));
  commandManager.undo();
  expect([column(), selected()]).toEqual([start, "A4:A9"]);
  commandManager.redo();
  expect([column(), selected()]).toEqual([cells, range]);
});

it("asks for confirmation before replacing other cells, and keeps references to the replaced cells", async () => {
  const start = column();
  drag("A3", "A3", "A12");
  await vi.waitFor(() => expect(modalStore.shown).toBeDefined());
  // Row 12 is occupied, so no cell may change while the question is open.
  expect(column()).toBe(start);
  // Calls the submit handler of the dialog directly, in place of a click on its button.
  (modalStore.shown!.content as ReactElement<{ onSubmit(): void }>).props.onSubmit();
  await vi.waitFor(() => expect(column()).toBe("1 2 . 4 5 6 7 8 9 10 11 3 . . . ."));
  // C1 must still name A12, which now holds the 3 that was dropped there.
  expect(formulaTextAt(commandManager.model.worksheet[0]!.sheetData, 0, 2)).toBe("A12");
});
