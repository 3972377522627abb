/*
 * Answers the cell reads of a calculation from the formula table first and from the stored values
 * of the workbook last, so a result can be read before it is written back. Walks use the same
 * single-cell read, so they report formulas that need calculation in the same way. The flag for
 * previous results governs both these reports and the caching of derived values.
 */
import { MAX_COLUMNS, type Range } from "@zorvy/ranges";
import { itemInLargerArray } from "../formula/toOperand.ts";
import type { CellReader } from "../values/CellReader.ts";
import { FormulaError } from "../values/FormulaError.ts";
import type { Reference } from "../values/Reference.ts";
import type { Scalar } from "../values/Value.ts";
import type { WorkbookFormulas } from "./WorkbookFormulas.ts";

/** Reads the cells of a workbook with the latest results of their formulas. */
export class FormulaCells implements CellReader {
  /** Whether to read previous results of formulas that need calculation. */
  takesFormer = false;

  constructor(
    private readonly formulas: WorkbookFormulas,
    /** Called when a formula that needs calculation is read. If it returns, the previous result is used. */
    private readonly onDue: (formula: number) => void,
  ) {}

  valueAt(sheet: number, row: number, column: number): Scalar {
    const { table, facts } = this.formulas;
    const own = table.at(sheet, row, column);
    if (own >= 0) {
      if (table.isDirty[own] && !this.takesFormer) this.onDue(own);
      const value = table.valueOf(own);
      // The reason of an error concerns only its own cell.
      return value instanceof FormulaError && value.errorType ? FormulaError.of(value.code) : value;
    }
    const spiller = table.arrayFormulaAt(sheet, row, column);
    if (spiller >= 0) {
      if (table.isDirty[spiller] && !this.takesFormer) this.onDue(spiller);
      // Until the array is calculated, its value is undefined and the read falls through to the
      // stored value. Positions count from the top left cell: in a range starting at row 1, column
      // 1, the cell at row 3, column 1 has item (2, 0).
      const { value, range } = table.arrays.get(spiller)!;
      if (value) return itemInLargerArray(value, row - range[0], column - range[1]);
    }
    return table.isVacated(sheet, row, column) ? null : facts.storedValueAt(sheet, row, column);
  }

  walk(sheet: number, range: Range, visit: (value: Scalar, row: number, column: number) => boolean | void): void {
    const { table, facts, results } = this.formulas;
    const visitCell = (row: number, column: number) => {
      const value = this.valueAt(sheet, row, column);
      // Empty cells give false, so only the visitor's own result can end the walk.
      return value !== null && visit(value, row, column);
    };
    const cells = facts.model.worksheet[sheet]?.sheetData;
    if (results.arraysOn(sheet).size === 0) {
      cells?.walk(range, visitCell, { byColumns: range[1] === range[3] });
      return;
    }
    // A cell can be in the workbook, in an array or in both. The set keeps it once, and its
    // numbers sort row by row.
    const places = new Set<number>();
    const add = (row: number, column: number) => void places.add(row * MAX_COLUMNS + column);
    cells?.walk(range, add);
    table.walkCells(sheet, range, add);
    for (const place of [...places].sort((a, b) => a - b)) {
      if (visitCell(Math.floor(place / MAX_COLUMNS), place % MAX_COLUMNS)) return;
    }
  }

  lastCell(sheet: number): readonly [row: number, column: number] {
    const { table, facts, results } = this.formulas;
    const area = facts.model.worksheet[sheet]?.sheetData.usedArea;
    // An empty sheet gives -1 for both. Rows and columns grow separately: a used area ending at
    // (9, 2) and an array ending at (4, 6) give (9, 6).
    let [row, column] = area ? [area[2], area[3]] : [-1, -1];
    for (const formula of results.arraysOn(sheet)) {
      const range = table.filledBy(formula);
      [row, column] = [Math.max(row, range[2]), Math.max(column, range[3])];
    }
    return [row, column];
  }

  derived<Thing>(cells: Reference, make: (cells: Reference) => Thing): Thing {
    // Values derived from previous results must not be cached.
    return this.takesFormer ? make(cells) : this.formulas.graph.derived(cells, make);
  }
}
