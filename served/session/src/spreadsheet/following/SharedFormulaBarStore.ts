import { FormattedText } from "@zorvy/grid";
import { action, event, service } from "@zorvy/signals";
import {
  FormulaBarStore,
  panesStore,
  remoteEdits,
  scrollStore,
  selectionStore,
  sheetsStore,
  TextInputHistory,
} from "@zorvy/spreadsheet-editor/shared";
import type { SharedChange } from "../SharedCommandManager.ts";
import { followTypedCell } from "./followTypedCell.ts";
import { rangeAfterShifts } from "./places.ts";

/** Moves the current cell edit along when other users move the cell, and cancels it when they delete the cell. */
export class SharedFormulaBarStore extends FormulaBarStore {
  /** Fired when other users have deleted the edited cell, with the text that was typed. */
  readonly lostCell = event<string>();

  override init(): void {
    super.init();
    // The selection has to be adjusted to a change before the cell edit.
    service.instantiate(selectionStore);
    remoteEdits.changed((change) => this.#follow(change as SharedChange));
  }

  @action #follow(change: SharedChange): void {
    const { edit } = this;
    if (!edit) return;
    const sheet = change.before.workbook.sheets.sheet.findIndex(({ sheetId }) => sheetId === edit.sheetId);
    const formula = this.isFormula ? this.textInput.slice(1) : "";
    const typed = followTypedCell(edit.sheetId, [edit.row, edit.col], formula, change);
    if (!typed) {
      // The text is lost even if it equals the previous contents of the cell.
      const text = edit.history.canUndo ? this.textInput : "";
      this.cancelEdit();
      this.lostCell.fire(text);
      return;
    }
    const [newSheet, row, col] = typed.cell;
    const { sheetId = 0 } = sheetsStore.sheets[newSheet]!;
    const isTouched = this.isTextChanged;
    const wasOnSheet = edit.sheetId === sheetsStore.activeSheetId;
    const wasSeen = wasOnSheet && panesStore.getPaneByPath([edit.row, edit.col]);
    if (sheetId !== edit.sheetId || row !== edit.row || col !== edit.col) this.edit = { ...edit, sheetId, row, col };
    const [, line, column] = rangeAfterShifts([sheet, edit.row, edit.col, edit.row, edit.col], change);
    const isElsewhere = line !== row || column !== col;
    // If the edited cell was visible, it stays visible.
    if (sheetId !== edit.sheetId ? wasOnSheet : isElsewhere && wasSeen) {
      sheetsStore.setActiveSheetByIndex(newSheet);
      // If more cells are selected to be filled, keep them selected.
      if (this.isAtCell) scrollStore.updateScroll([row, col]);
      else selectionStore.selectCell([row, col]);
    }
    if (typed.formula === formula) return;
    const text = FormattedText.of(`=${typed.formula}`);
    const caret = Math.max(text.plainText.length - this.textInput.length + this.selection.end, 1);
    const selection = { start: caret, end: caret };
    this.setText(text, selection);
    // The text hasn't been changed by the user, so it must not count as typed.
    if (!isTouched) this.edit = { ...this.edit!, history: new TextInputHistory({ text, ...selection }) };
  }
}
