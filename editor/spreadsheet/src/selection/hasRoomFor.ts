import { hasData, hasLockedCell } from "@zorvy/sheet-operations";
import { commandManager } from "../editing/CommandManager.ts";
import { gridDataStore } from "../grid/GridDataStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { selectionStore } from "./SelectionStore.ts";
import { SheetMap } from "./SheetMap.ts";

/** Whether a text with Tab and Enter in it, typed from the active cell on, comes only into blank cells that take it. */
export function hasRoomFor(text: string): boolean {
  const { worksheet, activeSheetIndex } = sheetsStore;
  // Within a selection, these keys go other ways.
  if (!worksheet || !selectionStore.isOneCellSelected) return false;
  const map = new SheetMap(worksheet, gridDataStore.geometry);
  let first = selectionStore.current.activeCell;
  return text.split("\n").every((row) => {
    let cell = first;
    first = map.step(first, "down");
    return row.split("\t").every((entry) => {
      const range = map.rangeAt(cell);
      cell = map.step(cell, "right");
      return (
        !entry ||
        !(hasData(worksheet.sheetData, range) || hasLockedCell(commandManager.model, [activeSheetIndex, ...range]))
      );
    });
  });
}
