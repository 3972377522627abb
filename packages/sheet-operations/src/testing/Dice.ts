import { type CellPath, type RangePath, rangeOf } from "@zorvy/ranges";
import type { SpreadsheetModel } from "@zorvy/workbook";

/** Chooses at random, and the same again for the same seed. */
export class Dice {
  #state: number;

  constructor(seed: number) {
    this.#state = Math.imul(seed + 1, 0x9e3779b1) || 1;
  }

  /** A whole number from 0 up to, but without, the limit. */
  below(limit: number): number {
    this.#state ^= this.#state << 13;
    this.#state ^= this.#state >>> 17;
    this.#state ^= this.#state << 5;
    return Math.floor(((this.#state >>> 0) / 2 ** 32) * limit);
  }

  oneIn(count: number): boolean {
    return this.below(count) === 0;
  }

  /** Nothing of an empty list. */
  pick<const Item>(items: readonly Item[]): Item {
    return items[this.below(items.length)]!;
  }

  /** The index of a worksheet. */
  sheet({ worksheet }: SpreadsheetModel): number {
    return this.pick(worksheet.flatMap((sheet, index) => (sheet ? [index] : [])));
  }

  /** A cell among those that a sheet uses or just beside them, mostly near their beginning so that operations meet. */
  cell(model: SpreadsheetModel, sheet = this.sheet(model)): CellPath {
    const [top, left, bottom, right] = model.worksheet[sheet]!.sheetData.usedArea ?? [0, 0, 0, 0];
    const line = (first: number, last: number, far: number) =>
      Math.max(0, Math.min(first, far) - 1 + this.below(Math.min(last - first + 6, this.oneIn(4) ? far : 12)));
    return [sheet, line(top, bottom, 2000), line(left, right, 200)];
  }

  /** A few rows and columns of cells. */
  block(model: SpreadsheetModel, sheet = this.sheet(model)): RangePath {
    const [row, col] = rangeOf(this.cell(model, sheet));
    return [sheet, row, col, row + this.below(5), col + this.below(4)];
  }

  /** The same, or now and then whole rows or columns. */
  range(model: SpreadsheetModel, sheet = this.sheet(model)): RangePath {
    const [, top, left, bottom, right] = this.block(model, sheet);
    if (this.oneIn(8)) return [sheet, top, -1, bottom, -1];
    return this.oneIn(8) ? [sheet, -1, left, -1, right] : [sheet, top, left, bottom, right];
  }
}
