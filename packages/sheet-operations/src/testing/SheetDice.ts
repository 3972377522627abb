import { type CellPath, type RangePath, rangeOf } from "@zorvy/ranges";
import { Dice } from "@zorvy/utils/testing";
import type { SpreadsheetModel } from "@zorvy/workbook";

/** Chance that also chooses places in a workbook. */
export class SheetDice extends Dice {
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

  /** A block, or now and then whole rows or columns. */
  range(model: SpreadsheetModel, sheet = this.sheet(model)): RangePath {
    const [, top, left, bottom, right] = this.block(model, sheet);
    if (this.oneIn(8)) return [sheet, top, -1, bottom, -1];
    return this.oneIn(8) ? [sheet, -1, left, -1, right] : [sheet, top, left, bottom, right];
  }
}
