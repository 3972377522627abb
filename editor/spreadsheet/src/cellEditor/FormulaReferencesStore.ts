import {
  canInsertRangeAt,
  extractFormulaPaths,
  formulaSeparatorsOf,
  insertRangeReference,
  isSameName,
  toggleAbsolute,
  typedReferences,
} from "@zorvy/formulas";
import { FormattedText, type FramedRange, referenceColors, type TextSegment } from "@zorvy/grid";
import { getLocale } from "@zorvy/i18n";
import { limitRangeToGrid, type Range, type RangePath } from "@zorvy/ranges";
import { cellsOfReference, findArrayFormulas, mergeIndexOf } from "@zorvy/sheet-operations";
import { action, computed, Initable, service } from "@zorvy/signals";
import { clamp, isEqual } from "@zorvy/utils";
import { commandManager } from "../editing/CommandManager.ts";
import { sheetScene } from "../grid/SheetScene.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { formulaBarStore } from "./FormulaBarStore.ts";

/** A range in the edited formula, with its position in the text. */
interface ShownReference extends FramedRange {
  readonly sheet: number;
  readonly start: number;
  readonly end: number;
}

type Cell = readonly [row: number, column: number];

/** The corners of the range that was inserted by selecting cells. The arrow keys move `to`. */
interface PointedRange {
  readonly from: Cell;
  readonly to: Cell;
}

/** The ranges in the edited formula: shown in colours on the sheet, and inserted by selecting cells. */
export class FormulaReferencesStore extends Initable {
  #pointed: (PointedRange & { readonly text: string }) | undefined;

  override init(): void {
    super.init();
    sheetScene.addFrames(() => this.#framed);
  }

  /** The ranges and the names of ranges in the formula. Those with the same spelling share a colour. */
  @computed get references(): readonly ShownReference[] {
    if (!formulaBarStore.isEditing || !formulaBarStore.isFormula) return [];
    const { textInput, currentCell } = formulaBarStore;
    const formula = textInput.slice(1);
    const keys: string[] = [];
    return extractFormulaPaths(formula, true).flatMap((typed) => {
      const { kind, workbook, reference, reference2, bodyStart, start, end } = typed;
      const home = reference === undefined ? currentCell[0] : this.#sheetNamed(reference);
      const isOfOneSheet = home >= 0 && (reference2 === undefined || isSameName(reference, reference2));
      if (kind === "table" || workbook || !isOfOneSheet) return [];
      const cells = cellsOfReference(commandManager.model, home, typed);
      if (!cells) return [];
      const key = `${home} ${formula.slice(bodyStart, end)}`;
      if (!keys.includes(key)) keys.push(key);
      const color = referenceColors[keys.indexOf(key) % referenceColors.length]!;
      const range = shownRange(cells, formula[end] === "#");
      return [{ sheet: cells[0], range, color, start: start + 1, end: end + 1 }];
    });
  }

  /** The references to frame on the active sheet. */
  @computed get #framed(): readonly FramedRange[] {
    const seen = new Set<string>();
    return this.references.filter(({ sheet, range }) => {
      if (sheet !== sheetsStore.activeSheetIndex || seen.has(range.join())) return false;
      seen.add(range.join());
      return true;
    });
  }

  /** Whether a click on the sheet inserts a range into the formula instead of ending the edit. */
  get canInsertRange(): boolean {
    const { text, caret } = this.#target;
    return formulaBarStore.isEditing && canInsertRangeAt(text, caret);
  }

  /**
   * The formula and the caret for inserting a range. Selected text is removed first, but a partially selected reference
   * is replaced as a whole.
   */
  get #target(): { readonly text: string; readonly caret: number } {
    const { selection, textInput } = formulaBarStore;
    const isInReference = typedReferences(textInput).some(
      ({ start, end }) => start <= selection.start && selection.end <= end,
    );
    if (isInReference || selection.start === selection.end) return { text: textInput, caret: selection.end };
    return { text: textInput.slice(0, selection.start) + textInput.slice(selection.end), caret: selection.start };
  }

  /** The range that was last inserted by selecting cells, if nothing has been typed since. */
  get insertedRange(): PointedRange | undefined {
    return this.#pointed?.text === formulaBarStore.textInput ? this.#pointed : undefined;
  }

  /**
   * Whether the arrow keys select cells for the formula: where a range is missing, and to change one that was inserted
   * this way. A typed reference is complete.
   */
  get canInsertRangeByKeys(): boolean {
    const { selection, fastenCell } = formulaBarStore;
    if (fastenCell || selection.start !== selection.end || !this.canInsertRange) return false;
    const at = this.references.find(({ start, end }) => start < selection.end && selection.end <= end);
    return !at || (!!this.insertedRange && at.end === selection.end);
  }

  /**
   * Inserts a range of the active sheet at the caret, or replaces the reference there. `corners` is where the arrow
   * keys continue, by default the first cell.
   */
  @action insertRange(range: Range, corners?: PointedRange): void {
    const sheet = sheetsStore.activeSheetIndex;
    const name = sheet === formulaBarStore.currentCell[0] ? undefined : sheetsStore.sheets[sheet]!.name;
    const target = this.#target;
    const { text, caret } = insertRangeReference(target.text, target.caret, this.#withoutMerge(range), name);
    formulaBarStore.setText(FormattedText.of(text), { start: caret, end: caret });
    const [row, column] = limitRangeToGrid(range);
    this.#pointed = { text, ...(corners ?? { from: [row, column], to: [row, column] }) };
  }

  /**
   * Inserts an argument separator after the last range, so that the next selected range is added instead of replacing
   * it.
   */
  @action addArgument(): void {
    if (!this.insertedRange) return;
    const { textInput, selection } = formulaBarStore;
    const { argument } = formulaSeparatorsOf(getLocale());
    const caret = selection.end + argument.length;
    const text = textInput.slice(0, selection.end) + argument + textInput.slice(selection.end);
    formulaBarStore.setText(FormattedText.of(text), { start: caret, end: caret });
  }

  /**
   * Cycles the references at the caret or in the selection through their forms with "$". A caret isn't turned into a
   * selection, because the next typed character would then replace the reference. For a range that was just inserted by
   * selecting cells, both corners change: with only one fixed, the range would grow when the formula is copied down.
   */
  @action toggleAbsolute(): void {
    const { selection, textInput } = formulaBarStore;
    const pointed = this.insertedRange && this.references.find(({ end }) => end === selection.end);
    const toggled = toggleAbsolute({ ...(pointed ?? selection), text: textInput });
    if (!toggled) return;
    const { text, start, end } = toggled;
    if (pointed) this.#pointed = { ...this.#pointed!, text };
    const caret = clamp(text.length - textInput.length + selection.end, start, end);
    const isCaret = selection.start === selection.end;
    formulaBarStore.setText(FormattedText.of(text), isCaret ? { start: caret, end: caret } : { start, end });
  }

  /** Returns the text of the formula with its references in their colours. */
  highlight({ plainText }: FormattedText): FormattedText {
    const segments: TextSegment[] = [];
    let at = 0;
    for (const { start, end, color } of this.references) {
      segments.push({ text: plainText.slice(at, start) }, { text: plainText.slice(start, end), color });
      at = end;
    }
    return new FormattedText([...segments, { text: plainText.slice(at) }].filter(({ text }) => text));
  }

  /** A merged range is written as its first cell. */
  #withoutMerge(range: Range): Range {
    const [top, left] = limitRangeToGrid(range);
    const merge = sheetsStore.worksheet && mergeIndexOf(sheetsStore.worksheet).at(top, left);
    return merge && isEqual(merge.range, range) ? [top, left, top, left] : range;
  }

  #sheetNamed(name: string): number {
    return sheetsStore.sheets.findIndex((sheet) => isSameName(sheet.name, name));
  }
}

/**
 * Returns the range to frame for a reference: the whole merged range of its cell, and with "#" all cells that the
 * formula of the cell fills.
 */
function shownRange([sheet, ...range]: RangePath, isSpilled: boolean): Range {
  const { model } = commandManager;
  const [row, column] = range;
  if (row < 0 || column < 0 || row !== range[2] || column !== range[3]) return range;
  const isRoot = ([top, left]: Range) => top === row && left === column;
  const spilled = isSpilled ? findArrayFormulas(model, [sheet, ...range]).find(({ root }) => isRoot(root)) : undefined;
  const merge = mergeIndexOf(model.worksheet[sheet]!).at(row, column);
  return spilled?.range ?? (merge && isRoot(merge.range) ? merge.range : range);
}

export const formulaReferencesStore = service(FormulaReferencesStore);
