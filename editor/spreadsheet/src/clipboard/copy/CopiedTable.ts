import { intersectRanges, limitRangeToGrid, MAX_COLUMNS, type Range, type RangePath, rangeOf } from "@zorvy/ranges";
import { filteredRows, mergeIndexOf } from "@zorvy/sheet-operations";
import type { SpreadsheetModel, WorksheetNode } from "@zorvy/workbook";

/** A merged range within the copied cells. The row and column are those of its first cell, which has the contents. */
interface MergedCell {
  readonly row: number;
  readonly col: number;
  /** The last cell of the range, which has its right and bottom border. */
  readonly last: readonly [row: number, col: number];
  readonly rowSpan: number;
  readonly colSpan: number;
}

/**
 * Copied ranges joined to one table, as other programs receive it: without filtered-out rows. Whole rows and columns
 * end with their last used cell.
 */
export class CopiedTable {
  readonly sheet: number;
  readonly worksheet: WorksheetNode;
  readonly rows: readonly number[];
  readonly columns: readonly number[];
  /** By the keys of cells. Cells that are covered by a merged range have `null`. */
  readonly #merged = new Map<number, MergedCell | null>();

  constructor(
    readonly model: SpreadsheetModel,
    paths: readonly RangePath[],
  ) {
    this.sheet = paths[0]![0];
    this.worksheet = model.worksheet[this.sheet]!;
    const ranges = this.#withoutEnds(paths.map(rangeOf));
    const [first, last] = [ranges[0]![0], ranges.at(-1)![2]];
    const hidden = new Set(filteredRows(this.worksheet, [first, last]).flatMap(([from, to]) => count(from, to)));
    this.rows = linesOf(ranges, 0).filter((row) => !hidden.has(row));
    this.columns = linesOf(ranges, 1);

    for (const range of ranges)
      for (const { range: merge } of mergeIndexOf(this.worksheet).search(range)) {
        const [fromRow, fromCol, toRow, toCol] = intersectRanges(merge, range)!;
        const rows = count(fromRow, toRow).filter((row) => !hidden.has(row));
        const isWhole = fromRow === merge[0] && fromCol === merge[1];
        for (const row of rows) for (const col of count(fromCol, toCol)) this.#merged.set(keyOf(row, col), null);
        if (!isWhole || !rows.length) continue;
        const last = [toRow, toCol] as const;
        const root = { row: merge[0], col: merge[1], last, rowSpan: rows.length, colSpan: toCol - fromCol + 1 };
        this.#merged.set(keyOf(rows[0]!, fromCol), root);
      }
  }

  /** Whether columns between the copied ones are left out. `hasRowGaps` is the same for rows. */
  get hasColumnGaps(): boolean {
    return hasGaps(this.columns);
  }
  get hasRowGaps(): boolean {
    return hasGaps(this.rows);
  }

  /**
   * Returns the merged range that begins at a cell, `null` if one covers the cell, or `undefined` for all other cells.
   */
  mergeAt(row: number, col: number): MergedCell | null | undefined {
    return this.#merged.size ? this.#merged.get(keyOf(row, col)) : undefined;
  }

  /** Returns the text of each cell, row by row. Covered cells of merged ranges have an empty string. */
  readTexts(textAt: (row: number, col: number) => string): string[][] {
    const textOf = (row: number, col: number) => {
      const merged = this.mergeAt(row, col);
      return merged === null ? "" : merged ? textAt(merged.row, merged.col) : textAt(row, col);
    };
    return this.rows.map((row) => this.columns.map((col) => textOf(row, col)));
  }

  /**
   * Like `readTexts`, but without the empty cells at the ends of rows. On a sheet with a value in its last cell, those
   * are nearly all cells.
   */
  readFilledTexts(textAt: (row: number, col: number) => string): string[][] {
    const texts = this.rows.map((): string[] => []);
    const [rows, columns] = [this.rows, this.columns].map((lines) => new Map(lines.map((line, at) => [line, at])));
    const [top = 0, left = 0] = [this.rows[0], this.columns[0]];
    this.worksheet.sheetData.walk([top, left, this.rows.at(-1) ?? 0, this.columns.at(-1) ?? 0], (row, col) => {
      const [down, across] = [rows!.get(row), columns!.get(col)];
      const text = down === undefined || across === undefined ? "" : textAt(row, col);
      if (text) texts[down!]![across!] = text;
    });
    return texts;
  }

  /** Limits whole rows and columns to the last used cell of all ranges. */
  #withoutEnds(ranges: readonly Range[]): Range[] {
    const [top, left] = ranges[0]!;
    if (top >= 0 && left >= 0) return [...ranges];
    const used = ranges.map((range) => this.worksheet.sheetData.slice(range).usedArea ?? [0, 0, 0, 0]);
    const [bottom, right] = [Math.max(...used.map((area) => area[2])), Math.max(...used.map((area) => area[3]))];
    return ranges.map((range) => {
      const [top, left, last, end] = limitRangeToGrid(range);
      return [top, left, Math.max(Math.min(bottom, last), top), Math.max(Math.min(right, end), left)];
    });
  }
}

/** Returns the rows (side 0) or columns (side 1) of all ranges, without duplicates. */
function linesOf(ranges: readonly Range[], side: 0 | 1): number[] {
  const isShared = ranges.every((range) => range[side] === ranges[0]![side]);
  return (isShared ? ranges.slice(0, 1) : ranges).flatMap((range) => count(range[side], range[side + 2]!));
}

function hasGaps(lines: readonly number[]): boolean {
  return lines.length > 0 && lines.at(-1)! - lines[0]! >= lines.length;
}

function keyOf(row: number, col: number): number {
  return row * MAX_COLUMNS + col;
}

function count(first: number, last: number): number[] {
  return Array.from({ length: last - first + 1 }, (_, step) => first + step);
}
