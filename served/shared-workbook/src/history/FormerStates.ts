import {
  type AppliedBundle,
  applyBundle,
  cellsOf,
  changesMerges,
  type EditInstruction,
  type EditMark,
  type InstructionCommand,
  indexedListAt,
  SheetOp,
} from "@zorvy/instructions";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { withoutDetours } from "./withoutDetours.ts";

/** So many steps back a state can be had again. */
const REMEMBERED = 200;

interface Step {
  /** The edits that stand since, or no longer do. */
  readonly changed: readonly string[];
  readonly rollback: InstructionCommand;
}

/** An edit that is made on the way to a workbook with other users' edits, or taken away for a while. */
export interface PathStep {
  /** What the edit says of itself. */
  readonly mark: EditMark | undefined;
  readonly cmd: InstructionCommand;
  readonly rollback: InstructionCommand;
}

/** The way back to the states in which a workbook was. Each is known by the edits that stood then. */
export class FormerStates {
  #steps: readonly Step[] = [];
  /** What has changed with undo and redo, and with other users' edits, by their ids. */
  readonly #changedBy = new Map<string, readonly string[]>();
  /** Other users' edits that have only written values. These have moved nothing, and make no other state of the places. */
  readonly #plain = new Set<string>();

  /** The same states, for other users' edits that may still be followed in another way. */
  branch(): FormerStates {
    const states = new FormerStates();
    states.#steps = this.#steps;
    for (const [id, changed] of this.#changedBy) states.#changedBy.set(id, changed);
    for (const id of this.#plain) states.#plain.add(id);
    return states;
  }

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

  /** Other users have edited the workbook. Own edits that they didn't know of have been taken away for that, and made again. */
  follow(path: readonly PathStep[]): void {
    for (const { mark, cmd, rollback } of path) {
      const isPlain = [...cmd.bundle, ...rollback.bundle].every(writesValues);
      if (!mark?.id) {
        // Nobody takes back an edit without an id, so it stands from now on.
        this.add(cmd.bundle.length && !isPlain ? [crypto.randomUUID()] : [], rollback);
        continue;
      }
      const changed = mark.takesBack ? this.#changedIn(mark.takesBack) : [mark.id];
      // An edit that is made again may also move something then.
      if (isPlain && !mark.takesBack && !mark.withheld) this.#plain.add(mark.id);
      else this.#plain.delete(mark.id);
      this.#changedBy.set(mark.id, changed);
      this.add(changed, rollback);
    }
  }

  /** Leads to the workbook as it was when just those edits stood that will once these are taken back. Nothing if it never was in that state. */
  leadBack(edits: readonly string[], model: SpreadsheetModel): AppliedBundle | undefined {
    return this.#goBack(this.#changedIn(edits), () => true, model);
  }

  /** The workbook in that state, or in one that differs from it only in what other users have written since or before. */
  having(edits: readonly string[], model: SpreadsheetModel): SpreadsheetModel | undefined {
    const isMoving = (id: string) => !this.#plain.has(id);
    const state = this.leadBack(edits, model) ?? this.#goBack(this.#changedIn(edits).filter(isMoving), isMoving, model);
    return state?.model;
  }

  /** Goes back to before the step that has led away from the state that differs in these edits from this one, and in no others that count. */
  #goBack(
    open: readonly string[],
    counts: (id: string) => boolean,
    model: SpreadsheetModel,
  ): AppliedBundle | undefined {
    const at = this.#steps.findLastIndex(({ changed }) => {
      open = difference(open, changed.filter(counts));
      return !open.length;
    });
    if (at < 0) return undefined;
    const rollbacks = this.#steps.slice(at).reverse();
    const way = rollbacks.flatMap(({ rollback }) => rollback.bundle);
    const result = applyBundle(model, { bundle: withoutDetours(model, way) });
    return result.ok ? result.payload : undefined;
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
