import { actionTable, appModeService, appStore, sidebarStore, type TrackedDocument } from "@zorvy/editor-shared";
import { beginsFormula, canInsertRangeAt, formatKindOf, parseTypedNumber, quoteSheetName } from "@zorvy/formulas";
import { FormattedText, type SegmentFont } from "@zorvy/grid";
import { getLocale } from "@zorvy/i18n";
import { type CellPath, containsRange, isSingleCell, type Range, type RangePath, toA1Text } from "@zorvy/ranges";
import {
  arraysIn,
  cellFormatAt,
  demandRecalculation,
  getCellEditText,
  hasLockedCell,
  InstructionContext,
  meetsPivotTable,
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

/** The input that an edit goes on in: the one over the cell, or the one in the formula bar. */
export type EditMode = "textComponent" | "formulaBar";

/** One edit of a cell, from the first key to Enter. */
export interface CellEdit {
  /** By the id of its sheet, which keeps it when sheets are moved. */
  readonly sheetId: number;
  readonly row: number;
  readonly col: number;
  readonly history: TextInputHistory;
}

interface EditOptions {
  /** Typing on the cell has begun the edit, and takes the place of what was there. */
  readonly isProxy?: boolean;
  /** Arrows move the caret and don't leave the cell. */
  readonly fastenCell?: boolean;
  /** The pointer is on the text, which has to stay under it. */
  readonly isAtPointer?: boolean;
}

/** The text of the active cell, and what is typed into it. Both inputs show this one text. */
export class FormulaBarStore extends Initable {
  @observable.ref accessor editMode: EditMode | undefined;
  @observable.ref accessor fastenCell = false;
  @observable.ref accessor isProxy = false;
  @observable.ref accessor selection: TextSelection = { start: 0, end: 0 };
  /** What the selected drawing is called, if there is one. The name box may be shown before the drawings set this. */
  @observable.ref accessor drawingLabel: () => string | undefined = () => undefined;
  @observable.ref accessor #text = new FormattedText();
  @observable.ref protected accessor edit: CellEdit | undefined;
  @observable.ref accessor #changeCount = 0;

  override init(): void {
    super.init();
    // Whoever goes to another cell has done with this one. A formula can go on with cells of another sheet.
    reaction(
      () => [sheetsStore.activeSheetId, ...selectionStore.activeCell],
      ([sheet], [before]) => {
        if (this.isAtCell || canInsertRangeAt(this.textInput, this.selection.end)) return;
        const { activeSheetIndex } = sheetsStore;
        // The end of an edit shows the sheet of its cell, but the user has just left that for another one.
        if (this.isEditing) actionTable.count("InputUpdate", "Canvas");
        if (this.completeEdit() && sheet !== before) sheetsStore.setActiveSheetByIndex(activeSheetIndex);
      },
      { equals: compareShallow },
    );
    // So has who opens a panel. Closing one says nothing: typing itself closes that of a chart.
    reaction(
      () => sidebarStore.sidebarData !== undefined,
      (isOpen) => isOpen && this.completeEdit(),
    );
    // Nothing can be written any more once the page only shows the workbook.
    reaction(
      () => appModeService.isPending,
      (isPending) => isPending && this.completeEdit(),
    );
    // An edit goes on in a cell that is hidden meanwhile. Whoever ends it by going to another cell does that first.
    autorun(() => !this.isEditing && selectionStore.isHidden && selectionStore.leaveHiddenCell(), {
      scheduler: queueMicrotask,
    });
  }

  get isEditing(): boolean {
    return this.edit !== undefined;
  }

  /** What the inputs show. */
  get formattedText(): FormattedText {
    return this.edit ? this.#text : this.#textOfCell;
  }

  get textInput(): string {
    return this.formattedText.plainText;
  }

  /** Also with nothing behind the "=" yet. */
  get isFormula(): boolean {
    return beginsFormula(this.textInput);
  }

  /** The cell that is edited, or else the active one. */
  get currentCell(): CellPath {
    if (!this.edit)
      return [sheetsStore.activeSheetIndex, ...selectionStore.activeCell.slice(0, 2)] as unknown as CellPath;
    const { sheetId, row, col } = this.edit;
    return [sheetsStore.indexOf(sheetId), row, col];
  }

  /**
   * The array of a fixed size that the cell belongs to. One of a single cell becomes an ordinary formula by an edit.
   */
  @computed get array(): Range | undefined {
    const { model } = commandManager;
    const [sheet, row, col] = this.currentCell;
    const [found] = arraysIn(model, [sheet, row, col, row, col]);
    if (!found || found.isDynamic) return undefined;
    const [top, left] = found.range;
    const isArray = model.worksheet[sheet]!.sheetData.formulaAt(top, left)?.t === "array";
    return isArray && !(isSingleCell(found.range) && this.isEditing) ? found.range : undefined;
  }

  /** Whether the workbook would say something else if the edit ended now. */
  get isTextChanged(): boolean {
    return !!this.edit && !isEqual(this.edit.history.initial.text.segments, this.#text.segments);
  }

  /** What the name box says: what is selected, or the edited cell while the user points at cells of another sheet. */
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

  /** Grows with every change of the text that is being typed. */
  get changedAt(): number {
    return this.#changeCount;
  }

  /**
   * The workbook as it would be if the edit ended now. A text that its cell can't take is left out, and so is a number
   * or formula where there was something: half of it would pass for the value.
   */
  get modelWithText(): SpreadsheetModel {
    const { model } = commandManager;
    const path = this.currentCell;
    const [sheet, row, col] = path;
    if (!this.isTextChanged || sheet < 0) return model;
    const context = new InstructionContext(model, sheetContext);
    if (!writeTypedText(context, path, this.#text, this.#arrayPath()).ok) return model;
    // Nobody has calculated with it yet.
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

  /** Opens an edit of the active cell, if it can be edited. One that is open goes on in the given input. */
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
    if (mode === "textComponent" && selectionStore.isPutAway) return false;
    const [, row, col] = this.currentCell;
    if (hasLockedCell(commandManager.model, [sheetsStore.activeSheetIndex, row, col, row, col])) {
      commandManager.emitter.emit("refusal", "locked-cells");
      return false;
    }
    if (meetsPivotTable(commandManager.model, [sheetsStore.activeSheetIndex, row, col, row, col])) {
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
    // The user may have scrolled away, or a notice have come over it.
    if (mode === "textComponent" && !(isAtPointer && panesStore.getPaneByPath([row, col])))
      scrollStore.updateScroll([row, col]);
    return true;
  }

  /** Gives the arrows to the caret of the text, or back to the cells. */
  @action toggleFastenCell(): void {
    this.fastenCell = !this.fastenCell;
  }

  /** Takes what an input says now. */
  @action setText(text: FormattedText, selection: TextSelection): void {
    if (!this.edit) return;
    const { plainText } = text;
    // The sign that a number was given goes when that goes on as a date or a text.
    const hadSign = this.isProxy && /%$/.test(this.textInput) && this.#isShare(this.textInput.slice(0, -1));
    this.#text = text;
    this.selection = selection;
    const number = plainText.replace(/%+$/, "");
    if (this.isProxy && this.#isShare(number)) {
      this.#text = new FormattedText([{ ...text.segments[0], text: `${number}%` }]);
      // Who has typed the sign himself goes on behind it.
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

  /** Puts a text in the place of what is selected, in the font of the character before it. */
  insertText(inserted: string, font?: SegmentFont): void {
    const { start, end } = this.selection;
    const caret = start + inserted.length;
    this.setText(this.#text.splice(start, end, inserted, font), { start: caret, end: caret });
  }

  /** Takes a text from the clipboard. A formula is brought as one line, however it stood where it was copied. */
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
   * Writes what was typed into its cell, and ends the edit. Returns false when the cell can't take it: the user has
   * been told why and goes on typing there. A formula can become the array of all selected cells.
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
   * Writes the text into its cell and goes on with it: a letter typed after a save would replace it otherwise. It stays
   * as it was typed, since the cell may have made a date of it, or closed its brackets.
   */
  @action writeEdit(): void {
    const { edit, editMode, fastenCell, isProxy, selection } = this;
    const text = this.#text;
    if (!edit || !this.completeEdit()) return;
    const history = new TextInputHistory({ text, ...selection });
    Object.assign(this, { edit: { ...edit, history }, editMode, fastenCell, isProxy, selection });
    this.#text = text;
  }

  /** Ends the edit and leaves the cell as it was. */
  @action cancelEdit(): void {
    if (this.edit) this.#end();
  }

  /** An array is edited as a whole: by its formula, or in all of its cells. */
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

  /** The user is back on the sheet of the cell. */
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
    // The value behind a picture is an error, for programs that can't show one.
    if (!model.worksheet[sheet] || model.worksheet[sheet].sheetData.cell(row, col)?.zorvyVm) return new FormattedText();
    return (
      getRichEditText(model, [sheet, row, col]) ??
      FormattedText.of(getCellEditText(model, [sheet, row, col], getLocale()))
    );
  }

  /**
   * Whether a text is a number on its way into a cell for percentages, and still without their sign. A fraction says
   * itself what it means.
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

/** The workbook with what is being typed: that isn't in the file either. */
export const editedWorkbook: TrackedDocument = {
  get changedAt() {
    return commandManager.changedAt + formulaBarStore.changedAt;
  },
  get currentPoint() {
    return formulaBarStore.isTextChanged ? formulaBarStore : commandManager.currentPoint;
  },
};
