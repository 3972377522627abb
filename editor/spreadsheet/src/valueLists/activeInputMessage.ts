/*
 * Looks up the hint that a validation shows for the active cell, giving nothing while a drawing is
 * selected or the cell is on another sheet.
 */
import { validationAt } from "@zorvy/sheet-operations";
import { formulaBarStore } from "../cellEditor/FormulaBarStore.ts";
import { drawingsStore } from "../drawings/DrawingsStore.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";

/** Returns the input message of the active cell's validation, or `undefined`. */
export function activeInputMessage(): { readonly title: string; readonly text: string } | undefined {
  const cell = formulaBarStore.currentCell;
  if (cell[0] !== sheetsStore.activeSheetIndex || !sheetsStore.worksheet || drawingsStore.selectedDrawing)
    return undefined;
  // Without a validation all fields fall back, so the result is `undefined`. A title or a text
  // alone is enough for a message.
  const { showInputMessage, promptTitle = "", prompt = "" } = validationAt(commandManager.model, cell)?.node ?? {};
  return showInputMessage && (promptTitle || prompt) ? { title: promptTitle, text: prompt } : undefined;
}
