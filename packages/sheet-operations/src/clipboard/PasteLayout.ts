import {
  boundingRange,
  type CellPath,
  intersectRanges,
  isWholeColumns,
  lastRowOrColumn,
  limitRangeToGrid,
  MAX_ROWS,
  type Move,
  markWholeRowsAndColumns,
  type Range,
  type RangePath,
  rangeOf,
  ShiftAxis,
  type Span,
  spanLength,
  spanOf,
  subtractRanges,
} from "@zorvy/ranges";
import { ok, type Result } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { refuse } from "../context/refuse.ts";
import { unfilteredRows } from "../lines/filteredRows.ts";
import { LineList, LineMap } from "./LineMap.ts";
import { getFillRepeatCount, type VisibleRowsFinder } from "./repeatCount.ts";

export interface RangeCopyOptions {
  /** Whether the cells are moved instead of copied. */
  readonly cut?: boolean;
  /** Whether cut rows include the filtered-out rows among them, as whole columns always do. */
  readonly takesHidden?: boolean;
  /**
   * Whether cells are filled by dragging: the copies cover exactly the destination, which may contain the source at one
   * of its ends. Splitting merged ranges is refused.
   */
  readonly drag?: boolean;
}

/** The mapping from copied cells to the cells where they are pasted. Filtered-out rows are skipped in both. */
export class PasteLayout implements Move {
  private constructor(
    readonly srcSheet: number,
    readonly dstSheet: number,
    readonly rows: LineMap,
    readonly cols: LineMap,
    /** `true` even if some rows of the columns are filtered out. */
    readonly isOfWholeColumns = false,
  ) {}

  /** Returns `undefined` if no cell would be copied. */
  static of(
    model: SpreadsheetModel,
    srcPath: RangePath,
    selection: RangePath,
    { cut = false, drag = false, takesHidden = cut && isWholeColumns(rangeOf(srcPath)) }: RangeCopyOptions,
  ): Result<PasteLayout | undefined, "paste-leaves-sheet"> {
    const [srcSheet, dstSheet] = [srcPath[0], selection[0]];
    const rest = drag && srcSheet === dstSheet ? subtractRanges([rangeOf(selection)], [rangeOf(srcPath)]) : undefined;
    if (rest?.length === 0) return ok(undefined);
    const dstPath: RangePath = rest?.length === 1 ? [dstSheet, ...rest[0]!] : selection;
    const all: VisibleRowsFinder = (lines) => [lines];
    const moving = (sheet: number) => (cut && sheet === srcSheet ? rangeOf(srcPath) : undefined);
    const shownOn = (sheet: number): VisibleRowsFinder =>
      takesHidden ? all : (rows) => unfilteredRows(model.worksheet[sheet]!, rows, moving(sheet));
    const { x, y } = getFillRepeatCount(srcPath, dstPath, drag, shownOn(dstSheet), shownOn(srcSheet));

    const map = (axis: ShiftAxis, repeat: number, shownSrc: VisibleRowsFinder, shownDst: VisibleRowsFinder) => {
      const [from, to, end] = [spanOf(srcPath, axis), spanOf(dstPath, axis), lastRowOrColumn(axis)];
      const source = new LineList(shownSrc(from));
      if (drag) return new LineMap(source, new LineList(shownDst(to)), repeat < 0);
      // Whole rows and columns stay complete, even if some rows are filtered out.
      const isWhole = spanLength(from) > end;
      const space = new LineList(shownDst([to[0], end]));
      const count = isWhole ? source.count : source.count * (cut ? 1 : repeat);
      return (isWhole ? to[0] > 0 : space.count < count)
        ? undefined
        : new LineMap(source, new LineList(space.slice(0, count)));
    };
    const rows = map(ShiftAxis.Y, y, shownOn(srcSheet), shownOn(dstSheet));
    const cols = map(ShiftAxis.X, x, all, all);
    if (!rows || !cols) return refuse("paste-leaves-sheet");
    const isTall = spanLength(spanOf(srcPath, ShiftAxis.Y)) === MAX_ROWS;
    return ok(
      rows.source.count && rows.target.count ? new PasteLayout(srcSheet, dstSheet, rows, cols, isTall) : undefined,
    );
  }

  /** Maps a single cell, even if it is filtered out. */
  static ofCell(from: CellPath, to: CellPath): PasteLayout {
    const map = (at: 1 | 2) => new LineMap(new LineList([[from[at], from[at]]]), new LineList([[to[at], to[at]]]));
    return new PasteLayout(from[0], to[0], map(1), map(2));
  }

  get srcPath(): RangePath {
    return [this.srcSheet, ...toRange(this.rows.source.span, this.cols.source.span)];
  }

  /** Includes the hidden rows in between. */
  get dstPath(): RangePath {
    return [this.dstSheet, ...toRange(this.rows.target.span, this.cols.target.span)];
  }

  /** Whether rows are skipped in the source or in the target. */
  get hasGaps(): boolean {
    return this.rows.source.spans.length + this.rows.target.spans.length > 2;
  }

  get repeats(): number {
    return this.rows.repeats * this.cols.repeats;
  }

  /** The cells that are read. */
  get sources(): Range[] {
    return toRanges(this.rows.source.spans, this.cols.source.spans);
  }

  /** The cells that are written. */
  get targets(): Range[] {
    return toRanges(this.rows.target.spans, this.cols.target.spans);
  }

  /** Returns the targets of those cells of a range that are copied. */
  coverOf(range: Range): Range[] {
    const common = intersectRanges(range, rangeOf(this.srcPath));
    return common ? toRanges(this.rows.coverOf([common[0], common[2]]), this.cols.coverOf([common[1], common[3]])) : [];
  }

  /** Returns a rectangle for each copy of a range without -1. It ends where a hidden row would interrupt it. */
  repeatRefRanges([top, left, bottom, right]: Range): Range[] {
    const heads = (copies: Span[][]) => copies.map((spans) => spans[0]!);
    const cols = heads(this.cols.copiesOf([left, right]));
    return heads(this.rows.copiesOf([top, bottom])).flatMap(([first, last]) =>
      cols.map(([from, to]): Range => [first, from, last, to]),
    );
  }

  /**
   * Returns the position of a range after the cells are cut and pasted. The range is moved if all of its cells are, and
   * `null` if it is overwritten.
   */
  place(path: RangePath): RangePath | null {
    const [sheet, range] = [path[0], limitRangeToGrid(rangeOf(path))];
    if (sheet === this.srcSheet && this.holds(range)) {
      const landed = boundingRange(this.coverOf(range).map(limitRangeToGrid))!;
      return [this.dstSheet, ...markWholeRowsAndColumns(landed)];
    }
    return sheet === this.dstSheet && this.fills(range) ? null : path;
  }

  /** Whether all cells of a range without -1 are copied. */
  holds([top, left, bottom, right]: Range): boolean {
    return this.rows.source.has([top, bottom]) && this.cols.source.has([left, right]);
  }

  /** Whether all cells of a range without -1 are overwritten. */
  fills([top, left, bottom, right]: Range): boolean {
    return this.rows.target.has([top, bottom]) && this.cols.target.has([left, right]);
  }
}

function toRange([top, bottom]: Span, [left, right]: Span): Range {
  return markWholeRowsAndColumns([top, left, bottom, right]);
}

function toRanges(rows: readonly Span[], cols: readonly Span[]): Range[] {
  return rows.flatMap((span) => cols.map((across) => toRange(span, across)));
}
