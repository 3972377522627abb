import { type AppliedBundle, type EditInstruction, SheetNames, SheetOp } from "@zorvy/instructions";
import type { SheetContext } from "@zorvy/sheet-operations";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { type EditMark, editMarkOf } from "../rebasing/editMarks.ts";
import { omitIndexedListSteps } from "../rebasing/normalizeSteps.ts";
import { sheetNamesAfter } from "../rebasing/RemoteChanges.ts";
import { rebase } from "../rebasing/rebase.ts";
import { applyStored, type ReversibleSteps, reversibleStepsOf, runStored, type Steps } from "./applyStored.ts";
import { findDifferences } from "./findDifferences.ts";

interface LoggedEdit extends ReversibleSteps {
  readonly id: string | undefined;
}

interface TakenBack {
  readonly log: EditLog;
  readonly applied: AppliedBundle;
}

/** Maximum number of edits. Older ones can't be undone. */
const MOST = 1000;

/**
 * The edits that have led to a workbook, oldest first, by all users. Undone edits are removed, and later ones changed
 * as if these had never been made. So the workbook is back in its first state once all users have undone everything, in
 * any order. Exception: a formula that was written while another user deleted the cells that it refers to has lost this
 * reference for good.
 */
export class EditLog {
  static readonly empty = new EditLog([]);

  private constructor(private readonly edits: readonly LoggedEdit[]) {}

  has(id: string): boolean {
    return this.edits.some((edit) => edit.id === id);
  }

  with({ id }: EditMark, ways: ReversibleSteps): EditLog {
    const said = (steps: Steps) => (id ? steps : steps.filter((step) => !isResult(step)));
    const edit = { id, steps: said(ways.steps), back: said(ways.back) };
    return edit.steps.length ? new EditLog([...this.edits, edit].slice(-MOST)) : this;
  }

  /** Adds an edit of another user, which may undo earlier ones. */
  follow(host: SheetContext, before: SpreadsheetModel, applied: AppliedBundle): EditLog {
    const mark = editMarkOf(applied.cmd.bundle) ?? {};
    const taken = mark.takesBack && this.without(host, before, mark.takesBack);
    return taken?.log ?? this.with(mark, reversibleStepsOf(before, applied));
  }

  /** Undoes edits. Returns `undefined` if edits of other users depend on them. */
  without(host: SheetContext, model: SpreadsheetModel, ids: readonly string[]): TakenBack | undefined {
    let log: EditLog = this;
    const path: AppliedBundle[] = [];
    for (const id of ids) {
      const taken = log.#withoutOne(host, path.at(-1)?.model ?? model, id);
      if (!taken) return undefined;
      log = taken.log;
      path.push(taken.applied);
    }
    const applied = {
      model: path.at(-1)?.model ?? model,
      cmd: { bundle: path.flatMap(({ cmd }) => cmd.bundle) },
      rollback: { bundle: path.toReversed().flatMap(({ rollback }) => rollback.bundle) },
    };
    return { log, applied };
  }

  /** Reverts the workbook to the state before the edit, and reapplies the later ones from there. */
  #withoutOne(host: SheetContext, model: SpreadsheetModel, id: string): TakenBack | undefined {
    const at = this.edits.findIndex((edit) => edit.id === id);
    const [edit, ...later] = at < 0 ? [] : this.edits.slice(at);
    if (!edit) return undefined;
    const edits = this.edits.slice(0, at);
    if (!later.length) {
      const applied = applyStored(host, model, edit.back);
      return applied && { log: new EditLog(edits), applied };
    }

    const states = [model];
    for (const { back } of [edit, ...later].toReversed()) {
      const earlier = runStored(host, states[0]!, omitIndexedListSteps(back));
      if (!earlier) return undefined;
      states.unshift(earlier.model);
    }
    let [now] = states as [SpreadsheetModel];
    // The instructions that revert the edit, rebased on more and more of the later ones.
    let back = omitIndexedListSteps(edit.back);
    for (const [index, { id, steps }] of later.entries()) {
      const moved = moveOver(back, steps, states[index + 1]!);
      const applied = moved && applyStored(host, now, moved.steps);
      if (!applied) return undefined;
      edits.push({ id, ...reversibleStepsOf(now, applied) });
      back = moved.back;
      now = applied.model;
    }
    const applied = applyStored(host, model, back, (reached) => findDifferences(reached, now));
    return applied && { log: new EditLog(edits), applied };
  }
}

function isResult({ t, sideEffect }: EditInstruction): boolean {
  return t === SheetOp.UpdateCells && !!sideEffect;
}

/**
 * Swaps the reversal of an edit with a later edit, by rebasing each on the other. Returns `undefined` if that would
 * lose content.
 */
function moveOver(back: Steps, later: Steps, before: SpreadsheetModel): { back: Steps; steps: Steps } | undefined {
  let { names } = SheetNames.of(before);
  const steps: EditInstruction[] = [];
  for (const step of omitIndexedListSteps(later)) {
    const both = rebase(back, { steps: [step], names }, true);
    if (!both || (!both.reason.steps.length && !step.sideEffect)) return undefined;
    back = both.own;
    steps.push(...both.reason.steps);
    names = sheetNamesAfter(names, step);
  }
  return { back, steps };
}
