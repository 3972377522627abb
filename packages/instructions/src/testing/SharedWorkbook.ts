import { EditHistory } from "@zorvy/signals";
import { unwrap } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import type { AppliedBundle } from "../execution/applyBundle.ts";
import { WorkbookEdit } from "../history/WorkbookEdit.ts";
import { type Reason, reasonOf } from "../rebasing/Reason.ts";

/** A workbook that the users 0 and 1 edit in turn, each with a history that hears of the other's commands as JSON. */
export class SharedWorkbook {
  readonly #histories = [0, 1].map(() => new EditHistory<WorkbookEdit, Reason>());

  constructor(public model: SpreadsheetModel) {}

  commit(user: number, applied: AppliedBundle): void {
    this.#histories[user]!.add(new WorkbookEdit(this.model, applied));
    this.#announce(user, applied);
  }

  /** Returns whether there was such a step. Throws if it fails. */
  replay(user: number, way: "undo" | "redo"): boolean {
    return !!this.#histories[user]![way]((edit) =>
      this.#announce(
        user,
        unwrap(edit.takeBack(this.model), (error) => error),
      ),
    );
  }

  #announce(user: number, { model, cmd }: AppliedBundle): void {
    this.#histories[1 - user]!.transform(reasonOf(this.model, JSON.parse(JSON.stringify(cmd))));
    this.model = model;
  }
}
