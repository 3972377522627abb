import { action, computed, Initable, observable, service } from "@zorvy/signals";
import type { SheetNode, SpreadsheetModel, WorksheetNode } from "@zorvy/workbook";
import { type CommittedChange, commandManager } from "../editing/CommandManager.ts";

/** The sheets of the workbook, and which of them the user is on. That is no part of the workbook, and no edit. */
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

  /** The cells of the active sheet. Nothing when the workbook has only charts. */
  @computed get worksheet(): WorksheetNode | undefined {
    return commandManager.model.worksheet[this.activeSheetIndex];
  }

  /** Whether the active sheet is protected. Some of its cells may be open all the same. */
  get isProtected(): boolean {
    return this.worksheet?.sheetProtection?.sheet ?? false;
  }

  /** The active sheet by the number that it keeps when sheets are moved. */
  get activeSheetId(): number {
    return this.sheets[this.activeSheetIndex]?.sheetId ?? 0;
  }

  /** Where the sheet with that id is now; -1 once it is gone. */
  indexOf(id: number | undefined): number {
    return this.sheets.findIndex(({ sheetId }) => sheetId === id);
  }

  /** Whether a sheet has cells, and isn't hidden. */
  canShow(index: number): boolean {
    return !!commandManager.model.worksheet[index] && (this.sheets[index]!.state ?? "visible") === "visible";
  }

  /** The next sheet in a direction that can be shown, if there is one. */
  neighbour(direction: 1 | -1): number | undefined {
    const shown = [...this.sheets.keys()].filter((index) => this.canShow(index));
    return shown[shown.indexOf(this.activeSheetIndex) + direction];
  }

  /** A sheet that can't be shown gives way to the nearest one that can, the one before it first. */
  @action setActiveSheetByIndex(index: number): void {
    const all = [...this.sheets.keys()];
    const shown = all.filter((other) => this.canShow(other));
    const [nearest = 0] = (shown.length ? shown : all).sort((a, b) => Math.abs(a - index) - Math.abs(b - index));
    this.activeSheetIndex = nearest;
  }

  #showSheetOfFile(): void {
    this.setActiveSheetByIndex(commandManager.model.workbook.bookViews?.workbookView[0]?.activeTab ?? 0);
  }

  /** Nobody would notice what undo takes back on a sheet that isn't shown. */
  #showChanged({ before, model, cmd }: CommittedChange): void {
    // Only formulas have followed then.
    if (cmd.bundle.every((step) => step.sideEffect)) return;
    const isChanged = (index: number) => model.worksheet[index] !== before.worksheet[index];
    if (isChanged(this.activeSheetIndex)) return;
    const changed = [...this.sheets.keys()].find((index) => isChanged(index) && this.canShow(index));
    if (changed !== undefined) this.setActiveSheetByIndex(changed);
  }

  /**
   * The index of the sheet that undo has brought back, of the active one, or of the last before it that is still there.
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
