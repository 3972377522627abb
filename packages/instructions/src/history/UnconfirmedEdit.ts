import type { Result } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import type { AppliedBundle } from "../applyBundle.ts";
import type { EditInstruction } from "../EditInstruction.ts";
import type { Reason } from "../rebasing/Reason.ts";
import { rebaseEdits } from "../rebasing/rebaseEdits.ts";
import { isSheetChange } from "../sheetIndexAfter.ts";
import { applyKept } from "./applyKept.ts";
import { type KeptInstruction, keep } from "./namedItems.ts";
import { asNewer } from "./newerCells.ts";

/**
 * An edit that is applied in this page only. Where others turn out to have been faster, it is made again behind theirs.
 *
 *     const behind = reasons.map((reason) => edit.transformBy(reason));
 *     const applied = edit.applyTo(modelWithTheirs);
 */
export class UnconfirmedEdit {
  readonly bundle: readonly EditInstruction[];
  readonly rollback: readonly EditInstruction[];
  #kept: readonly KeptInstruction[];

  constructor(before: SpreadsheetModel, { model, cmd, rollback }: AppliedBundle) {
    this.bundle = cmd.bundle;
    this.rollback = rollback.bundle;
    // Behind cells or sheets that have moved, nobody knows which ones an instruction has found.
    let isInPlace = true;
    this.#kept = cmd.bundle.map((step) => {
      isInPlace &&= !isSheetChange(step) && step.t !== "ac" && step.t !== "dc";
      const cells = before.worksheet[step.path[0] as number]?.sheetData;
      const isNewer = step.t === "uc" && !step.sideEffect && cells;
      const kept = isNewer ? (isInPlace ? asNewer(step, cells) : { ...step, changes: "both" }) : step;
      return keep(kept, [model, before]);
    });
  }

  /** Moves it over another user's bundle. Answers that bundle as it is behind this edit. */
  transformBy(remote: Reason): Reason {
    const { bundle, reason } = rebaseEdits(this.#kept, remote);
    this.#kept = bundle;
    return reason;
  }

  /** What comes of it in a workbook with all that it was moved over. Nothing is left of an edit that others have made impossible. */
  applyTo(model: SpreadsheetModel): Result<AppliedBundle, Error> {
    return applyKept(model, this.#kept, true);
  }
}
