import type { SpreadsheetModel } from "@zorvy/workbook";
import { type AppliedBundle, applyBundle } from "../execution/applyBundle.ts";
import { cellsOf } from "../instruction/cellsOf.ts";
import { changesMerges } from "../instruction/changesMerges.ts";
import type { EditInstruction, EditMark, InstructionCommand } from "../instruction/EditInstruction.ts";
import { indexedListAt } from "../instruction/indexedLists.ts";
import { SheetOp } from "../instruction/SheetOp.ts";

/** So many steps back a state can be had again. */
const REMEMBERED = 100;

type Made = Pick<AppliedBundle, "cmd" | "rollback">;

interface Step {
  /** The edits that stand since, or no longer do. */
  readonly changed: readonly string[];
  readonly rollback: InstructionCommand;
}

/** The way back to the states in which a workbook was, each known by the edits that stood then. */
export class FormerStates {
  #steps: readonly Step[] = [];
  /** What has changed with the edit of an id. */
  readonly #changedBy = new Map<string, readonly string[]>();

  /** Edits have just been made, undone or redone, and this is all that has come of it. */
  add(edits: readonly EditMark[], { cmd, rollback }: Made): void {
    const isPlain = [...cmd.bundle, ...rollback.bundle].every(writesValues);
    const changed = edits.flatMap(({ id, takesBack, withheld }) => {
      const own = takesBack ? this.#changedIn(takesBack) : isPlain && !withheld ? [] : [id];
      this.#changedBy.set(id, own);
      return own;
    });
    if (changed.length || !isPlain) this.#steps = [...this.#steps, { changed, rollback }].slice(-REMEMBERED);
  }

  /** The workbook as it was when just those edits stood that will once these are taken back. Nothing if there was no such state. */
  without(edits: readonly string[], model: SpreadsheetModel): SpreadsheetModel | undefined {
    const at = this.#find(edits);
    if (at < 0) return undefined;
    const back = this.#steps.slice(at).reverse();
    const former = back.reduce(
      (result, { rollback }) => (result.ok ? applyBundle(result.payload.model, rollback) : result),
      applyBundle(model, { bundle: [] }),
    );
    return former.ok ? former.payload.model : undefined;
  }

  #find(edits: readonly string[]): number {
    let open = this.#changedIn(edits);
    if (!open.length) return -1;
    return this.#steps.findLastIndex(({ changed }) => {
      open = difference(open, changed);
      return !open.length;
    });
  }

  #changedIn(edits: readonly string[]): readonly string[] {
    return edits.reduce<readonly string[]>((all, id) => difference(all, this.#changedBy.get(id) ?? [id]), []);
  }
}

/** What only one of them has. */
function difference(one: readonly string[], other: readonly string[]): readonly string[] {
  return [...one.filter((id) => !other.includes(id)), ...other.filter((id) => !one.includes(id))];
}

/** Whether a step says nothing that could follow cells. */
function writesValues(step: EditInstruction): boolean {
  if (step.sideEffect || step.t === SheetOp.UpdateRows || step.t === SheetOp.UpdateColumns) return true;
  if (step.t !== SheetOp.UpdateCells) return !!indexedListAt(step.path);
  if (step.cutOptions || step.cutBack || step.movedRows || changesMerges(step)) return false;
  let hasFormulas = false;
  cellsOf(step.rows).walkFormulas(() => {
    hasFormulas = true;
  });
  return !hasFormulas;
}
