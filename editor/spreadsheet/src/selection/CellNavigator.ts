import type { SheetGeometry } from "@zorvy/grid";
import { MAX_COLUMNS, MAX_ROWS, type Range, type RangeIndex } from "@zorvy/ranges";
import { type Direction, type MergedRange, mergeIndexOf } from "@zorvy/sheet-operations";
import { CellKind, type Cells, type WorksheetNode } from "@zorvy/workbook";

export type Cell = readonly [row: number, column: number];

/** The axis (0 for rows, 1 for columns) and the step of each direction. */
const WAYS: Readonly<Record<Direction, readonly [axis: 0 | 1, step: 1 | -1]>> = {
  up: [0, -1],
  down: [0, 1],
  left: [1, -1],
  right: [1, 1],
};

/** Finds adjacent and distant cells on a sheet, without hidden rows and columns. */
export class CellNavigator {
  readonly #cells: Cells;
  readonly merges: RangeIndex<MergedRange>;
  readonly hiddenRows = { has: (row: number) => this.isHidden(0, row) };
  readonly hiddenColumns = { has: (column: number) => this.isHidden(1, column) };

  constructor(
    worksheet: WorksheetNode,
    private readonly geometry: SheetGeometry,
  ) {
    this.#cells = worksheet.sheetData;
    this.merges = mergeIndexOf(worksheet);
  }

  isHidden(axis: 0 | 1, line: number): boolean {
    return line >= 0 && line < countOf(axis) && (axis ? this.geometry.cs : this.geometry.rs).isHidden(line);
  }

  /** Returns the merged range that contains a cell, or the cell alone. */
  rangeAt([row, column]: Cell): Range {
    return this.merges.at(row, column)?.range ?? [row, column, row, column];
  }

  /** The next visible row or column in `direction`, or `undefined` at the edge of the sheet. */
  nextVisibleLine(line: number, direction: Direction): number | undefined {
    const [axis, step] = WAYS[direction];
    let next = line + step;
    while (this.isHidden(axis, next)) next += step;
    return next >= 0 && next < countOf(axis) ? next : undefined;
  }

  /** Returns the cell next to a cell or its merged range, or the same cell at the edge of the sheet. */
  step(cell: Cell, direction: Direction): Cell {
    const [axis, step] = WAYS[direction];
    const range = this.rangeAt(cell);
    const line = this.nextVisibleLine(range[step > 0 ? axis + 2 : axis]!, direction);
    return line === undefined ? cell : axis ? [cell[0], line] : [line, cell[1]];
  }

  /**
   * Returns the target of a jump from a cell: the last filled cell before an empty one, the next filled cell after
   * empty ones, or the edge of the sheet.
   */
  jump(cell: Cell, direction: Direction): Cell {
    const [axis, step] = WAYS[direction];
    const cellAt = (line: number): Cell => (axis ? [cell[0], line] : [line, cell[1]]);
    const start = this.rangeAt(cell)[step > 0 ? axis + 2 : axis]!;
    let line = this.nextVisibleLine(start, direction);
    if (line === undefined) return cell;
    if (!this.#isFilled(cell) || !this.#isFilled(cellAt(line))) {
      const filled = this.#nextFilled(cellAt(line), direction);
      return filled ?? cellAt(this.#edge(direction));
    }
    for (let next: number | undefined = line; next !== undefined && this.#isFilled(cellAt(next)); ) {
      line = next;
      next = this.nextVisibleLine(next, direction);
    }
    return cellAt(line);
  }

  /** Returns the first or last visible row or column. */
  #edge(direction: Direction): number {
    const [axis, step] = WAYS[direction];
    const [outside, back]: [number, Direction] =
      step > 0 ? [countOf(axis), axis ? "left" : "up"] : [-1, axis ? "right" : "down"];
    return this.nextVisibleLine(outside, back)!;
  }

  #nextFilled([row, column]: Cell, direction: Direction): Cell | undefined {
    const [axis, step] = WAYS[direction];
    const last = step > 0 ? countOf(axis) - 1 : 0;
    const [from, to] = step > 0 ? [axis ? column : row, last] : [last, axis ? column : row];
    let found: Cell | undefined;
    this.#cells.walk(
      axis ? [row, from, row, to] : [from, column, to, column],
      (...cell) => {
        if (this.isHidden(axis, cell[axis]) || !this.#isFilled(cell)) return false;
        found = cell;
        return true;
      },
      { byColumns: !axis, backwards: step < 0 },
    );
    return found;
  }

  #isFilled([row, column]: Cell): boolean {
    return this.#cells.kindAt(row, column) > CellKind.Blank || !!this.#cells.formulaAt(row, column);
  }
}

function countOf(axis: 0 | 1): number {
  return axis ? MAX_COLUMNS : MAX_ROWS;
}
