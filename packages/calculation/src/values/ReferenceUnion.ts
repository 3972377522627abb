/*
 * Presents several ranges as one column by laying the areas end to end, the cells of each in row
 * order. `at` and `walk` both count area sizes in the order of `areas`, so they agree on the row
 * of a cell.
 */
import type { Reference } from "./Reference.ts";
import type { Scalar, ValueGrid } from "./Value.ts";

/**
 * Several ranges, such as `(A1:B2,C3)` or the same cells of several sheets. As a grid, all their cells form one column.
 */
export class ReferenceUnion implements ValueGrid {
  readonly columns = 1;
  readonly rows: number;

  constructor(readonly areas: readonly Reference[]) {
    this.rows = areas.reduce((sum, area) => sum + area.rows * area.columns, 0);
  }

  at(row: number, column: number): Scalar {
    // Another column starts past the end, so no area matches. With areas of 4 and 1 cells, row 4
    // becomes place 0 of the second.
    let place = column === 0 ? row : this.rows;
    for (const area of this.areas) {
      const size = area.rows * area.columns;
      if (place < size) return area.at(Math.floor(place / area.columns), place % area.columns);
      place -= size;
    }
    return null;
  }

  walk(visit: (value: Scalar, row: number, column: number) => boolean | void): void {
    let before = 0;
    let isDone = false;
    for (const area of this.areas) {
      area.walk((value, row, column) => {
        // The flag carries the stop out of `area.walk`, which returns nothing.
        isDone = visit(value, before + row * area.columns + column, 0) === true;
        return isDone;
      });
      if (isDone) return;
      before += area.rows * area.columns;
    }
  }
}
