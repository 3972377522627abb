import { type EditInstruction, SheetOp } from "@zorvy/instructions";
import type { RangePath } from "@zorvy/ranges";
import { cutAfterStep, sizeOf } from "@zorvy/spreadsheet-editor/shared";
import { isEqual } from "@zorvy/utils";
import type { SharedChange } from "../SharedCommandManager.ts";

/**
 * Cells that others have deleted, or sorted apart, while the user had something in mind for them: they were cut, or selected. Whoever takes
 * that back brings them back to him.
 */
export class LostCells {
  private constructor(
    /** As it was before that. */
    private readonly paths: readonly RangePath[],
    private readonly step: EditInstruction,
    private readonly edit: string,
  ) {}

  /** Nothing if only some of several ranges are lost. */
  static by({ reasons }: SharedChange, cells: readonly RangePath[]): LostCells | undefined {
    let paths = cells;
    for (const { bundle, mark } of reasons) {
      for (const step of bundle) {
        const after = followed(paths, [step]);
        if (!after.length) return mark && new LostCells(paths, step, mark.id);
        if (after.length < paths.length) return undefined;
        paths = after;
      }
    }
    return undefined;
  }

  /** Where they are again behind a change, if that brings them back. */
  after({ reasons }: SharedChange): readonly RangePath[] | undefined {
    if (!reasons.some(({ mark }) => mark?.takesBack?.includes(this.edit))) return undefined;
    const steps = reasons.flatMap(({ bundle }) => bundle);
    const at = steps.findIndex((step) => isReverse(step, this.step));
    if (at < 0) return undefined;
    const [from, to] = [this.step, steps[at]!].map(cornerOf);
    const moved = this.paths.map(([sheet, top, left, bottom, right]): RangePath => {
      const [on, down, aside] = to!.map((place, index) => place - from![index]!) as [number, number, number];
      return [sheet + on, top + down, left + aside, bottom + down, right + aside];
    });
    const paths = followed(moved, steps.slice(at + 1));
    return paths.length === moved.length ? paths : undefined;
  }
}

function followed(paths: readonly RangePath[], steps: readonly EditInstruction[]): RangePath[] {
  return paths.flatMap((path) => {
    const after = steps.reduce<RangePath | undefined>((at, step) => at && cutAfterStep(at, step), path);
    return after ? [after] : [];
  });
}

const REVERSED: Partial<Record<EditInstruction["t"], EditInstruction["t"]>> = {
  [SheetOp.DeleteCells]: SheetOp.InsertCells,
  [SheetOp.DeleteWorksheet]: SheetOp.AddWorksheet,
  [SheetOp.UpdateCells]: SheetOp.UpdateCells,
};

function isReverse(step: EditInstruction, lost: EditInstruction): boolean {
  if (step.t !== REVERSED[lost.t]) return false;
  const isOther = step.t === SheetOp.UpdateCells && !step.movedRows;
  return !isOther && (lost.path.length < 5 || isEqual(sizeOf(step.path as RangePath), sizeOf(lost.path as RangePath)));
}

/** Where its cells begin: the sheet, the row and the column. */
function cornerOf({ path }: EditInstruction): readonly number[] {
  return [0, 1, 2].map((index) => Number(path[index] ?? 0));
}
