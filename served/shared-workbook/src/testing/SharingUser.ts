import { applyBundle, type EditInstruction } from "@zorvy/instructions";
import { unwrap } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import type { MendWorkbook } from "../history/applyKept.ts";
import type { DoAgain } from "../history/cutInTime.ts";
import type { FilterAgain } from "../history/filterBehind.ts";
import { UnconfirmedEdit } from "../history/UnconfirmedEdit.ts";
import { type AppliedEdit, WorkbookEdit } from "../history/WorkbookEdit.ts";
import { WorkbookHistory } from "../history/WorkbookHistory.ts";
import { type Reason, reasonOf } from "../rebasing/Reason.ts";

type Bundle = readonly EditInstruction[];

/** One of several users of a workbook, who may go on for a while before the others hear of it. */
export class SharingUser {
  /** Whether other users have made an edit, an undo or a redo impossible. */
  isRefused = false;
  readonly #history = new WorkbookHistory();
  #confirmed: SpreadsheetModel;
  #unsent: UnconfirmedEdit[] = [];

  constructor(
    public model: SpreadsheetModel,
    private readonly doAgain?: DoAgain,
    private readonly filterAgain?: FilterAgain,
    private readonly mendWorkbook?: MendWorkbook,
  ) {
    this.#confirmed = model;
  }

  edit(bundle: Bundle): void {
    const applied = unwrap(applyBundle(this.model, { bundle }), (error) => error);
    this.#history.add(new WorkbookEdit(this.model, applied, this.doAgain, this.filterAgain, this.mendWorkbook));
    this.#take(applied);
  }

  replay(way: "undo" | "redo"): void {
    const result = this.#history.replay(way, this.model);
    if (!result) return;
    const applied = unwrap(result, (error) => error);
    this.isRefused ||= !!applied.refused;
    this.#take(applied);
  }

  /** How many characters the others would get now. */
  get unsentSize(): number {
    return JSON.stringify(this.#unsent.map(({ asJson }) => asJson)).length;
  }

  sendTo(others: readonly SharingUser[]): void {
    const bundles = this.#unsent.splice(0).map((edit) => edit.asJson as Bundle);
    for (const other of others) other.#receive(bundles);
    this.#confirmed = this.model;
  }

  #take(applied: AppliedEdit): void {
    this.#unsent.push(new UnconfirmedEdit(this.model, applied));
    this.model = applied.model;
  }

  #receive(bundles: readonly Bundle[]): void {
    const path = this.#unsent.toReversed().map((edit) => edit.asTakenBack);
    let reasons: readonly Reason[] = bundles.map((bundle) => {
      const reason = reasonOf(this.#confirmed, { bundle });
      const applied = unwrap(applyBundle(this.#confirmed, { bundle }), (error) => error);
      this.#confirmed = applied.model;
      path.push({ ...applied, mark: bundle[0]?.mark });
      return reason;
    });
    this.model = this.#confirmed;
    const former = this.#history.statesBehind(path);
    this.#unsent = this.#unsent.flatMap((unsent) => {
      const {
        applied,
        edit,
        refused,
        reasons: behind,
      } = unsent.makeBehind(reasons, this.model, this.doAgain, this.filterAgain, this.mendWorkbook, former);
      this.isRefused ||= !!refused;
      this.model = applied?.model ?? this.model;
      const made = applied ? [{ ...applied, mark: edit?.bundle[0]?.mark }] : [];
      path.push(...made);
      former.follow(made);
      reasons = behind;
      return edit ?? [];
    });
    this.#history.follow(reasons, path);
  }
}
