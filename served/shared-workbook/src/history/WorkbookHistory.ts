import type { EditInstruction } from "@zorvy/instructions";
import { action, EditHistory, observable } from "@zorvy/signals";
import type { Result } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { type Reason, reasonOf } from "../rebasing/Reason.ts";
import { idOf } from "./editMark.ts";
import { FormerStates, type PathStep } from "./FormerStates.ts";
import { UnconfirmedEdit } from "./UnconfirmedEdit.ts";
import type { AppliedEdit, WorkbookEdit } from "./WorkbookEdit.ts";

/** The steps of a workbook that can be undone and redone. One that can't for now keeps its place, and leaves the user all others. */
export class WorkbookHistory extends EditHistory<WorkbookEdit, Reason> {
  /** Those of which the user has heard that they can't, since he last edited the workbook. */
  #told = new WeakSet<WorkbookEdit>();
  /** The way in which he has heard that of every step that is left. Only other users can change it. */
  @observable.ref accessor #stuck: "undo" | "redo" | undefined;

  /** Nobody needs that before other users edit the workbook. */
  #former: FormerStates | undefined;

  override get canUndo(): boolean {
    return super.canUndo && this.#stuck !== "undo";
  }

  override get canRedo(): boolean {
    return super.canRedo && this.#stuck !== "redo";
  }

  @action override add(edit: WorkbookEdit, forceGroup?: boolean): void {
    this.#former?.add(edit.edits, edit.rollback);
    this.#told = new WeakSet();
    this.#stuck = undefined;
    super.add(edit, forceGroup);
  }

  /** Other users have led to another workbook. What the bundle does to that includes own edits that were made again. */
  @action follow(reasons: readonly Reason[], path: readonly PathStep[]): void {
    this.#former ??= this.#statesOfOwn();
    let theirs = reasons;
    for (let [step] = this.entriesTo("redo"); step; [step] = this.entriesTo("redo")) {
      const before = step.stay(theirs);
      if (!before) break;
      theirs = before;
      this.#stuck = undefined;
      this.#told.add(step);
      this.redo(() => {});
    }
    for (const reason of theirs) this.transform(reason);
    this.#former.follow(path);
  }

  /** The states that will be known once this has come of other users' edits, and of own ones that are made again behind these. */
  statesBehind(path: readonly PathStep[]): FormerStates {
    this.#former ??= this.#statesOfOwn();
    const states = this.#former.branch();
    states.follow(path);
    return states;
  }

  @action override resetState(): void {
    super.resetState();
    this.#former = undefined;
  }

  @action override transform(remote: Reason): void {
    this.#stuck = undefined;
    super.transform(remote);
    if (this.entries.some(({ isGone }) => isGone)) this.forget(({ isGone }) => isGone);
  }

  /**
   * Undoes the next step, or redoes one. Returns what has come of it, and nothing if there is no such step. The user has to be told of
   * one that can't be had. From then on it is tried first each time, and the next one beyond it is taken as long as that is in vain.
   */
  @action replay(way: "undo" | "redo", model: SpreadsheetModel): Result<AppliedEdit, Error> | undefined {
    if (!(way === "undo" ? this.canUndo : this.canRedo)) return undefined;
    const steps = this.entriesTo(way);
    const restore = steps.map((step) => step.remember());
    let refusal: Result<AppliedEdit, Error> | undefined;
    for (const [at, step] of steps.entries()) {
      const { edits } = step;
      let result = step.takeBack(model, this.#former);
      if (result.ok && !result.payload.refused) {
        for (const restoreOther of restore.toSpliced(at, 1)) restoreOther();
        if (!at || this.#passOver(steps.slice(0, at), way, model, result.payload)) {
          this.#former?.takeBack(edits, idOf(result.payload), result.payload.rollback);
          this.#told.delete(step);
          this.#stuck = undefined;
          this[way](() => {});
          return result;
        }
        for (const restoreStep of restore) restoreStep();
        for (const staying of steps.slice(0, at).keys()) stay(steps, staying, model);
        result = step.refuse(model);
      }
      refusal ??= result;
      if (!this.#told.has(step)) {
        refusal = result;
        this.#told.add(step);
        break;
      }
      stay(steps, at, model);
    }
    for (const restoreStep of restore) restoreStep();
    if (steps.every((step) => this.#told.has(step))) this.#stuck = way;
    return refusal;
  }

  #statesOfOwn(): FormerStates {
    const states = new FormerStates();
    for (const edit of this.entriesTo("undo").reverse()) states.add(edit.edits, edit.rollback);
    return states;
  }

  /**
   * Steps that stay would have come before the one that was taken now. They come after it from now on, unless that would make one of them
   * impossible for good.
   */
  #passOver(
    staying: readonly WorkbookEdit[],
    way: "undo" | "redo",
    model: SpreadsheetModel,
    taken: AppliedEdit,
  ): boolean {
    const { asJson } = new UnconfirmedEdit(model, taken);
    let carried: Reason | undefined = reasonOf(model, { bundle: asJson as readonly EditInstruction[] });
    for (const step of staying) {
      carried = step.moveBelow(carried);
      if (!carried) return false;
    }
    this.bringForward(way, staying.length);
    return true;
  }
}

/** Lets a step count as there for good for those beyond it. */
function stay(steps: readonly WorkbookEdit[], at: number, model: SpreadsheetModel): void {
  const step = steps[at]!;
  steps.slice(at + 1).reduce((carried, next) => next.comeBefore(step, carried), step.asLasting(model));
}
