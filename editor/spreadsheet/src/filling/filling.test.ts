// @vitest-environment happy-dom
import { fromA1Text } from "@zorvy/ranges";
import { service } from "@zorvy/signals";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { formulaBarStore } from "../cellEditor/FormulaBarStore.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { openInPage } from "../testing/openInPage.ts";
import { fillFromFirstLine, fillWithEditedText } from "./fillSelection.ts";

/**
 * As `contents("A1:C3")` shows it, this sheet is "1 =A1*2 .", "5 . .", ". . 9". C3 makes row 3 the
 * last used row, which is where a fill of the whole column A has to stop.
 */
const SHEET = `<sheetData><row r="1"><c r="A1"><v>1</v></c><c r="B1"><f>A1*2</f><v>2</v></c></row>
  <row r="2"><c r="A2"><v>5</v></c></row><row r="3"><c r="C3"><v>9</v></c></row></sheetData>`;

beforeEach(async () => {
  await openInPage({ sheets: { A: SHEET } });
  service.instantiate(formulaBarStore);
});
afterEach(() => service.destroy());

/**
 * The first range supplies the active cell. A whole column such as "A:A" has a negative start row,
 * so it is raised to 0 and the active cell becomes A1.
 */
const select = (...texts: string[]) => {
  const ranges = texts.map((text) => fromA1Text(text)!);
  const [row, column] = ranges[0]!;
  selectionStore.updateSelections({ ranges, active: 0, activeCell: [Math.max(row, 0), Math.max(column, 0)] });
};
/**
 * Gives one string per row, with the cells separated by spaces. A formula is shown in place of its
 * cached value, and an empty cell as ".". The model is read on each call, so the result reflects
 * the commands run before it.
 */
const contents = (text: string) => {
  const [top, left, bottom, right] = fromA1Text(text)!;
  const { sheetData } = commandManager.model.worksheet[0]!;
  const read = (row: number, col: number) => {
    const { f, v } = sheetData.cell(row, col) ?? {};
    return f ? `=${f.v_}` : (v?.v_ ?? ".");
  };
  return Array.from({ length: bottom - top + 1 }, (_, down) =>
    Array.from({ length: right - left + 1 }, (_, across) => read(top + down, left + across)).join(" "),
  );
};

// With B2 alone, the first line is also the last, so the source is B1 and its formula shifts to
// =A2*2. With A:A and C3, A1 is copied to A2:A3, while C3 takes the empty C2 and loses its 9. A1
// has no row above it, so nothing changes.
it.each<["down" | "right", string[], string[]]>([
  ["down", ["A1:B3"], ["1 =A1*2 .", "1 =A2*2 .", "1 =A3*2 9"]],
  ["down", ["B2"], ["1 =A1*2 .", "5 =A2*2 .", ". . 9"]],
  ["down", ["A:A", "C3"], ["1 =A1*2 .", "1 . .", "1 . ."]],
  ["right", ["A2:C2"], ["1 =A1*2 .", "5 5 5", ". . 9"]],
  ["down", ["A1"], ["1 =A1*2 .", "5 . .", ". . 9"]],
])("fills %s with %j selected", (direction, selected, filled) => {
  select(...selected);
  fillFromFirstLine(direction);
  expect(contents("A1:C3")).toEqual(filled);
});

// In the first case the merged cell covers only row 1 of the selection, so column B alone stays
// the source, and the target C1:C2 would cut through B1:C1.
it.each<["down" | "right", string, string]>([
  ["right", "B1:C2", "B1:C1"],
  ["down", "B2:B3", "B3:C3"],
  ["down", "A1:A2", "A2:B3"],
  ["right", "A1:C2", "B1:C1"],
])("refuses to fill %s in %s if %s is merged", async (direction, selected, merged) => {
  await openInPage({ sheets: { A: `${SHEET}<mergeCells><mergeCell ref="${merged}"/></mergeCells>` } });
  const refusal = vi.fn();
  commandManager.emitter.on("refusal", refusal);
  const { model } = commandManager;
  select(selected);
  fillFromFirstLine(direction);
  expect(refusal).toHaveBeenCalledWith("tears-merge");
  // Compared by identity: a refused change must leave the very same model object, not an equal
  // copy.
  expect(commandManager.model).toBe(model);
});

// In the second case the merged cell fills the whole selection, so it counts as a single row and
// takes its value from A1 above.
it.each<["down" | "right", string, string, string[]]>([
  ["right", "A2:C2", "B2:C2", ["5 5 .", ". . 9"]],
  ["down", "A2:A3", "A2:A3", ["1 . .", ". . 9"]],
])("fills %s in %s, with %s merged", async (direction, selected, merged, filled) => {
  await openInPage({ sheets: { A: `${SHEET}<mergeCells><mergeCell ref="${merged}"/></mergeCells>` } });
  select(selected);
  fillFromFirstLine(direction);
  expect(contents("A2:C3")).toEqual(filled);
  expect(commandManager.model.worksheet[0]!.mergeCells.mergeCell.map(({ ref }) => ref)).toEqual([merged]);
});

// Merged cells that together span the selection's width act as one line. In the first case A1:A2
// is the source for A3:A6, so the 1 lands in A3 and A5. In the second, the source is the merged
// cell before the selection.
it.each<["down" | "right", string, string, string]>([
  ["down", "A1:A6", "A1:A2 A3:A4 A5:A6", "1 . 1 . 1 ."],
  ["down", "A3:A4", "A1:A2 A3:A4", "1 ."],
  ["down", "A1:A6", "A1:A2", "1 . 1 . 1 ."],
  ["right", "A1:D1", "A1:B1 C1:D1", "1 . 1 ."],
])("fills %s in %s, with merged ranges of the same size: %s", async (direction, selected, merged, filled) => {
  const merges = merged.split(" ").map((ref) => `<mergeCell ref="${ref}"/>`);
  const rows = '<sheetData><row r="1"><c r="A1"><v>1</v></c></row></sheetData>';
  await openInPage({ sheets: { A: `${rows}<mergeCells>${merges.join("")}</mergeCells>` } });
  select(selected);
  fillFromFirstLine(direction);
  expect(contents(selected).join(" ")).toBe(filled);
});

it("fills all selected cells with the typed text, in one undo step", () => {
  select("B2:B3", "C1");
  formulaBarStore.setEditMode("textComponent", { isProxy: true });
  formulaBarStore.insertText("=A2+1");
  fillWithEditedText();
  // The text is typed in B2, the first cell of the first range, and its reference moves with each
  // copy: C1 is one column right and one row up, so A2 becomes B1. One undo then has to remove
  // both the typed text and its copies.
  expect(contents("A1:C3")).toEqual(["1 =A1*2 =B1+1", "5 =A2+1 .", ". =A3+1 9"]);
  commandManager.undo();
  expect(contents("A1:C3")).toEqual(["1 =A1*2 .", "5 . .", ". . 9"]);
});
