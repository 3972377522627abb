import { type CellPath, type RangePath, rangeOf } from "@zorvy/ranges";
import { SeededRandom } from "@zorvy/utils/testing";
import type { SpreadsheetModel } from "@zorvy/workbook";

/** Random numbers that can also choose sheets, cells and ranges of a workbook. */
export class SheetDice extends SeededRandom {
  /** The index of a random worksheet. */
  sheet({ worksheet }: SpreadsheetModel): number {
    return this.pick(worksheet.flatMap((sheet, index) => (sheet ? [index] : [])));
  }

  /**
   * A random cell in or just beside the used area of a sheet. Most are near its beginning, so that operations affect
   * the same cells.
   */
  cell(model: SpreadsheetModel, sheet = this.sheet(model)): CellPath {
    const [top, left, bottom, right] = model.worksheet[sheet]!.sheetData.usedArea ?? [0, 0, 0, 0];
    const line = (first: number, last: number, far: number) =>
      Math.max(0, Math.min(first, far) - 1 + this.below(Math.min(last - first + 6, this.oneIn(4) ? far : 12)));
    return [sheet, line(top, bottom, 2000), line(left, right, 200)];
  }

  /** A random range of a few rows and columns. */
  block(model: SpreadsheetModel, sheet = this.sheet(model)): RangePath {
    const [row, col] = rangeOf(this.cell(model, sheet));
    return [sheet, row, col, row + this.below(5), col + this.below(4)];
  }

  /** A random range of cells, or sometimes of whole rows or columns. */
  range(model: SpreadsheetModel, sheet = this.sheet(model)): RangePath {
    const [, top, left, bottom, right] = this.block(model, sheet);
    if (this.oneIn(8)) return [sheet, top, -1, bottom, -1];
    return this.oneIn(8) ? [sheet, -1, left, -1, right] : [sheet, top, left, bottom, right];
  }
}
