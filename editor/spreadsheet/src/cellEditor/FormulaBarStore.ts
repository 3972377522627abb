import { actionTable, appModeService, appStore, sidebarStore, type TrackedDocument } from "@zorvy/editor-shared";
import { beginsFormula, canInsertRangeAt, formatKindOf, parseTypedNumber, quoteSheetName } from "@zorvy/formulas";
import { FormattedText, type SegmentFont } from "@zorvy/grid";
import { getLocale } from "@zorvy/i18n";
import { type CellPath, containsRange, isSingleCell, type Range, type RangePath, toA1Text } from "@zorvy/ranges";
import {
  cellFormatAt,
  demandRecalculation,
  findArrayFormulas,
  getCellEditText,
  hasLockedCell,
  InstructionContext,
  intersectsPivotTable,
  requireUnlocked,
} from "@zorvy/sheet-operations";
import { action, autorun, compareShallow, computed, Initable, observable, reaction, service } from "@zorvy/signals";
import { isEqual } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { commandManager } from "../editing/CommandManager.ts";
import { sheetContext } from "../editing/PageSheetContext.ts";
import { panesStore } from "../grid/PanesStore.ts";
import { scrollStore } from "../grid/ScrollStore.ts";
import { nameOfSelection } from "../selection/goToRange.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { getRichEditText } from "./getRichEditText.ts";
import { TextInputHistory, type TextSelection } from "./TextInputHistory.ts";
import { writeTypedText } from "./writeTypedText.ts";

/** The input in which a cell is edited: the one over the cell, or the one in the formula bar. */
export type EditMode = "textComponent" | "formulaBar";

/** An edit of a cell, from the first key to Enter. */
export interface CellEdit {
  /** Unlike the index, the id of the sheet stays the same when sheets are moved. */
  readonly sheetId: number;
  readonly row: number;
  readonly col: number;
  readonly history: TextInputHistory;
}

interface EditOptions {
  /** Whether typing on the selected cell has begun the edit, which replaces its contents. */
  readonly isProxy?: boolean;
  /** Whether the arrow keys move the caret instead of leaving the cell. */
  readonly fastenCell?: boolean;
  /**
   * Whether a click in the text begins the edit. The sheet doesn't scroll then, so that the text stays under the
   * pointer.
   */
  readonly isAtPointer?: boolean;
}

/** The text of the active cell, and the edit of it. Both inputs show this text. */
export class FormulaBarStore extends Initable {
  @observable.ref accessor editMode: EditMode | undefined;
  @observable.ref accessor fastenCell = false;
  @observable.ref accessor isProxy = false;
  @observable.ref accessor selection: TextSelection = { start: 0, end: 0 };
  /**
   * Returns the name of the selected drawing, or `undefined`. Set by the drawings, which may load later than the name
   * box.
   */
  @observable.ref accessor drawingLabel: () => string | undefined = () => undefined;
  @observable.ref accessor #text = new FormattedText();
  @observable.ref protected accessor edit: CellEdit | undefined;
  @observable.ref accessor #changeCount = 0;

  override init(): void {
    super.init();
    // Selecting another cell completes the edit, unless that cell can be inserted into the formula.
    reaction(
      () => [sheetsStore.activeSheetId, ...selectionStore.activeCell],
      ([sheet], [before]) => {
        if (this.isAtCell || canInsertRangeAt(this.textInput, this.selection.end)) return;
        const { activeSheetIndex } = sheetsStore;
        // Completing the edit returns to the sheet of the cell, but the user has just selected another sheet.
        if (this.isEditing) actionTable.count("InputUpdate", "Canvas");
        if (this.completeEdit() && sheet !== before) sheetsStore.setActiveSheetByIndex(activeSheetIndex);
      },
      { equals: compareShallow },
    );
    // Opening a panel also completes the edit. Closing one doesn't, because typing closes the chart panel.
    reaction(
      () => sidebarStore.sidebarData !== undefined,
      (isOpen) => isOpen && this.completeEdit(),
    );
    // The edit must be written before the workbook becomes read-only.
    reaction(
      () => appModeService.isPending,
      (isPending) => isPending && this.completeEdit(),
    );
    // If the active cell gets hidden, the selection moves to a visible cell, but only after the edit has ended.
    autorun(() => !this.isEditing && selectionStore.isHidden && selectionStore.moveToVisibleCell(), {
      scheduler: queueMicrotask,
    });
  }

  get isEditing(): boolean {
    return this.edit !== undefined;
  }

  /** The text that the inputs show. */
  get formattedText(): FormattedText {
    return this.edit ? this.#text : this.#textOfCell;
  }

  get textInput(): string {
    return this.formattedText.plainText;
  }

  /** Also true for a lone "=". */
  get isFormula(): boolean {
    return beginsFormula(this.textInput);
  }

  /** The edited cell, or otherwise the active cell. */
  get currentCell(): CellPath {
    if (!this.edit)
      return [sheetsStore.activeSheetIndex, ...selectionStore.activeCell.slice(0, 2)] as unknown as CellPath;
    const { sheetId, row, col } = this.edit;
    return [sheetsStore.indexOf(sheetId), row, col];
  }

  /**
   * The range of the fixed-size array formula that the cell belongs to. An edit turns an array of a single cell into an
   * ordinary formula.
   */
  @computed get array(): Range | undefined {
    const { model } = commandManager;
    const [sheet, row, col] = this.currentCell;
    const [found] = findArrayFormulas(model, [sheet, row, col, row, col]);
    if (!found || found.isDynamic) return undefined;
    const [top, left] = found.range;
    const isArray = model.worksheet[sheet]!.sheetData.formulaAt(top, left)?.t === "array";
    return isArray && !(isSingleCell(found.range) && this.isEditing) ? found.range : undefined;
  }

  /** Whether completing the edit now would change the workbook. */
  get isTextChanged(): boolean {
    return !!this.edit && !isEqual(this.edit.history.initial.text.segments, this.#text.segments);
  }

  /**
   * The text of the name box: the name or address of the selection, or the edited cell while the user selects cells on
   * another sheet.
   */
  get formulaBarTitle(): string {
    const drawing = this.drawingLabel();
    if (drawing) return drawing;
    const [sheet, row, col] = this.currentCell;
    if (this.edit && sheet !== sheetsStore.activeSheetIndex) {
      const name = sheetsStore.sheets[sheet]?.name;
      return name === undefined ? "" : `${quoteSheetName(name)}!${toA1Text([row, col, row, col])}`;
    }
    return nameOfSelection()?.name ?? toA1Text(selectionStore.selection);
  }

  /** Incremented with every change of the edited text. */
  get changedAt(): number {
    return this.#changeCount;
  }

  /**
   * The workbook as it would be if the edit were completed now. Text that the cell can't take is left out, and so is a
   * number or formula that replaces existing contents, because a partially typed one would be mistaken for the value.
   */
  get modelWithText(): SpreadsheetModel {
    const { model } = commandManager;
    const path = this.currentCell;
    const [sheet, row, col] = path;
    if (!this.isTextChanged || sheet < 0) return model;
    const context = new InstructionContext(model, sheetContext);
    if (!writeTypedText(context, path, this.#text, this.#arrayPath()).ok) return model;
    // The model has no results for the typed text yet.
    demandRecalculation(context);
    const written = context.finish()?.model ?? model;
    const isText = written.worksheet[sheet]!.sheetData.cell(row, col)?.t === "s";
    return isText || !this.#textOfCell.plainText ? written : model;
  }

  get canUndo(): boolean {
    return this.edit?.history.canUndo ?? false;
  }
  get canRedo(): boolean {
    return this.edit?.history.canRedo ?? false;
  }

  /**
   * Begins an edit of the active cell, if it can be edited. An edit that has already begun moves to the input `mode`.
   */
  @action setEditMode(
    mode: EditMode,
    { isProxy = false, fastenCell = !isProxy, isAtPointer }: EditOptions = {},
  ): boolean {
    if (this.edit) {
      this.editMode = mode;
      this.fastenCell ||= fastenCell;
      return true;
    }
    if (!sheetsStore.worksheet || !appStore.ensureEditing()) return false;
    if (mode === "textComponent" && selectionStore.wasJustHidden) return false;
    const [, row, col] = this.currentCell;
    if (hasLockedCell(commandManager.model, [sheetsStore.activeSheetIndex, row, col, row, col])) {
      commandManager.emitter.emit("refusal", "locked-cells");
      return false;
    }
    if (intersectsPivotTable(commandManager.model, [sheetsStore.activeSheetIndex, row, col, row, col])) {
      commandManager.emitter.emit("refusal", "in-pivot-table");
      return false;
    }
    const text = this.#textOfCell;
    const caret = { start: text.plainText.length, end: text.plainText.length };
    const history = new TextInputHistory({ text, ...caret });
    this.edit = { sheetId: sheetsStore.activeSheetId, row, col, history };
    this.#text = isProxy ? new FormattedText() : text;
    this.selection = isProxy ? { start: 0, end: 0 } : caret;
    Object.assign(this, { editMode: mode, isProxy, fastenCell });
    // The cell may be scrolled away, or covered by a notice.
    if (mode === "textComponent" && !(isAtPointer && panesStore.getPaneByPath([row, col])))
      scrollStore.updateScroll([row, col]);
    return true;
  }

  /** Switches whether the arrow keys move the caret in the text or select cells. */
  @action toggleFastenCell(): void {
    this.fastenCell = !this.fastenCell;
  }

  /** Stores the current text and selection of an input. */
  @action setText(text: FormattedText, selection: TextSelection): void {
    if (!this.edit) return;
    const { plainText } = text;
    // In cells for percentages, "%" is appended to a typed number, and removed again if the number becomes a date or
    // other text.
    const hadSign = this.isProxy && /%$/.test(this.textInput) && this.#isShare(this.textInput.slice(0, -1));
    this.#text = text;
    this.selection = selection;
    const number = plainText.replace(/%+$/, "");
    if (this.isProxy && this.#isShare(number)) {
      this.#text = new FormattedText([{ ...text.segments[0], text: `${number}%` }]);
      // If the user has typed the "%" themselves, the caret stays after it.
      const end = Math.min(selection.end, number.length + 1);
      this.selection = { start: end, end };
    } else if (hadSign && plainText.endsWith("%") && selection.end < plainText.length) {
      this.#text = text.slice(0, -1);
    }
    this.edit.history.add({ text: this.#text, ...this.selection });
    this.#changeCount++;
  }

  @action setSelection(selection: TextSelection): void {
    this.selection = selection;
  }

  /** Replaces the selected text, in the font of the character before it. */
  insertText(inserted: string, font?: SegmentFont): void {
    const { start, end } = this.selection;
    const caret = start + inserted.length;
    this.setText(this.#text.splice(start, end, inserted, font), { start: caret, end: caret });
  }

  /** Pastes text from the clipboard. Line breaks are removed from a formula. */
  pasteText(pasted: string, font?: SegmentFont): void {
    const isFormula = beginsFormula(this.textInput.slice(0, this.selection.start) + pasted);
    this.insertText(pasted.replace(/\r\n?|\n/g, isFormula ? "" : "\n"), font);
  }

  undo(): void {
    this.#restore(this.edit?.history.undo());
  }

  redo(): void {
    this.#restore(this.edit?.history.redo());
  }

  /**
   * Writes the text into its cell, and ends the edit. Returns `false` if the cell can't take it; the user sees the
   * reason, and the edit continues. With `becomesArray`, a formula becomes an array formula in all selected cells.
   */
  @action completeEdit({ becomesArray = false } = {}): boolean {
    const [path, text] = [this.currentCell, this.#text];
    if ((this.isTextChanged || becomesArray) && path[0] >= 0) {
      if (becomesArray) sheetsStore.setActiveSheetByIndex(path[0]);
      const arrayPath = this.#arrayPath(becomesArray);
      const answer = commandManager.change({ actionName: "InputUpdate" }, (context) => {
        const allowed = requireUnlocked(context, arrayPath ? [arrayPath] : []);
        return allowed.ok ? writeTypedText(context, path, text, arrayPath) : allowed;
      });
      if (!answer?.ok) {
        this.#returnToCell();
        return false;
      }
    }
    if (this.edit) this.#end();
    return true;
  }

  /**
   * Writes the text into its cell when the workbook is saved, and continues the edit, so that the next typed character
   * doesn't replace the text. The input keeps the text as typed, though the cell may have turned it into a date or
   * closed its brackets.
   */
  @action writeEdit(): void {
    const { edit, editMode, fastenCell, isProxy, selection } = this;
    const text = this.#text;
    if (!edit || !this.completeEdit()) return;
    const history = new TextInputHistory({ text, ...selection });
    Object.assign(this, { edit: { ...edit, history }, editMode, fastenCell, isProxy, selection });
    this.#text = text;
  }

  /** Ends the edit without changing the cell. */
  @action cancelEdit(): void {
    if (this.edit) this.#end();
  }

  /** An array formula can only be changed as a whole: by editing its formula, or by a selection of all its cells. */
  #arrayPath(becomesArray = false): RangePath | undefined {
    const { array, isFormula } = this;
    const { selection } = selectionStore;
    const isWhole = !array || containsRange(selection, array);
    const range = becomesArray && isFormula && isWhole ? selection : (isFormula || isWhole) && array;
    return range ? [this.currentCell[0], ...range] : undefined;
  }

  protected get isAtCell(): boolean {
    const [row, col] = selectionStore.activeCell;
    return `${[sheetsStore.activeSheetIndex, row, col]}` === `${this.currentCell}`;
  }

  #returnToCell(): void {
    if (this.isAtCell) return;
    const [sheet, row, col] = this.currentCell;
    sheetsStore.setActiveSheetByIndex(sheet);
    selectionStore.selectCell([row, col]);
  }

  /** Ends the edit, and returns to the sheet of the cell. */
  #end(): void {
    const [sheet] = this.currentCell;
    if (sheet >= 0 && sheet !== sheetsStore.activeSheetIndex) sheetsStore.setActiveSheetByIndex(sheet);
    if (this.isTextChanged) this.#changeCount++;
    this.edit = this.editMode = undefined;
    this.isProxy = this.fastenCell = false;
  }

  @action #restore(snapshot: (TextSelection & { readonly text: FormattedText }) | undefined): void {
    if (!snapshot) return;
    this.#text = snapshot.text;
    this.selection = snapshot;
    this.#changeCount++;
  }

  @computed get #textOfCell(): FormattedText {
    const { model } = commandManager;
    const [sheet, ...cell] = this.currentCell;
    const [row, col] = this.array ?? cell;
    // A picture in a cell has an error as its value, for programs that don't support such pictures.
    if (!model.worksheet[sheet] || model.worksheet[sheet].sheetData.cell(row, col)?.zorvyVm) return new FormattedText();
    return (
      getRichEditText(model, [sheet, row, col]) ??
      FormattedText.of(getCellEditText(model, [sheet, row, col], getLocale()))
    );
  }

  /**
   * Whether `text` is a number typed into a cell for percentages that has no "%" yet. A text that begins with a decimal
   * separator is taken literally.
   */
  #isShare(text: string): boolean {
    const { model } = commandManager;
    if (/^[.,]/.test(text) || formatKindOf(cellFormatAt(model, this.currentCell).formatCode) !== "percent")
      return false;
    const typed = parseTypedNumber(text, { locale: getLocale(), date1904: false, currentYear: 2000 });
    return typed?.kind === "number" && !typed.currencySymbol && !typed.hasPercentSymbol;
  }
}

export const formulaBarStore = service(FormulaBarStore);

/** The workbook together with the edited text, which isn't saved either. */
export const editedWorkbook: TrackedDocument = {
  get changedAt() {
    return commandManager.changedAt + formulaBarStore.changedAt;
  },
  get currentPoint() {
    return formulaBarStore.isTextChanged ? formulaBarStore : commandManager.currentPoint;
  },
};
