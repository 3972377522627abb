import {
  type AppliedBundle,
  copyInstructionCells,
  type EditInstruction,
  expandSharedFormulas,
  formulaTextAt,
  SheetNames,
  SheetOp,
} from "@zorvy/instructions";
import type { SheetContext } from "@zorvy/sheet-operations";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { isMergesOnly } from "../rebasing/afterShift.ts";
import { type EditMark, markOf, newMark, withMark } from "../rebasing/editMarks.ts";
import { namesAfter, type Reason } from "../rebasing/Reason.ts";
import { reasonWithout, rebase } from "../rebasing/rebase.ts";
import { besideLists, spellOut } from "../rebasing/spellOut.ts";
import { applyKept, nothingOn, type Ways, waysOf } from "./applyKept.ts";
import type { EditLog } from "./EditLog.ts";
import type { KeptInstruction } from "./KeptInstruction.ts";

/** The result of rebasing an own edit on those of other users. */
export interface MadeAgain extends AppliedBundle, Ways {
  readonly log: EditLog;
  /** The edits of other users before the own edit. */
  readonly inFront: Reason;
  /** The same edits, rebased on the own one. */
  readonly behind: Reason;
}

/** An edit of this user, rebased on the edits of other users so far. */
export class OwnEdit {
  readonly mark: EditMark;
  applied: AppliedBundle;
  #ways: Ways;

  constructor(before: SpreadsheetModel, applied: AppliedBundle, mark: EditMark = newMark()) {
    this.mark = markOf(applied.cmd.bundle) ?? mark;
    this.#ways = waysOf(before, applied);
    this.applied = withMark(applied, this.mark);
  }

  get ways(): Ways {
    return this.#ways;
  }

  /**
   * Reapplies the edit to a workbook with the changes `reason` of other users. The result is empty if that isn't
   * possible.
   */
  makeAgain(host: SheetContext, model: SpreadsheetModel, log: EditLog, reason: Reason): MadeAgain {
    const { id, takesBack } = this.mark;
    const { steps } = this.#ways;
    const both = rebase(steps, reason, !!takesBack);
    const taken = takesBack ? log.without(host, model, takesBack) : undefined;
    const own = id ? both?.own : both?.own.map((step) => withCurrentResults(model, step));
    const applied = takesBack ? taken?.applied : own && applyKept(host, model, own);
    if (!applied) {
      const nothing = { ...nothingOn(model), steps: [], back: [] };
      return { ...nothing, log, inFront: reason, behind: reasonWithout(steps, reason) };
    }
    const ways = waysOf(model, applied);
    const made = { ...withMark(applied, this.mark), ...ways, log: taken?.log ?? log.with(this.mark, ways) };
    const behind = both?.reason ?? reasonWithout(steps, reason);
    return { ...made, inFront: reason, behind: withNamesOf(applied.model, behind) };
  }

  become(made: MadeAgain): void {
    this.applied = made;
    this.#ways = { steps: made.steps, back: made.back };
  }
}

/** Drops results of formulas that have changed since they were calculated. */
function withCurrentResults(model: SpreadsheetModel, step: KeptInstruction): KeptInstruction {
  const now = step.t === SheetOp.UpdateCells && !isMergesOnly(step) && model.worksheet[step.path[0]]?.sheetData;
  if (!now) return step;
  const cells = expandSharedFormulas(copyInstructionCells(step.rows));
  copyInstructionCells(cells).walkFormulas((row, col, { v_ }) => {
    if (v_ && v_ !== formulaTextAt(now, row, col)) cells.setCell(row, col, undefined);
  });
  return { ...step, rows: cells };
}

/** Formulas that are rebased on an edit must use the current names of its sheets. */
function withNamesOf(model: SpreadsheetModel, { steps, names }: Reason): Reason {
  const known = steps.reduce(namesAfter, names);
  const renamings = SheetNames.of(model).names.flatMap((v, sheet): EditInstruction[] =>
    v === known[sheet]
      ? []
      : [{ t: SheetOp.UpdateElement, path: ["workbook", "sheets", "sheet", sheet], prop: "name", v }],
  );
  return { steps: [...steps, ...renamings], names };
}

/** Returns the changes of other users, on which edits are rebased. */
export function reasonOf(model: SpreadsheetModel, bundle: readonly EditInstruction[]): Reason {
  return { steps: besideLists(spellOut(model, bundle)), names: SheetNames.of(model).names };
}
