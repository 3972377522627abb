import { FormattedText } from "@zorvy/grid";
import { action, event, service } from "@zorvy/signals";
import {
  FormulaBarStore,
  othersEdits,
  panesStore,
  scrollStore,
  selectionStore,
  sheetsStore,
  TextInputHistory,
} from "@zorvy/spreadsheet-editor/shared";
import type { SharedChange } from "../SharedCommandManager.ts";
import { followTypedCell } from "./followTypedCell.ts";
import { linesAfter } from "./places.ts";

/** An edit goes with its cell when others move that, and ends when they take it away. */
export class SharedFormulaBarStore extends FormulaBarStore {
  /** Others have taken the edited cell away. Gets what the workbook lacks of the text now. */
  readonly lostCell = event<string>();

  override init(): void {
    super.init();
    // What is selected has to have followed a change first.
    service.instantiate(selectionStore);
    othersEdits.changed((change) => this.#follow(change as SharedChange));
  }

  @action #follow(change: SharedChange): void {
    const { edit } = this;
    if (!edit) return;
    const sheet = change.before.workbook.sheets.sheet.findIndex(({ sheetId }) => sheetId === edit.sheetId);
    const formula = this.isFormula ? this.textInput.slice(1) : "";
    const typed = followTypedCell(edit.sheetId, [edit.row, edit.col], formula, change);
    if (!typed) {
      // Whoever has typed what was there before has lost it, too.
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
    const [, line, column] = linesAfter([sheet, edit.row, edit.col, edit.row, edit.col], change);
    const isElsewhere = line !== row || column !== col;
    // Whoever was seeing what he types goes on doing so.
    if (sheetId !== edit.sheetId ? wasOnSheet : isElsewhere && wasSeen) {
      sheetsStore.setActiveSheetByIndex(newSheet);
      // He may have selected more cells to fill.
      if (this.isAtCell) scrollStore.updateScroll([row, col]);
      else selectionStore.selectCell([row, col]);
    }
    if (typed.formula === formula) return;
    const text = FormattedText.of(`=${typed.formula}`);
    const caret = Math.max(text.plainText.length - this.textInput.length + this.selection.end, 1);
    const selection = { start: caret, end: caret };
    this.setText(text, selection);
    // The cell has this text already.
    if (!isTouched) this.edit = { ...this.edit!, history: new TextInputHistory({ text, ...selection }) };
  }
}
