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
import { arraysIn, cellsOfReference, mergeIndexOf } from "@zorvy/sheet-operations";
import { action, computed, Initable, service } from "@zorvy/signals";
import { clamp, isEqual } from "@zorvy/utils";
import { commandManager } from "../editing/CommandManager.ts";
import { sheetScene } from "../grid/SheetScene.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { formulaBarStore } from "./FormulaBarStore.ts";

/** A range in the formula that is being typed, with its place in the text. */
interface ShownReference extends FramedRange {
  readonly sheet: number;
  readonly start: number;
  readonly end: number;
}

type Cell = readonly [row: number, column: number];

/** The corners between which pointing has written a range. The next key moves the second one. */
interface PointedRange {
  readonly from: Cell;
  readonly to: Cell;
}

/** The ranges of the formula that is being typed: shown in colours, and written by pointing at cells. */
export class FormulaReferencesStore extends Initable {
  #pointed: (PointedRange & { readonly text: string }) | undefined;

  override init(): void {
    super.init();
    sheetScene.addFrames(() => this.#framed);
  }

  /** The ranges and the names of such, as they are typed. Those that are spelt alike share a colour. */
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

  /** Those to frame on the active sheet. */
  @computed get #framed(): readonly FramedRange[] {
    const seen = new Set<string>();
    return this.references.filter(({ sheet, range }) => {
      if (sheet !== sheetsStore.activeSheetIndex || seen.has(range.join())) return false;
      seen.add(range.join());
      return true;
    });
  }

  /** Whether a press on the sheet writes a range into the formula, and doesn't end the edit. */
  get canPoint(): boolean {
    const { text, caret } = this.#target;
    return formulaBarStore.isEditing && canInsertRangeAt(text, caret);
  }

  /**
   * The formula and the caret at which pointing writes a range. What is selected gives way to it, and a reference does
   * as a whole if only a part of it is selected.
   */
  get #target(): { readonly text: string; readonly caret: number } {
    const { selection, textInput } = formulaBarStore;
    const isInReference = typedReferences(textInput).some(
      ({ start, end }) => start <= selection.start && selection.end <= end,
    );
    if (isInReference || selection.start === selection.end) return { text: textInput, caret: selection.end };
    return { text: textInput.slice(0, selection.start) + textInput.slice(selection.end), caret: selection.start };
  }

  /** What pointing has written last, if nothing has been typed since. */
  get pointed(): PointedRange | undefined {
    return this.#pointed?.text === formulaBarStore.textInput ? this.#pointed : undefined;
  }

  /**
   * Whether arrows point at cells: where a range is missing, and on from one that was pointed at. A typed one is
   * complete.
   */
  get canPointByKeys(): boolean {
    const { selection, fastenCell } = formulaBarStore;
    if (fastenCell || selection.start !== selection.end || !this.canPoint) return false;
    const at = this.references.find(({ start, end }) => start < selection.end && selection.end <= end);
    return !at || (!!this.pointed && at.end === selection.end);
  }

  /**
   * Writes a range of the active sheet at the caret, in the place of the one that stands there. `corners` says where
   * the next key goes on, if that isn't the first cell.
   */
  @action point(range: Range, corners?: PointedRange): void {
    const sheet = sheetsStore.activeSheetIndex;
    const name = sheet === formulaBarStore.currentCell[0] ? undefined : sheetsStore.sheets[sheet]!.name;
    const target = this.#target;
    const { text, caret } = insertRangeReference(target.text, target.caret, this.#withoutMerge(range), name);
    formulaBarStore.setText(FormattedText.of(text), { start: caret, end: caret });
    const [row, column] = limitRangeToGrid(range);
    this.#pointed = { text, ...(corners ?? { from: [row, column], to: [row, column] }) };
  }

  /** Lets what is pointed at next stand behind the last range, and not in its place. */
  @action keepPointed(): void {
    if (!this.pointed) return;
    const { textInput, selection } = formulaBarStore;
    const { argument } = formulaSeparatorsOf(getLocale());
    const caret = selection.end + argument.length;
    const text = textInput.slice(0, selection.end) + argument + textInput.slice(selection.end);
    formulaBarStore.setText(FormattedText.of(text), { start: caret, end: caret });
  }

  /**
   * Steps the references under the caret to their next form with "$". The next step finds the same ones. A caret stays
   * one: the next letter would take the place of a selected reference, and nobody would notice that the formula has
   * lost it. A range that was just pointed at is meant as a whole: with only one side fixed, it would grow where the
   * formula is copied down.
   */
  @action toggleAbsolute(): void {
    const { selection, textInput } = formulaBarStore;
    const pointed = this.pointed && this.references.find(({ end }) => end === selection.end);
    const toggled = toggleAbsolute({ ...(pointed ?? selection), text: textInput });
    if (!toggled) return;
    const { text, start, end } = toggled;
    if (pointed) this.#pointed = { ...this.#pointed!, text };
    const caret = clamp(text.length - textInput.length + selection.end, start, end);
    const isCaret = selection.start === selection.end;
    formulaBarStore.setText(FormattedText.of(text), isCaret ? { start: caret, end: caret } : { start, end });
  }

  /** The text of the formula with its references in their colours. */
  highlight({ plainText }: FormattedText): FormattedText {
    const segments: TextSegment[] = [];
    let at = 0;
    for (const { start, end, color } of this.references) {
      segments.push({ text: plainText.slice(at, start) }, { text: plainText.slice(start, end), color });
      at = end;
    }
    return new FormattedText([...segments, { text: plainText.slice(at) }].filter(({ text }) => text));
  }

  /** A merged range is named by its first cell. */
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
 * What a reference frames: all of the merged range that its cell stands for, and with "#" all that the cell's formula
 * fills.
 */
function shownRange([sheet, ...range]: RangePath, isSpilled: boolean): Range {
  const { model } = commandManager;
  const [row, column] = range;
  if (row < 0 || column < 0 || row !== range[2] || column !== range[3]) return range;
  const isRoot = ([top, left]: Range) => top === row && left === column;
  const spilled = isSpilled ? arraysIn(model, [sheet, ...range]).find(({ root }) => isRoot(root)) : undefined;
  const merge = mergeIndexOf(model.worksheet[sheet]!).at(row, column);
  return spilled?.range ?? (merge && isRoot(merge.range) ? merge.range : range);
}

export const formulaReferencesStore = service(FormulaReferencesStore);
