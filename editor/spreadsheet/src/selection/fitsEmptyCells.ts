import { hasData, hasLockedCell } from "@zorvy/sheet-operations";
import { commandManager } from "../editing/CommandManager.ts";
import { gridDataStore } from "../grid/GridDataStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { type Cell, CellNavigator } from "./CellNavigator.ts";
import { selectionStore } from "./SelectionStore.ts";

/** Whether text that is typed from the active cell on, including Tab and Enter, fills only empty, unlocked cells. */
export function fitsEmptyCells(text: string): boolean {
  const { worksheet, activeSheetIndex } = sheetsStore;
  // Within a selection, Tab and Enter move differently.
  if (!worksheet || !selectionStore.isOneCellSelected) return false;
  const map = new CellNavigator(worksheet, gridDataStore.geometry);
  const takesText = (cell: Cell) => {
    const range = map.rangeAt(cell);
    return !hasData(worksheet.sheetData, range) && !hasLockedCell(commandManager.model, [activeSheetIndex, ...range]);
  };
  let [first, isOpen] = [selectionStore.current.activeCell, false];
  let cell = first;
  for (const part of text.split(/([\t\n])/).filter(Boolean)) {
    if (part === "\t") [cell, isOpen] = [map.step(cell, "right"), false];
    else if (part === "\n" && isOpen) [first, cell, isOpen] = [map.step(first, "down"), map.step(first, "down"), false];
    // If nothing has been typed, Enter begins an edit of the cell.
    else if (part === "\n" || takesText(cell)) isOpen = true;
    else return false;
  }
  return true;
}
