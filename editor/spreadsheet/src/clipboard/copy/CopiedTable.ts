import { intersectRanges, limitRangeToGrid, MAX_COLUMNS, type RangePath, rangeOf } from "@zorvy/ranges";
import { filteredRows, mergeIndexOf } from "@zorvy/sheet-operations";
import type { SpreadsheetModel, WorksheetNode } from "@zorvy/workbook";

/** Has the content of the first cell of its range, and stands for so many rows and columns. */
interface MergedCell {
  readonly row: number;
  readonly col: number;
  readonly rowSpan: number;
  readonly colSpan: number;
}

/**
 * A range as other programs get it: without the rows that a filter hides. Whole rows and columns end with the last cell that
 * is used.
 */
export class CopiedTable {
  readonly worksheet: WorksheetNode;
  readonly rows: readonly number[];
  readonly columns: readonly number[];
  /** By the numbers of all merged cells. Those that their range covers have null. */
  readonly #merged = new Map<number, MergedCell | null>();

  constructor(
    readonly model: SpreadsheetModel,
    path: RangePath,
  ) {
    this.worksheet = model.worksheet[path[0]]!;
    const range = limitRangeToGrid(rangeOf(path));
    const [top, left] = range;
    const isOpen = path[1] < 0 || path[2] < 0;
    const [bottom, right] = isOpen ? this.#lastUsed(range) : [range[2], range[3]];
    const hidden = new Set(filteredRows(this.worksheet, [top, bottom]).flatMap(([first, last]) => count(first, last)));
    this.rows = count(top, bottom).filter((row) => !hidden.has(row));
    this.columns = count(left, right);

    for (const { range: merge } of mergeIndexOf(this.worksheet).search([top, left, bottom, right])) {
      const [fromRow, fromCol, toRow, toCol] = intersectRanges(merge, [top, left, bottom, right])!;
      const rows = count(fromRow, toRow).filter((row) => !hidden.has(row));
      const isWhole = fromRow === merge[0] && fromCol === merge[1];
      for (const row of rows) for (const col of count(fromCol, toCol)) this.#merged.set(keyOf(row, col), null);
      if (!isWhole || !rows.length) continue;
      const root = { row: merge[0], col: merge[1], rowSpan: rows.length, colSpan: toCol - fromCol + 1 };
      this.#merged.set(keyOf(rows[0]!, fromCol), root);
    }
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

  /** The same without the empty cells at the ends of rows, which of a sheet with one cell in its last corner are nearly all. */
  readFilledTexts(textAt: (row: number, col: number) => string): string[][] {
    const texts = this.rows.map((): string[] => []);
    const places = new Map(this.rows.map((row, at) => [row, at]));
    const [left, right] = [this.columns[0]!, this.columns.at(-1)!];
    this.worksheet.sheetData.walk([this.rows[0] ?? 0, left, this.rows.at(-1) ?? 0, right], (row, col) => {
      const at = places.get(row);
      const text = at === undefined ? "" : textAt(row, col);
      if (text) texts[at!]![col - left] = text;
    });
    return texts;
  }

  #lastUsed([top, left, bottom, right]: readonly [number, number, number, number]): [number, number] {
    const used = this.worksheet.sheetData.slice([top, left, bottom, right]).usedArea ?? [top, left, top, left];
    return [Math.min(Math.max(used[2], top), bottom), Math.min(Math.max(used[3], left), right)];
  }
}

function keyOf(row: number, col: number): number {
  return row * MAX_COLUMNS + col;
}

function count(first: number, last: number): number[] {
  return Array.from({ length: last - first + 1 }, (_, step) => first + step);
}
