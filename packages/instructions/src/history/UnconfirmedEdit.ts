import type { SpreadsheetModel } from "@zorvy/workbook";
import type { AppliedBundle } from "../execution/applyBundle.ts";
import type { EditInstruction } from "../instruction/EditInstruction.ts";
import { SheetOp } from "../instruction/SheetOp.ts";
import { isSheetChange } from "../instruction/sheetIndexAfter.ts";
import { asNewer, isNewer } from "../rebasing/newerCells.ts";
import type { Reason } from "../rebasing/Reason.ts";
import { reasonWithout, rebaseEdits } from "../rebasing/rebaseEdits.ts";
import { applyKept } from "./applyKept.ts";
import { inFull } from "./inFull.ts";
import { type KeptInstruction, keep } from "./namedItems.ts";

interface MadeBehind {
  readonly applied: AppliedBundle | undefined;
  readonly reasons: Reason[];
  /** What the others have left no place for, or all of an edit that they have made impossible. */
  readonly lost: readonly EditInstruction[];
}

/** An edit that is applied in this page only. Where others turn out to have been faster, it is made again behind theirs. */
export class UnconfirmedEdit {
  readonly bundle: readonly EditInstruction[];
  readonly rollback: readonly EditInstruction[];
  readonly #kept: readonly KeptInstruction[];
  #json: unknown;

  constructor(before: SpreadsheetModel, { model, cmd, rollback }: AppliedBundle) {
    this.bundle = cmd.bundle;
    this.rollback = rollback.bundle;
    // Behind cells or sheets that have moved, nobody knows which ones an instruction has found.
    let isInPlace = true;
    this.#kept = inFull(before, cmd.bundle).map((step) => {
      isInPlace &&= !isSheetChange(step) && step.t !== SheetOp.InsertCells && step.t !== SheetOp.DeleteCells;
      const cells = before.worksheet[step.path[0] as number]?.sheetData;
      const isNewer = step.t === SheetOp.UpdateCells && !step.sideEffect && cells;
      const kept = isNewer ? (isInPlace ? asNewer(step, cells) : { ...step, changes: "both" }) : step;
      return keep(kept, [model, before]);
    });
  }

  /** The bundle for a place that keeps only plain values. It is always the same one. */
  get asJson(): unknown {
    return (this.#json ??= JSON.parse(JSON.stringify(this.bundle)));
  }

  /**
   * Makes the edit on a workbook to which others' bundles have led, from the one that it was made for. Returns these as they are
   * behind it. Nothing is applied where they have made it impossible.
   */
  makeBehind(reasons: readonly Reason[], model: SpreadsheetModel): MadeBehind {
    let kept = this.#kept;
    const lost: EditInstruction[] = [];
    const behind = reasons.map((remote) => {
      const rebased = rebaseEdits(kept, remote);
      kept = rebased.bundle;
      // Who has coloured a cell has not written what stands in it.
      lost.push(...rebased.lost.filter((step) => !isNewer(step) || step.changes !== "formats"));
      return rebased.reason;
    });
    const applied = applyKept(model, kept, true);
    if (applied.ok) return { applied: applied.payload, reasons: behind, lost };
    const [first, ...rest] = reasons;
    const reasonsWithout = first ? [reasonWithout(this.bundle, first), ...rest] : [];
    return { applied: undefined, reasons: reasonsWithout, lost: this.bundle };
  }
}
