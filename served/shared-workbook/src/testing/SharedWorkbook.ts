import type { EditInstruction, InstructionCommand } from "@zorvy/instructions";
import { unwrap } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import type { MendWorkbook } from "../history/applyKept.ts";
import type { DoAgain } from "../history/cutInTime.ts";
import type { FilterAgain } from "../history/filterBehind.ts";
import type { RefusedEdit } from "../history/RefusedEdit.ts";
import { UnconfirmedEdit } from "../history/UnconfirmedEdit.ts";
import { type AppliedEdit, WorkbookEdit } from "../history/WorkbookEdit.ts";
import { WorkbookHistory } from "../history/WorkbookHistory.ts";
import { reasonOf } from "../rebasing/Reason.ts";

/** A workbook that the users 0 and 1 edit in turn, each with a history that hears of the other's commands as JSON. */
export class SharedWorkbook {
  /** What the users have been told that they can't undo or redo. */
  readonly refused: RefusedEdit[] = [];
  readonly #histories = [0, 1].map(() => new WorkbookHistory());

  constructor(
    public model: SpreadsheetModel,
    private readonly doAgain?: DoAgain,
    private readonly filterAgain?: FilterAgain,
    private readonly mendWorkbook?: MendWorkbook,
  ) {}

  commit(user: number, applied: AppliedEdit): void {
    this.#histories[user]!.add(
      new WorkbookEdit(this.model, applied, this.doAgain, this.filterAgain, this.mendWorkbook),
    );
    this.#announce(user, applied);
  }

  /** Both have edited the workbook before they heard of each other, and this user was the first to send it. */
  commitAtOnce(user: number, applied: AppliedEdit, later: AppliedEdit): void {
    const before = this.model;
    const unsent = new UnconfirmedEdit(before, later);
    this.#histories[1 - user]!.add(new WorkbookEdit(before, later, this.doAgain, this.filterAgain, this.mendWorkbook));
    this.#histories[user]!.add(new WorkbookEdit(before, applied, this.doAgain, this.filterAgain, this.mendWorkbook));
    this.model = applied.model;
    const {
      edit,
      reasons,
      applied: made,
    } = unsent.makeBehind(
      [reasonOf(before, sent(before, applied))],
      this.model,
      this.doAgain,
      this.filterAgain,
      this.mendWorkbook,
    );
    const theirs = { ...applied, mark: sent(before, applied).bundle[0]?.mark };
    const again = made ? [{ ...made, mark: edit?.bundle[0]?.mark }] : [];
    this.#histories[1 - user]!.follow(reasons, [unsent.asTakenBack, theirs, ...again]);
    if (!made || !edit) return;
    const reason = reasonOf(this.model, { bundle: edit.asJson as readonly EditInstruction[] });
    this.#histories[user]!.follow([reason], again);
    this.model = made.model;
  }

  /** Returns whether there was such a step. Throws if it fails. */
  replay(user: number, way: "undo" | "redo"): boolean {
    const result = this.#histories[user]!.replay(way, this.model);
    if (!result) return false;
    const applied = unwrap(result, (error) => error);
    if (applied.refused) this.refused.push(applied.refused);
    this.#announce(user, applied);
    return true;
  }

  #announce(user: number, applied: AppliedEdit): void {
    const { bundle } = sent(this.model, applied);
    this.#histories[1 - user]!.follow([reasonOf(this.model, { bundle })], [{ ...applied, mark: bundle[0]?.mark }]);
    this.model = applied.model;
  }
}

function sent(before: SpreadsheetModel, applied: AppliedEdit): InstructionCommand {
  return { bundle: new UnconfirmedEdit(before, applied).asJson as readonly EditInstruction[] };
}
