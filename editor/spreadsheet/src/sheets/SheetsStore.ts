import { action, computed, Initable, observable, service } from "@zorvy/signals";
import type { SheetNode, SpreadsheetModel, WorksheetNode } from "@zorvy/workbook";
import { type CommittedChange, commandManager } from "../editing/CommandManager.ts";

/** The sheets of the workbook, and the active one. Switching sheets isn't an edit of the workbook. */
export class SheetsStore extends Initable {
  @observable.ref accessor activeSheetIndex = 0;

  override init(): void {
    super.init();
    this.#showSheetOfFile();
    commandManager.emitter.subscribe("afterLoad", () => this.#showSheetOfFile());
    commandManager.emitter.subscribe("afterModelChange", (change) => {
      if (sheetsOf(change.before) !== sheetsOf(change.model)) this.setActiveSheetByIndex(this.#indexAfter(change));
      else if (change.origin === "undo" || change.origin === "redo") this.#showChanged(change);
    });
  }

  @computed get sheets(): readonly SheetNode[] {
    return sheetsOf(commandManager.model);
  }

  /** The cells of the active sheet. `undefined` if the workbook contains only charts. */
  @computed get worksheet(): WorksheetNode | undefined {
    return commandManager.model.worksheet[this.activeSheetIndex];
  }

  /** Whether the active sheet is protected. Some of its cells may still be unlocked. */
  get isProtected(): boolean {
    return this.worksheet?.sheetProtection?.sheet ?? false;
  }

  /** The id of the active sheet. Unlike the index, it stays the same when sheets are moved. */
  get activeSheetId(): number {
    return this.sheets[this.activeSheetIndex]?.sheetId ?? 0;
  }

  /** Returns the current index of a sheet, or -1 if it was deleted. */
  indexOf(id: number | undefined): number {
    return this.sheets.findIndex(({ sheetId }) => sheetId === id);
  }

  /** Whether a sheet has cells and isn't hidden. */
  canShow(index: number): boolean {
    return !!commandManager.model.worksheet[index] && (this.sheets[index]!.state ?? "visible") === "visible";
  }

  /** Returns the next or previous visible sheet, or `undefined`. */
  adjacentSheet(direction: 1 | -1): number | undefined {
    const shown = [...this.sheets.keys()].filter((index) => this.canShow(index));
    return shown[shown.indexOf(this.activeSheetIndex) + direction];
  }

  /**
   * Switches to a sheet. If it can't be shown, switches to the nearest one that can; the sheet before takes precedence.
   */
  @action setActiveSheetByIndex(index: number): void {
    const all = [...this.sheets.keys()];
    const shown = all.filter((other) => this.canShow(other));
    const [nearest = 0] = (shown.length ? shown : all).sort((a, b) => Math.abs(a - index) - Math.abs(b - index));
    this.activeSheetIndex = nearest;
  }

  #showSheetOfFile(): void {
    this.setActiveSheetByIndex(commandManager.model.workbook.bookViews?.workbookView[0]?.activeTab ?? 0);
  }

  /** Switches to a sheet that undo or redo has changed, because the user wouldn't notice a change on another one. */
  #showChanged({ before, model, cmd }: CommittedChange): void {
    // The change consists only of adjusted formulas.
    if (cmd.bundle.every((step) => step.sideEffect)) return;
    const isChanged = (index: number) => model.worksheet[index] !== before.worksheet[index];
    if (isChanged(this.activeSheetIndex)) return;
    const changed = [...this.sheets.keys()].find((index) => isChanged(index) && this.canShow(index));
    if (changed !== undefined) this.setActiveSheetByIndex(changed);
  }

  /**
   * Returns the index of the sheet that undo has restored, or otherwise of the active one, or of the last remaining
   * sheet before it.
   */
  #indexAfter({ origin, before, model }: CommittedChange): number {
    const [oldIds, ids] = [idsOf(before), idsOf(model)];
    const restored = origin === "undo" ? ids.findIndex((id) => !oldIds.includes(id)) : -1;
    if (restored >= 0) return restored;
    return ids.indexOf(oldIds.slice(0, this.activeSheetIndex + 1).findLast((id) => ids.includes(id)));
  }
}

export const sheetsStore = service(SheetsStore);

function sheetsOf({ workbook }: SpreadsheetModel): readonly SheetNode[] {
  return workbook.sheets.sheet;
}

function idsOf(model: SpreadsheetModel): (number | undefined)[] {
  return sheetsOf(model).map(({ sheetId }) => sheetId);
}
