import { applyBundle, type EditInstruction } from "@zorvy/instructions";
import { testHost } from "@zorvy/sheet-operations/testing";
import { EditHistory } from "@zorvy/signals";
import { unwrap } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { type MadeAgain, OwnEdit, reasonOf } from "../history/OwnEdit.ts";
import { type Followed, SharedStep } from "../history/SharedStep.ts";

type Bundle = readonly EditInstruction[];

/** One of several users of a workbook, who may go on for a while before the others hear of it. */
export class SharingUser {
  readonly #history = new EditHistory<SharedStep, Followed>();
  #confirmed: SpreadsheetModel;
  #unsent: OwnEdit[] = [];

  constructor(public model: SpreadsheetModel) {
    this.#confirmed = model;
  }

  edit(bundle: Bundle): void {
    const applied = unwrap(applyBundle(this.model, { bundle }), (error) => error);
    const edit = new OwnEdit(this.model, applied);
    this.#history.add(new SharedStep(edit, testHost));
    this.#history.finishGrouping();
    this.#unsent.push(edit);
    this.model = applied.model;
  }

  replay(way: "undo" | "redo"): void {
    for (let [step] = this.#history.entriesTo(way); step; [step] = this.#history.entriesTo(way)) {
      const taken = step.takeBack(this.model);
      if (!taken.ok) {
        this.#history.forget((other) => other === step);
        continue;
      }
      this.#history[way](() => {});
      this.#unsent.push(taken.payload.edit);
      this.model = taken.payload.model;
      return;
    }
  }

  sendTo(others: readonly SharingUser[]): void {
    const bundles = this.#unsent
      .splice(0)
      .map(({ applied }) => JSON.parse(JSON.stringify(applied.cmd.bundle)) as Bundle);
    for (const other of others) other.#receive(bundles.flat());
    this.#confirmed = this.model;
  }

  #receive(bundle: Bundle): void {
    let reason = reasonOf(this.#confirmed, bundle);
    this.#confirmed = unwrap(applyBundle(this.#confirmed, { bundle }), (error) => error).model;
    this.model = this.#confirmed;
    const again = new Map<OwnEdit, MadeAgain>();
    for (const edit of this.#unsent) {
      const made = edit.makeAgain(testHost, this.model, reason, again);
      again.set(edit, made);
      this.model = made.model;
      reason = made.behind;
    }
    this.#history.transform({ ...reason, again });
    for (const [edit, made] of again) edit.become(made);
    if (this.#history.entries.some(({ isGone }) => isGone)) this.#history.forget(({ isGone }) => isGone);
  }
}
