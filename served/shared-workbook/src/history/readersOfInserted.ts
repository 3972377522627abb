import { formulaTextAt, looseCellsOf, SheetNames, SheetOp } from "@zorvy/instructions";
import { CellStore } from "@zorvy/workbook";
import { insertedBy, readsInserted } from "../rebasing/insertedCells.ts";
import type { Reason } from "../rebasing/Reason.ts";
import { isAmong } from "../rebasing/shiftOverShift.ts";
import { applyKept } from "./applyKept.ts";
import type { KeptInstruction } from "./namedItems.ts";

/**
 * Lets steps that insert cells among others that a user deletes at that moment say which formulas read these. A range that has lost its
 * first or last cells doesn't tell any more that the new ones belong to it.
 */
export function withReaders(
  steps: readonly KeptInstruction[],
  { bundle, getMade }: Reason,
): readonly KeptInstruction[] {
  const deletions = bundle.flatMap((step) => (step.t === SheetOp.DeleteCells ? step : []));
  if (!deletions.length || steps.some(({ t }) => t === SheetOp.DeleteCells)) return steps;
  const inserted = insertedBy(steps, (step) => deletions.some((deletion) => isAmong(step, deletion)));
  const theirs = inserted.length ? getMade?.() : undefined;
  const own = theirs && applyKept(theirs.before, steps, true);
  if (!own?.ok) return steps;
  const { model } = own.payload;
  const sheets = SheetNames.of(model);
  const readers = model.worksheet.flatMap((worksheet, sheet): KeptInstruction[] => {
    const rows = new CellStore();
    const cells = worksheet?.sheetData;
    const loose = cells && looseCellsOf(cells);
    cells?.walkFormulas((row, col) => {
      const isReader = readsInserted(formulaTextAt(cells, row, col) ?? "", sheet, sheets, inserted);
      if (isReader) rows.setCell(row, col, loose!.cell(row, col));
    });
    const area = rows.usedArea;
    const asRestored = { sparse: true, sideEffect: true, rollback: true } as const;
    return area ? [{ t: SheetOp.UpdateCells, path: [sheet, ...area], rows, ...asRestored }] : [];
  });
  return readers.length ? [...steps, ...readers] : steps;
}
