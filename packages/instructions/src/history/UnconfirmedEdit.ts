import type { SpreadsheetModel } from "@zorvy/workbook";
import type { AppliedBundle } from "../execution/applyBundle.ts";
import type { EditInstruction, InstructionCommand } from "../instruction/EditInstruction.ts";
import { SheetOp } from "../instruction/SheetOp.ts";
import { isSheetChange } from "../instruction/sheetIndexAfter.ts";
import { asNewer, isNewer } from "../rebasing/newerCells.ts";
import type { Reason } from "../rebasing/Reason.ts";
import { reasonWithout, rebaseEdits } from "../rebasing/rebaseEdits.ts";
import { applyKept } from "./applyKept.ts";
import { inFull } from "./inFull.ts";
import { type KeptInstruction, keep } from "./namedItems.ts";
import { goBack, type ReasonBehind, wayBackOf } from "./ReasonBehind.ts";

interface MadeBehind {
  readonly applied: AppliedBundle | undefined;
  /** The edit as it is then. */
  readonly edit: UnconfirmedEdit | undefined;
  readonly reasons: readonly ReasonBehind[];
  /** What the others have left no place for, or all of an edit that they have made impossible. */
  readonly lost: readonly EditInstruction[];
}

interface Rebased {
  readonly kept: readonly KeptInstruction[];
  readonly behind: readonly Reason[];
  readonly lost: readonly EditInstruction[];
}

/** An edit that is applied in this page only. Where others turn out to have been faster, it is made again behind theirs. */
export class UnconfirmedEdit {
  readonly bundle: readonly EditInstruction[];
  readonly rollback: readonly EditInstruction[];
  readonly #kept: readonly KeptInstruction[];
  readonly #takesBack: readonly InstructionCommand[];
  #json: unknown;

  /** `first` is the rollback that the edit had when it was first made. By that, the history knows it. */
  constructor(
    before: SpreadsheetModel,
    { model, cmd, rollback, takesBack = [] }: AppliedBundle,
    private readonly first: InstructionCommand = rollback,
  ) {
    this.bundle = cmd.bundle;
    this.rollback = rollback.bundle;
    this.#takesBack = takesBack;
    // Behind cells or sheets that have moved, nobody knows which ones an instruction has found.
    let isInPlace = true;
    this.#kept = inFull(before, cmd.bundle).map((step) => {
      isInPlace &&= !isSheetChange(step) && step.t !== SheetOp.InsertCells && step.t !== SheetOp.DeleteCells;
      const cells = before.worksheet[step.path[0] as number]?.sheetData;
      // Undo and redo leave alone what others have written, whoever hears of the other first.
      const isNewer = step.t === SheetOp.UpdateCells && !step.sideEffect && !takesBack.length && cells;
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
    const { kept, behind, lost } = this.#takeBackBehind(reasons) ?? this.#rebase(reasons);
    const result = applyKept(model, kept, true);
    if (!result.ok) {
      const [first, ...rest] = reasons;
      const reasonsWithout = first ? [reasonWithout(this.bundle, first), ...rest] : [];
      const behindNothing = this.#asBehind(reasons, reasonsWithout, () => []);
      return { applied: undefined, edit: undefined, reasons: behindNothing, lost: this.bundle };
    }
    const applied = { ...result.payload, takesBack: this.#takesBack };
    let wayBack: readonly KeptInstruction[] | undefined;
    return {
      applied,
      edit: new UnconfirmedEdit(model, applied, this.first),
      reasons: this.#asBehind(reasons, behind, () => (wayBack ??= wayBackOf(model, applied))),
      lost,
    };
  }

  /** Undo and redo take back what has become of the edit, and so bring back what others have written below it. */
  #takeBackBehind(reasons: readonly Reason[]): Rebased | undefined {
    const ways = reasons.flatMap((reason) => goBack(this.#takesBack, reason) ?? []);
    return ways[0] && { kept: ways[0].wayBack, behind: ways.map(({ reason }) => reason), lost: [] };
  }

  #rebase(reasons: readonly Reason[]): Rebased {
    let kept = this.#kept;
    const lost: EditInstruction[] = [];
    const behind = reasons.map((remote) => {
      const rebased = rebaseEdits(kept, remote);
      kept = rebased.bundle;
      // Who has coloured a cell has not written what stands in it.
      lost.push(...rebased.lost.filter((step) => !isNewer(step) || step.changes !== "formats"));
      return rebased.reason;
    });
    return { kept, behind, lost };
  }

  #asBehind(
    before: readonly Reason[],
    behind: readonly Reason[],
    getWayBack: ReasonBehind["getWayBack"],
  ): readonly ReasonBehind[] {
    return behind.map(({ bundle, names }, at) => ({
      bundle,
      names,
      edit: this.first,
      getWayBack,
      before: before[at]!,
    }));
  }
}
