import {
  containsCell,
  limitRangeToGrid,
  MAX_COLUMNS,
  MAX_ROWS,
  type Range,
  type RangePath,
  rangeOf,
} from "@zorvy/ranges";
import { clamp } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { unfilteredRows } from "../lines/filteredRows.ts";
import { LineList } from "./LineMap.ts";
import { PasteLayout } from "./PasteLayout.ts";

/** Cells that the user drags by one of them. Like pasted cells, they skip filtered-out rows. */
export class DraggedCells {
  readonly #shown: LineList;
  readonly #source: LineList;

  constructor(
    private readonly model: SpreadsheetModel,
    readonly path: RangePath,
    private readonly grip: readonly [row: number, column: number],
    readonly isCut: boolean,
  ) {
    const [top, , bottom] = rangeOf(path);
    const shown = (first: number, last: number) =>
      new LineList(unfilteredRows(model.worksheet[path[0]]!, [first, last], isCut ? rangeOf(path) : undefined));
    this.#shown = shown(0, MAX_ROWS - 1);
    this.#source = shown(top, bottom);
  }

  /** Returns the first target cell when the dragged one is dropped at `row`, `column`. */
  firstCellAt(row: number, column: number): readonly [row: number, column: number] {
    const [, , left, , right] = this.path;
    const above = this.#shown.countBefore(row) - this.#source.countBefore(this.grip[0]);
    return [
      this.#shown.at(clamp(above, 0, this.#shown.count - this.#source.count)),
      clamp(column - (this.grip[1] - left), 0, MAX_COLUMNS - 1 - (right - left)),
    ];
  }

  /**
   * The range that the dragged cells cover when their first cell is dropped at `row`, `column`, including filtered-out
   * rows in between.
   */
  rangeFrom(row: number, column: number): Range {
    const [, , left, , right] = this.path;
    const last = this.#shown.countBefore(row) + Math.max(this.#source.count, 1) - 1;
    return [row, column, this.#shown.at(last), column + right - left];
  }

  /** Whether the drop would overwrite cells with a value or a formula. */
  replacesAny(row: number, column: number): boolean {
    const { sheetData } = this.model.worksheet[this.path[0]]!;
    const staying = (at: number, col: number) => !this.isCut || !containsCell(rangeOf(this.path), at, col);
    let isFilled = false;
    const place = [this.path[0], row, column, row, column] as const;
    const layout = PasteLayout.of(this.model, this.path, place, { cut: this.isCut });
    for (const range of (layout.ok && layout.payload?.targets) || []) {
      sheetData.walk(
        limitRangeToGrid(range),
        (at, col) => (isFilled ||= staying(at, col) && !sheetData.isFormatOnlyAt(at, col)),
      );
    }
    return isFilled;
  }
}
