import { intersectRanges, limitRangeToGrid, MAX_COLUMNS, type Range, type RangePath, rangeOf } from "@zorvy/ranges";
import { filteredRows, mergeIndexOf } from "@zorvy/sheet-operations";
import type { SpreadsheetModel, WorksheetNode } from "@zorvy/workbook";

/** Has the content of the first cell of its range, and stands for so many rows and columns. */
interface MergedCell {
  readonly row: number;
  readonly col: number;
  /** The corner across, whose cell has the right and the lower line. */
  readonly last: readonly [row: number, col: number];
  readonly rowSpan: number;
  readonly colSpan: number;
}

/**
 * Ranges in line, joined to one, as other programs get them: without the rows that a filter hides. Whole rows and
 * columns end with the last cell that is used.
 */
export class CopiedTable {
  readonly sheet: number;
  readonly worksheet: WorksheetNode;
  readonly rows: readonly number[];
  readonly columns: readonly number[];
  /** By the numbers of all merged cells. Those that their range covers have null. */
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

  /** Whether cells that lay side by side, or below each other, don't any more. */
  get skipsColumns(): boolean {
    return hasGaps(this.columns);
  }
  get skipsRows(): boolean {
    return hasGaps(this.rows);
  }

  /** The merged cell that begins at a place, or null where one covers it. Nothing for all others. */
  mergeAt(row: number, col: number): MergedCell | null | undefined {
    return this.#merged.size ? this.#merged.get(keyOf(row, col)) : undefined;
  }

  /** For each row, the texts of its cells. Those that a merged cell covers have none. */
  readTexts(textAt: (row: number, col: number) => string): string[][] {
    const textOf = (row: number, col: number) => {
      const merged = this.mergeAt(row, col);
      return merged === null ? "" : merged ? textAt(merged.row, merged.col) : textAt(row, col);
    };
    return this.rows.map((row) => this.columns.map((col) => textOf(row, col)));
  }

  /**
   * The texts without the empty cells at the ends of rows. On a sheet with one cell in its last corner, those are
   * nearly all.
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

  /** Whole rows and columns end together, where the last of their cells is. */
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

/** The rows of all ranges, or for side 1 their columns, each once. */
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
