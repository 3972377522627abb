import { actionTable } from "@zorvy/editor-shared";
import {
  containsCell,
  containsRange,
  intersectRanges,
  limitRangeToGrid,
  markWholeRowsAndColumns,
  type Range,
} from "@zorvy/ranges";
import { expandRangeOverMergedCells, hasLockedCell, isHiddenCell, mergeIndexOf } from "@zorvy/sheet-operations";
import { AtomMap, action, computed, Initable, service } from "@zorvy/signals";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { type CommittedChange, commandManager } from "../editing/CommandManager.ts";
import { newEntries } from "../editing/NewEntries.ts";
import { type SheetSelection, selectionOfFile } from "../grid/fileView.ts";
import { gridDataStore } from "../grid/GridDataStore.ts";
import { panesStore } from "../grid/PanesStore.ts";
import { scrollStore } from "../grid/ScrollStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { changedCells } from "./changedCells.ts";
import { SheetMap } from "./SheetMap.ts";
import { type Selected, StepSelections } from "./StepSelections.ts";

/** What is selected, by its form: ranges of several forms are a "range". */
export type SelectionType = "cell" | "range" | "row" | "column" | "all";

/**
 * - "rewrite": the new range takes the place of all.
 * - "append": it joins them, and becomes the active one.
 * - "update-current": it takes the place of the active one.
 */
export type SelectionUpdate = "rewrite" | "append" | "update-current";

/** What is selected on each sheet. It begins with what the file selects. */
export class SelectionStore extends Initable {
  /** What is selected by the ids of the sheets. */
  protected readonly bySheet = new AtomMap<number, SheetSelection>();
  /** Those whose active cell was hidden after they had been made. */
  readonly #hidden = new WeakSet<SheetSelection>();
  #steps = new StepSelections();

  override init(): void {
    super.init();
    commandManager.emitter.subscribe("afterModelChange", (change) => this.#follow(change));
  }

  @computed get current(): SheetSelection {
    return this.bySheet.get(sheetsStore.activeSheetId) ?? this.#selectionOfFile;
  }

  get selections(): readonly Range[] {
    return this.current.ranges;
  }

  /** The range that keys and drags change. */
  get selection(): Range {
    return this.current.ranges[this.current.active]!;
  }

  get isMultiselection(): boolean {
    return this.current.ranges.length > 1;
  }

  /** The active cell, or the merged range that it lies in. */
  @computed.struct get activeCell(): Range {
    const [row, column] = this.current.activeCell;
    const merge = sheetsStore.worksheet && mergeIndexOf(sheetsStore.worksheet).at(row, column);
    return merge?.range ?? [row, column, row, column];
  }

  /** Whether nothing but the active cell is selected. */
  @computed get isOneCellSelected(): boolean {
    return !this.isMultiselection && `${limitRangeToGrid(this.selection)}` === `${this.activeCell}`;
  }

  /** Whether the sheet protects any of the selected cells. */
  @computed get isLocked(): boolean {
    const { activeSheetIndex } = sheetsStore;
    return this.selections.some((range) => hasLockedCell(commandManager.model, [activeSheetIndex, ...range]));
  }

  @computed get selectionType(): SelectionType {
    const [type, ...others] = new Set(this.selections.map(typeOf));
    return others.length ? "range" : type!;
  }

  /** Selects ranges on the active sheet. */
  @action updateSelections(selection: SheetSelection): void {
    this.bySheet.set(sheetsStore.activeSheetId, selection);
    newEntries.look();
  }

  /** Selects a range, widened so that it cuts no merged one. The active cell stays unless another one is given. */
  @action updateSelection(
    range: Range,
    { updateType = "rewrite", activeCell = this.current.activeCell }: SelectionOptions = {},
  ): void {
    const { ranges, active } = this.current;
    const whole = this.widen(range);
    if (updateType === "rewrite") this.updateSelections({ ranges: [whole], active: 0, activeCell });
    else if (updateType === "append") {
      this.updateSelections({ ranges: [...ranges, whole], active: ranges.length, activeCell });
      actionTable.count("SelectMultipleCells", "Shortcut");
    } else this.updateSelections({ ranges: ranges.with(active, whole), active, activeCell });
  }

  /**
   * Selects the cells that the last step has filled, from their first one on if no other is given. Redo selects them
   * again.
   */
  @action selectResult(
    range: Range,
    activeCell: SheetSelection["activeCell"] = [Math.max(range[0], 0), Math.max(range[1], 0)],
  ): void {
    this.updateSelection(range, { activeCell });
    this.#steps.noteResult(this.#selected);
  }

  /**
   * Selects one cell, with the merged range that it lies in, and brings it into sight. Whoever is there already goes on
   * with his row of entries.
   */
  @action selectCell(activeCell: SheetSelection["activeCell"]): void {
    const [row, column] = activeCell;
    if (!this.isOneCellSelected || `${activeCell}` !== `${this.current.activeCell}`)
      this.updateSelection([row, column, row, column], { activeCell });
    scrollStore.updateScroll(activeCell);
  }

  /**
   * Whether the active cell was hidden under the user, who would not see what keys change there. Rows and columns that
   * he hides himself are selected anew, so that he can show them again.
   */
  get isHidden(): boolean {
    const { worksheet } = sheetsStore;
    return !!worksheet && this.#hidden.has(this.current) && isHiddenCell(worksheet, ...this.current.activeCell);
  }

  /**
   * Whether the user has just hidden the active cell himself. Until he goes to another one, no key changes any cell.
   */
  get isPutAway(): boolean {
    const { worksheet } = sheetsStore;
    return !!worksheet && !!this.current.isPutAway && isHiddenCell(worksheet, ...this.current.activeCell);
  }

  /** Makes the nearest cell that can be seen the active one: of those that are selected, if it is among them. */
  @action leaveHiddenCell(): void {
    const { ranges, active, activeCell } = this.current;
    const map = new SheetMap(sheetsStore.worksheet!, gridDataStore.geometry);
    const [top, left, bottom, right] = limitRangeToGrid(ranges[active]!);
    const nearest = (axis: 0 | 1, first: number, last: number) => {
      const line = activeCell[axis];
      if (!map.isHidden(axis, line)) return line;
      const [after, before] = [
        map.lineBeyond(line, axis ? "right" : "down"),
        map.lineBeyond(line, axis ? "left" : "up"),
      ];
      return [after, before].find((other) => other! >= first && other! <= last) ?? after ?? before ?? line;
    };
    const cell = [nearest(0, top, bottom), nearest(1, left, right)] as const;
    if (containsCell(ranges[active]!, ...cell)) this.updateSelections({ ranges, active, activeCell: cell });
    else this.updateSelection([...cell, ...cell], { activeCell: cell });
  }

  /** The range with all of the merged ones that it would cut. Whole rows and columns cut them as they like. */
  widen(range: Range): Range {
    const { worksheet } = sheetsStore;
    if (!worksheet || range[0] < 0 || range[1] < 0) return range;
    const { rs, cs } = gridDataStore;
    return expandRangeOverMergedCells(range, mergeIndexOf(worksheet), [1, 1, 1, 1], {
      hiddenRows: { has: (row) => rs.isHidden(row) },
      hiddenColumns: { has: (column) => cs.isHidden(column) },
    });
  }

  /** What was selected at earlier steps lies elsewhere now. */
  protected forgetSteps(): void {
    this.#steps = new StepSelections();
  }

  get #selected(): Selected {
    return { sheetId: sheetsStore.activeSheetId, selection: this.current };
  }

  /** Undo and redo show what they have done, and select what was selected then. */
  #follow(change: CommittedChange): void {
    const selected = this.#steps.follow(change, this.#selected);
    if (change.origin === "undo" || change.origin === "redo") this.#showChanged(change, selected);
    if (change.origin === "local") this.noteHiding(change, sheetsStore.activeSheetId, this.current, this.current);
  }

  protected noteHiding(change: CommittedChange, sheetId: number, before: SheetSelection, after: SheetSelection): void {
    const isHidden = ({ workbook, worksheet }: SpreadsheetModel, { activeCell }: SheetSelection) => {
      const sheet = worksheet[workbook.sheets.sheet.findIndex((other) => other.sheetId === sheetId)];
      return !!sheet && isHiddenCell(sheet, ...activeCell);
    };
    if (!isHidden(change.model, after) || (!this.#hidden.has(before) && isHidden(change.before, before))) return;
    const noted = { ...after };
    this.#hidden.add(noted);
    this.bySheet.set(sheetId, noted);
  }

  /** On another sheet or scrolled away nobody would notice it, and undo more. */
  @action #showChanged({ before, model, cmd }: CommittedChange, selected: Selected | undefined): void {
    // Sheets that come and go are shown by themselves.
    if (before.workbook.sheets !== model.workbook.sheets) return;
    const changed = changedCells(cmd.bundle);
    const likely = [sheetsStore.activeSheetIndex, selected ? sheetsStore.indexOf(selected.sheetId) : -1];
    const sheet =
      likely.find((index) => changed.has(index)) ?? [...changed.keys()].find((index) => sheetsStore.canShow(index));
    if (sheet === undefined) return;
    sheetsStore.setActiveSheetByIndex(sheet);
    const ranges = changed.get(sheet)!;
    const { panes } = panesStore;
    const isSeen = ranges.some((range) => panes.some((pane) => intersectRanges(pane.range, limitRangeToGrid(range))));
    const [row, column, bottom, right] = ranges[0]!;
    // Of whole rows and columns, what is in sight is as good as their beginning.
    const [top, left] = panes.at(-1)!.range;
    const activeCell = [row < 0 ? top : row, column < 0 ? left : column] as const;
    if (selected?.sheetId === sheetsStore.activeSheetId) this.updateSelections(selected.selection);
    else if (!ranges.every((range) => this.selections.some((selected) => containsRange(selected, range))))
      this.updateSelections({ ranges: ranges.map((range) => this.widen(range)), active: 0, activeCell });
    if (!isSeen || (row === bottom && column === right)) scrollStore.updateScroll(activeCell);
  }

  @computed.struct get #selectionOfFile(): SheetSelection {
    return selectionOfFile(sheetsStore.worksheet);
  }
}

function typeOf(range: Range): SelectionType {
  const [top, left, bottom, right] = markWholeRowsAndColumns(range);
  if (top < 0) return left < 0 ? "all" : "column";
  return left < 0 ? "row" : top === bottom && left === right ? "cell" : "range";
}

interface SelectionOptions {
  readonly updateType?: SelectionUpdate;
  readonly activeCell?: SheetSelection["activeCell"];
}

export const selectionStore = service(SelectionStore);
