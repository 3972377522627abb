import { intersectRanges, limitRangeToGrid, type Range } from "@zorvy/ranges";
import type { CellReader } from "./CellReader.ts";
import type { Scalar, ValueGrid } from "./Value.ts";

/** A range on a sheet, whose cells are read when a function needs them. */
export class Reference implements ValueGrid {
  readonly rows: number;
  readonly columns: number;
  /** Without -1 for whole rows and columns. */
  readonly range: Range;

  constructor(
    readonly reader: CellReader,
    readonly sheet: number,
    range: Range,
  ) {
    this.range = limitRangeToGrid(range);
    this.rows = this.range[2] - this.range[0] + 1;
    this.columns = this.range[3] - this.range[1] + 1;
  }

  at(row: number, column: number): Scalar {
    if (row >= this.rows || column >= this.columns) return null;
    return this.reader.valueAt(this.sheet, this.range[0] + row, this.range[1] + column);
  }

  walk(visit: (value: Scalar, row: number, column: number) => boolean | void): void {
    const [top, left] = this.range;
    this.reader.walk(this.sheet, this.range, (value, row, column) => visit(value, row - top, column - left));
  }

  /** Returns the cells that are also in `range`, or `undefined`. */
  intersect(range: Range): Reference | undefined {
    const common = intersectRanges(this.range, range);
    return common && new Reference(this.reader, this.sheet, common);
  }
}
