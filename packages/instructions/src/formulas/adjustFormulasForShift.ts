/*
 * Turns a shift of cells into the motions of references and formula cells, forward and back, and
 * lets a `FormulaMover` apply them to the draft's formulas before the cells move.
 */
import {
  type CellShift,
  isWholeColumns,
  rangeOf,
  rangeTransformForCellShift,
  reverseShift,
  transformRangeForLineMove,
} from "@zorvy/ranges";
import type { WorkbookDraft } from "@zorvy/workbook";
import type { EditInstruction, ShiftCells } from "../instruction/EditInstruction.ts";
import type { SheetOp } from "../instruction/SheetOp.ts";
import { type CellMotion, FormulaMover, keepRange } from "./FormulaMover.ts";
import { SheetNames } from "./moveReferences.ts";

type Shift = CellShift & Pick<ShiftCells<typeof SheetOp.InsertCells>, "options">;

/**
 * Adjusts all formulas for a shift that is about to be executed. Returns the instructions that must follow the reverse
 * shift.
 */
export function adjustFormulasForShift(draft: WorkbookDraft, shift: Shift): EditInstruction[] {
  const { skipFormulasTransform, rowsColumnsMoveData } = shift.options ?? {};
  // When rows or columns are moved, the reverse shift is taken to leave references alone, so
  // formulas whose references change are saved for the rollback.
  const options = { skipFormulasTransform: skipFormulasTransform || !!rowsColumnsMoveData };
  const back = cellMotionOf({ ...reverseShift(shift), options });
  return new FormulaMover(SheetNames.of(draft.model), cellMotionOf(shift), back).moveAll(draft, [shift.path[0]]);
}

export function cellMotionOf(shift: Shift): CellMotion {
  const { skipFormulasTransform, rowsColumnsMoveData: move } = shift.options ?? {};
  const cells = rangeTransformForCellShift(shift);
  if (move) return { cells, references: (path) => transformRangeForLineMove(path, move) };
  // In a shift of whole columns no cell changes its row, so the result for one row can be reused
  // in others.
  const keepsRows = isWholeColumns(rangeOf(shift.path));
  return { cells, references: skipFormulasTransform ? keepRange : cells, keepsRows };
}
