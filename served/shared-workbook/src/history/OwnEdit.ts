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

/** What has come of an own edit behind those of others. */
export interface MadeAgain extends AppliedBundle, Ways {
  readonly log: EditLog;
  /** What others have done, as it is in front of the edit. */
  readonly inFront: Reason;
  /** The same behind it. */
  readonly behind: Reason;
}

/** An edit of this page's user, as it is by now behind what others have done. */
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
   * Makes the edit on a workbook to which others have led from the one that it was made for, where that can be done.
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

/** Results count only for formulas that are still what these were worked out from. */
function withCurrentResults(model: SpreadsheetModel, step: KeptInstruction): KeptInstruction {
  const now = step.t === SheetOp.UpdateCells && !isMergesOnly(step) && model.worksheet[step.path[0]]?.sheetData;
  if (!now) return step;
  const cells = expandSharedFormulas(copyInstructionCells(step.rows));
  copyInstructionCells(cells).walkFormulas((row, col, { v_ }) => {
    if (v_ && v_ !== formulaTextAt(now, row, col)) cells.setCell(row, col, undefined);
  });
  return { ...step, rows: cells };
}

/** Formulas that are written behind an edit name its sheets as these are called now. */
function withNamesOf(model: SpreadsheetModel, { steps, names }: Reason): Reason {
  const known = steps.reduce(namesAfter, names);
  const renamings = SheetNames.of(model).names.flatMap((v, sheet): EditInstruction[] =>
    v === known[sheet]
      ? []
      : [{ t: SheetOp.UpdateElement, path: ["workbook", "sheets", "sheet", sheet], prop: "name", v }],
  );
  return { steps: [...steps, ...renamings], names };
}

/** What others have done to a workbook, for edits that were made without that. */
export function reasonOf(model: SpreadsheetModel, bundle: readonly EditInstruction[]): Reason {
  return { steps: besideLists(spellOut(model, bundle)), names: SheetNames.of(model).names };
}
