import type { SpreadsheetModel } from "@zorvy/workbook";
import { type AppliedBundle, applyBundle } from "../execution/applyBundle.ts";
import { cellsOf } from "../instruction/cellsOf.ts";
import { changesMerges } from "../instruction/changesMerges.ts";
import type { EditInstruction, InstructionCommand } from "../instruction/EditInstruction.ts";
import { indexedListAt } from "../instruction/indexedLists.ts";
import { SheetOp } from "../instruction/SheetOp.ts";
import type { Reason } from "../rebasing/Reason.ts";

/** So many steps back a state can be had again. */
const REMEMBERED = 200;

interface Step {
  /** The edits that stand since, or no longer do. */
  readonly changed: readonly string[];
  readonly rollback: InstructionCommand;
}

/** The way back to the states in which a workbook was. Each is known by the edits that stood then. */
export class FormerStates {
  #steps: readonly Step[] = [];
  /** What has changed with undo and redo, and with others' edits, by their ids. */
  readonly #changedBy = new Map<string, readonly string[]>();

  /** The user has made edits of these ids. */
  add(changed: readonly string[], rollback: InstructionCommand): void {
    this.#steps = [...this.#steps, { changed, rollback }].slice(-REMEMBERED);
  }

  /** The user has undone or redone edits of these ids. */
  takeBack(edits: readonly string[], id: string, rollback: InstructionCommand): void {
    const changed = this.#changedIn(edits);
    this.#changedBy.set(id, changed);
    this.add(changed, rollback);
  }

  /** Others have edited the workbook. Who has only written values has moved nothing, and makes no other state of it. */
  follow(reasons: readonly Reason[], { cmd, rollback }: Pick<AppliedBundle, "cmd" | "rollback">): void {
    const isPlain = [...cmd.bundle, ...rollback.bundle].every(writesValues);
    const changed = reasons.flatMap(({ mark, bundle }) => {
      // Nobody takes back an edit without an id, so it stands from now on.
      if (!mark?.id) return bundle.length && !isPlain ? [crypto.randomUUID()] : [];
      const own = mark.takesBack ? this.#changedIn(mark.takesBack) : isPlain && !mark.withheld ? [] : [mark.id];
      this.#changedBy.set(mark.id, own);
      return own;
    });
    if (changed.length || !isPlain) this.add(changed, rollback);
  }

  /** The workbook as it was when just those edits stood that will once these are taken back. Nothing if it never was in that state. */
  without(edits: readonly string[], model: SpreadsheetModel): SpreadsheetModel | undefined {
    const at = this.#find(edits);
    if (at < 0) return undefined;
    let former = model;
    for (const { rollback } of this.#steps.slice(at).reverse()) {
      const result = applyBundle(former, rollback);
      if (!result.ok) return undefined;
      former = result.payload.model;
    }
    return former;
  }

  /** The step that has led away from that state. */
  #find(edits: readonly string[]): number {
    let open = this.#changedIn(edits);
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
