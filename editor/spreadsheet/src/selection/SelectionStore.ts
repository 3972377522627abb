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
import { recentEntries } from "../editing/RecentEntries.ts";
import { type SheetSelection, savedSelection } from "../grid/fileView.ts";
import { gridDataStore } from "../grid/GridDataStore.ts";
import { panesStore } from "../grid/PanesStore.ts";
import { scrollStore } from "../grid/ScrollStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { CellNavigator } from "./CellNavigator.ts";
import { changedCells } from "./changedCells.ts";
import { type SelectionOnSheet, UndoSelections } from "./UndoSelections.ts";

/** The kind of the selection. Ranges of different kinds are a "range". */
export type SelectionType = "cell" | "range" | "row" | "column" | "all";

/**
 * - "rewrite": the new range replaces all others.
 * - "append": the new range is added, and becomes the active one.
 * - "update-current": the new range replaces the active one.
 */
export type SelectionUpdate = "rewrite" | "append" | "update-current";

/** The selection of each sheet, which is initially that of the file. */
export class SelectionStore extends Initable {
  /** The selections by the ids of their sheets. */
  protected readonly bySheet = new AtomMap<number, SheetSelection>();
  /** The selections whose active cell was hidden by a later change. */
  readonly #hidden = new WeakSet<SheetSelection>();
  #steps = new UndoSelections();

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

  /** The active cell, or the merged range that contains it. */
  @computed.struct get activeCell(): Range {
    const [row, column] = this.current.activeCell;
    const merge = sheetsStore.worksheet && mergeIndexOf(sheetsStore.worksheet).at(row, column);
    return merge?.range ?? [row, column, row, column];
  }

  /** Whether only the active cell is selected. */
  @computed get isOneCellSelected(): boolean {
    return !this.isMultiselection && `${limitRangeToGrid(this.selection)}` === `${this.activeCell}`;
  }

  /** Whether any of the selected cells is locked by the protection of the sheet. */
  @computed get isLocked(): boolean {
    const { activeSheetIndex } = sheetsStore;
    return this.selections.some((range) => hasLockedCell(commandManager.model, [activeSheetIndex, ...range]));
  }

  @computed get selectionType(): SelectionType {
    const [type, ...others] = new Set(this.selections.map(typeOf));
    return others.length ? "range" : type!;
  }

  /** Replaces the selection of the active sheet. */
  @action updateSelections(selection: SheetSelection): void {
    this.bySheet.set(sheetsStore.activeSheetId, selection);
    recentEntries.onSelectionChange();
  }

  /**
   * Selects a range, extended to include merged ranges completely. The active cell stays unless another one is given.
   */
  @action updateSelection(
    range: Range,
    { updateType = "rewrite", activeCell = this.current.activeCell }: SelectionOptions = {},
  ): void {
    const { ranges, active } = this.current;
    const whole = this.includeMergedCells(range);
    if (updateType === "rewrite") this.updateSelections({ ranges: [whole], active: 0, activeCell });
    else if (updateType === "append") {
      this.updateSelections({ ranges: [...ranges, whole], active: ranges.length, activeCell });
      actionTable.count("SelectMultipleCells", "Shortcut");
    } else this.updateSelections({ ranges: ranges.with(active, whole), active, activeCell });
  }

  /**
   * Selects the cells that the last undo step has filled. By default, the first one becomes the active cell. Redo
   * restores this selection.
   */
  @action selectResult(
    range: Range,
    activeCell: SheetSelection["activeCell"] = [Math.max(range[0], 0), Math.max(range[1], 0)],
  ): void {
    this.updateSelection(range, { activeCell });
    this.#steps.setResult(this.#selected);
  }

  /**
   * Selects one cell, with the merged range that contains it, and scrolls to it. If it is already selected, its
   * `nextRow` is kept.
   */
  @action selectCell(activeCell: SheetSelection["activeCell"]): void {
    const [row, column] = activeCell;
    if (!this.isOneCellSelected || `${activeCell}` !== `${this.current.activeCell}`)
      this.updateSelection([row, column, row, column], { activeCell });
    scrollStore.updateScroll(activeCell);
  }

  /**
   * Whether the active cell was hidden other than by the user, for example by a filter, so that keys would change it
   * unnoticed. Rows and columns that the user hides stay selected, so that they can be shown again.
   */
  get isHidden(): boolean {
    const { worksheet } = sheetsStore;
    return !!worksheet && this.#hidden.has(this.current) && isHiddenCell(worksheet, ...this.current.activeCell);
  }

  /** Whether the user has just hidden the active cell. Until another cell is selected, keys don't change any cell. */
  get wasJustHidden(): boolean {
    const { worksheet } = sheetsStore;
    return !!worksheet && !!this.current.wasJustHidden && isHiddenCell(worksheet, ...this.current.activeCell);
  }

  /** Makes the nearest visible cell the active one, preferably one within the selection. */
  @action moveToVisibleCell(): void {
    const { ranges, active, activeCell } = this.current;
    const map = new CellNavigator(sheetsStore.worksheet!, gridDataStore.geometry);
    const [top, left, bottom, right] = limitRangeToGrid(ranges[active]!);
    const nearest = (axis: 0 | 1, first: number, last: number) => {
      const line = activeCell[axis];
      if (!map.isHidden(axis, line)) return line;
      const [after, before] = [
        map.nextVisibleLine(line, axis ? "right" : "down"),
        map.nextVisibleLine(line, axis ? "left" : "up"),
      ];
      return [after, before].find((other) => other! >= first && other! <= last) ?? after ?? before ?? line;
    };
    const cell = [nearest(0, top, bottom), nearest(1, left, right)] as const;
    if (containsCell(ranges[active]!, ...cell)) this.updateSelections({ ranges, active, activeCell: cell });
    else this.updateSelection([...cell, ...cell], { activeCell: cell });
  }

  /** Extends a range to include merged ranges completely. Whole rows and columns aren't extended. */
  includeMergedCells(range: Range): Range {
    const { worksheet } = sheetsStore;
    if (!worksheet || range[0] < 0 || range[1] < 0) return range;
    const { rs, cs } = gridDataStore;
    return expandRangeOverMergedCells(range, mergeIndexOf(worksheet), [1, 1, 1, 1], {
      hiddenRows: { has: (row) => rs.isHidden(row) },
      hiddenColumns: { has: (column) => cs.isHidden(column) },
    });
  }

  /** Discards the selections of earlier steps, because their cells have moved. */
  protected forgetSteps(): void {
    this.#steps = new UndoSelections();
  }

  get #selected(): SelectionOnSheet {
    return { sheetId: sheetsStore.activeSheetId, selection: this.current };
  }

  /** After undo and redo, shows the changed cells and restores the selection of that step. */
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

  /**
   * Shows the changed cells. On another sheet or scrolled away, the user wouldn't notice the change, and would undo
   * more.
   */
  @action #showChanged({ before, model, cmd }: CommittedChange, selected: SelectionOnSheet | undefined): void {
    // Changes to the list of sheets are handled by `sheetsStore`.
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
    // For whole rows and columns, the first visible cell is used, so that the sheet doesn't scroll to their start.
    const [top, left] = panes.at(-1)!.range;
    const activeCell = [row < 0 ? top : row, column < 0 ? left : column] as const;
    if (selected?.sheetId === sheetsStore.activeSheetId) this.updateSelections(selected.selection);
    else if (!ranges.every((range) => this.selections.some((selected) => containsRange(selected, range))))
      this.updateSelections({ ranges: ranges.map((range) => this.includeMergedCells(range)), active: 0, activeCell });
    if (!isSeen || (row === bottom && column === right)) scrollStore.updateScroll(activeCell);
  }

  @computed.struct get #selectionOfFile(): SheetSelection {
    return savedSelection(sheetsStore.worksheet);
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
