/*
 * Plays one client of a shared workbook, with a confirmed model and log, and unsent edits on top
 * that lead to the public model. Edits, undo and redo all end in one private method that queues
 * the edit and moves model and log on. Sending empties the queue and confirms the current state.
 * Receiving returns to the confirmed state, applies the foreign edits, and then rebases the unsent
 * ones in their order.
 */
import { applyBundle, type EditInstruction } from "@zorvy/instructions";
import { testHost } from "@zorvy/sheet-operations/testing";
import { unwrap } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { EditLog } from "../history/EditLog.ts";
import { OwnEdit, type RebasedEdit, remoteChangesOf } from "../history/OwnEdit.ts";
import { SharedHistory } from "../history/SharedHistory.ts";
import { editsIn } from "../rebasing/editMarks.ts";

type Bundle = readonly EditInstruction[];

/** One of several users of a workbook, whose edits are sent on request. */
export class SharingUser {
  readonly #history = new SharedHistory(testHost, 0);
  #confirmed: SpreadsheetModel;
  #confirmedLog = EditLog.empty;
  #unsent: OwnEdit[] = [];

  constructor(public model: SpreadsheetModel) {
    this.#confirmed = model;
  }

  edit(bundle: Bundle): void {
    const applied = unwrap(applyBundle(this.model, { bundle }), (error) => error);
    // A bundle of nothing but side effects is sent like any other, but gives no step to undo.
    const isResult = bundle.every(({ sideEffect }) => sideEffect);
    const edit = new OwnEdit(this.model, applied, isResult ? {} : undefined);
    if (!isResult) this.#history.add(this.#history.stepOf(edit));
    this.#history.finishGrouping();
    this.#take(edit, this.#history.log.with(edit.mark, edit.ways));
  }

  replay(way: "undo" | "redo"): void {
    for (const { edit, log } of this.#history.replay(way, this.model)) this.#take(edit, log);
  }

  /** Undoes all edits of the user, except for those that edits of other users depend on. */
  undoAll(): void {
    // It ends when an undo leaves the same model object behind.
    for (let before: SpreadsheetModel | undefined; before !== this.model; this.replay("undo")) before = this.model;
  }

  #take(edit: OwnEdit, log: EditLog): void {
    this.#unsent.push(edit);
    this.#history.log = log;
    this.model = edit.applied.model;
  }

  sendTo(others: readonly SharingUser[]): void {
    // The round trip through JSON keeps users from sharing objects.
    const bundles = this.#unsent
      .splice(0)
      .map(({ applied }) => JSON.parse(JSON.stringify(applied.cmd.bundle)) as Bundle);
    for (const other of others) other.#receive(bundles.flat());
    this.#confirmed = this.model;
    this.#confirmedLog = this.#history.log;
  }

  #receive(all: Bundle): void {
    let reason = remoteChangesOf(this.#confirmed, []);
    for (const bundle of editsIn(all)) {
      const applied = unwrap(applyBundle(this.#confirmed, { bundle }), (error) => error);
      // This must read the confirmed model before the edit moves it on.
      reason = { ...reason, steps: [...reason.steps, ...remoteChangesOf(this.#confirmed, bundle).steps] };
      this.#confirmedLog = this.#confirmedLog.follow(testHost, this.#confirmed, applied);
      this.#confirmed = applied.model;
    }
    this.model = this.#confirmed;
    let log = this.#confirmedLog;
    const again = new Map<OwnEdit, RebasedEdit>();
    // Model, log and reason are carried over, so each edit is rebased behind the previous one's
    // result.
    for (const edit of this.#unsent) {
      const made = edit.rebase(testHost, this.model, log, reason);
      again.set(edit, made);
      this.model = made.model;
      reason = made.behind;
      log = made.log;
    }
    this.#history.follow({ ...reason, log, again });
  }
}
