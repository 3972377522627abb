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
import { type EditMark, editMarkOf, newEditMark, withMark } from "../rebasing/editMarks.ts";
import { normalizeSteps, omitIndexedListSteps } from "../rebasing/normalizeSteps.ts";
import { type RemoteChanges, sheetNamesAfter } from "../rebasing/RemoteChanges.ts";
import { rebase, remoteChangesWithout } from "../rebasing/rebase.ts";
import { isMergesOnly } from "../rebasing/rebaseOnShift.ts";
import { applyStored, emptyEditOf, type ReversibleSteps, reversibleStepsOf } from "./applyStored.ts";
import type { EditLog } from "./EditLog.ts";
import type { StoredInstruction } from "./StoredInstruction.ts";

/** The result of rebasing an own edit on those of other users. */
export interface RebasedEdit extends AppliedBundle, ReversibleSteps {
  readonly log: EditLog;
  /** The edits of other users before the own edit. */
  readonly inFront: RemoteChanges;
  /** The same edits, rebased on the own one. */
  readonly behind: RemoteChanges;
}

/** An edit of this user. It is rebased when edits of other users arrive. */
export class OwnEdit {
  readonly mark: EditMark;
  applied: AppliedBundle;
  #ways: ReversibleSteps;

  constructor(before: SpreadsheetModel, applied: AppliedBundle, mark: EditMark = newEditMark()) {
    this.mark = editMarkOf(applied.cmd.bundle) ?? mark;
    this.#ways = reversibleStepsOf(before, applied);
    this.applied = withMark(applied, this.mark);
  }

  get ways(): ReversibleSteps {
    return this.#ways;
  }

  /** Reapplies the edit after `reason`, the changes of other users. The result is empty if that isn't possible. */
  rebase(host: SheetContext, model: SpreadsheetModel, log: EditLog, reason: RemoteChanges): RebasedEdit {
    const { id, takesBack } = this.mark;
    const { steps } = this.#ways;
    const both = rebase(steps, reason, !!takesBack);
    const taken = takesBack ? log.without(host, model, takesBack) : undefined;
    const own = id ? both?.own : both?.own.map((step) => withCurrentResults(model, step));
    const applied = takesBack ? taken?.applied : own && applyStored(host, model, own);
    if (!applied) {
      const nothing = { ...emptyEditOf(model), steps: [], back: [] };
      return { ...nothing, log, inFront: reason, behind: remoteChangesWithout(steps, reason) };
    }
    const ways = reversibleStepsOf(model, applied);
    const made = { ...withMark(applied, this.mark), ...ways, log: taken?.log ?? log.with(this.mark, ways) };
    const behind = both?.reason ?? remoteChangesWithout(steps, reason);
    return { ...made, inFront: reason, behind: withNamesOf(applied.model, behind) };
  }

  replaceBy(made: RebasedEdit): void {
    this.applied = made;
    this.#ways = { steps: made.steps, back: made.back };
  }
}

/** Drops results of formulas that have changed since they were calculated. */
function withCurrentResults(model: SpreadsheetModel, step: StoredInstruction): StoredInstruction {
  const now = step.t === SheetOp.UpdateCells && !isMergesOnly(step) && model.worksheet[step.path[0]]?.sheetData;
  if (!now) return step;
  const cells = expandSharedFormulas(copyInstructionCells(step.rows));
  copyInstructionCells(cells).walkFormulas((row, col, { v_ }) => {
    if (v_ && v_ !== formulaTextAt(now, row, col)) cells.setCell(row, col, undefined);
  });
  return { ...step, rows: cells };
}

/** Formulas that are rebased on an edit must use the current names of its sheets. */
function withNamesOf(model: SpreadsheetModel, { steps, names }: RemoteChanges): RemoteChanges {
  const known = steps.reduce(sheetNamesAfter, names);
  const renamings = SheetNames.of(model).names.flatMap((v, sheet): EditInstruction[] =>
    v === known[sheet]
      ? []
      : [{ t: SheetOp.UpdateElement, path: ["workbook", "sheets", "sheet", sheet], prop: "name", v }],
  );
  return { steps: [...steps, ...renamings], names };
}

/** Returns the changes of other users, on which edits are rebased. */
export function remoteChangesOf(model: SpreadsheetModel, bundle: readonly EditInstruction[]): RemoteChanges {
  return { steps: omitIndexedListSteps(normalizeSteps(model, bundle)), names: SheetNames.of(model).names };
}
