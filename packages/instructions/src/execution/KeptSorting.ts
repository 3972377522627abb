import { limitRangeToGrid, MAX_COLUMNS, rangeOf } from "@zorvy/ranges";
import { CellKind, CellStore, type Cells, type FormulaNode, type SpreadsheetModel } from "@zorvy/workbook";
import { copyInstructionCells } from "../instruction/copyInstructionCells.ts";
import type { EditInstruction, UpdateCells } from "../instruction/EditInstruction.ts";
import { SheetOp } from "../instruction/SheetOp.ts";

/** A `KeptSorting` without methods. Can be sent as JSON. */
export interface StoredSorting {
  readonly step: Omit<UpdateCells, "rows" | "movedRows">;
  /** Pairs of rows: previous and new position. */
  readonly order: Int32Array | readonly number[];
  /** The formulas that differ from those previously in the same cells, by `row * MAX_COLUMNS + column`. */
  readonly formulas: readonly (readonly [place: number, formula: FormulaNode | null])[];
}

/**
 * An instruction that sorts rows, without its cells. As these are in the workbook that it will be applied to, only the
 * order is stored, and the formulas that change.
 */
export class KeptSorting {
  constructor(readonly stored: StoredSorting) {}

  /**
   * Returns `undefined` for other instructions, and for those that also change cells. `model` is the workbook that the
   * instruction will be applied to.
   */
  static of(instruction: EditInstruction, model: SpreadsheetModel): KeptSorting | undefined {
    if (instruction.t !== SheetOp.UpdateCells || !instruction.movedRows || instruction.sparse) return undefined;
    const { rows, movedRows, ...step } = instruction;
    const area = limitRangeToGrid(rangeOf(step.path));
    const [before, after] = [model.worksheet[step.path[0]]!.sheetData.slice(area), copyInstructionCells(rows)];
    const right = Math.max(before.usedArea?.[3] ?? -1, after.usedArea?.[3] ?? -1);
    for (let col = area[1]; col <= right; col++)
      for (const [from, to] of movedRows) if (!hasMoved(before, from, after, to, col)) return undefined;
    const formulas = new Map<number, FormulaNode | null>();
    const note = (row: number, col: number) => {
      const formula = after.formulaAt(row, col);
      if (before.formulaAt(row, col) !== formula) formulas.set(row * MAX_COLUMNS + col, formula ?? null);
    };
    after.walkFormulas(note);
    before.walkFormulas(note);
    return new KeptSorting({ step, order: Int32Array.from(movedRows.flat()), formulas: [...formulas] });
  }

  toJSON(): StoredSorting {
    return { ...this.stored, order: [...this.stored.order] };
  }

  /** Returns the original instruction with its cells. */
  restore({ worksheet }: SpreadsheetModel): UpdateCells {
    const { step, order } = this.stored;
    const formulas = new Map(this.stored.formulas);
    const area = limitRangeToGrid(rangeOf(step.path));
    const source = worksheet[step.path[0]]!.sheetData.slice(area);
    const rows = CellStore.fork(source);
    const movedRows = Array.from(
      { length: order.length / 2 },
      (_, at) => [order[2 * at]!, order[2 * at + 1]!] as const,
    );
    const right = Math.min(area[3], source.usedArea?.[3] ?? -1);
    for (let col = area[1]; col <= right; col++) {
      for (const [from, to] of movedRows) {
        if (from === to) continue;
        rows.copyCell(to, col, source, from);
        const other = formulas.get(to * MAX_COLUMNS + col);
        const formula = other === undefined ? source.formulaAt(to, col) : (other ?? undefined);
        if (formula !== rows.formulaAt(to, col)) rows.setFormula(to, col, formula);
      }
    }
    return { ...step, rows, movedRows };
  }
}

/** Whether a cell has the same value and format as the one in another row and the same column of another store. */
function hasMoved(before: Cells, from: number, after: Cells, to: number, col: number): boolean {
  const kind = before.kindAt(from, col);
  return (
    kind === after.kindAt(to, col) &&
    before.numberAt(from, col) === after.numberAt(to, col) &&
    before.styleAt(from, col) === after.styleAt(to, col) &&
    // Only these kinds have their own text, which takes longer to read.
    (kind <= CellKind.SharedString || before.textAt(from, col) === after.textAt(to, col))
  );
}
