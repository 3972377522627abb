/*
 * Replays stored steps on a workbook that may no longer be the one they were made for. Steps pass
 * one by one through the finder and the fitting that suits their kind, and the generator yields
 * them to `applyInTurn`. Each is fitted only once the generator resumes after the yield before it,
 * so their order counts. Most of the adjusting depends on `isRebased`; without it, steps are
 * fitted far less and the closing repairs are skipped.
 */
import type { Result } from "@zorvy/utils";
import { type SpreadsheetModel, valueAt, type WorkbookDraft } from "@zorvy/workbook";
import { type AppliedBundle, applyInTurn } from "../execution/applyBundle.ts";
import { renameFilters } from "../execution/filterNames.ts";
import { withoutOverlaps } from "../execution/merges.ts";
import { showActiveSheet } from "../execution/worksheets.ts";
import { followCellsBack } from "../formulas/followCut.ts";
import type { EditInstruction } from "../instruction/EditInstruction.ts";
import { SheetOp } from "../instruction/SheetOp.ts";
import { followsCut } from "../rebasing/cellMoves.ts";
import { EmptiedCells, isCutting, mergesAlong, mergesLeft } from "../rebasing/cutCells.ts";
import { fitFormulas, restoresFormulas } from "../rebasing/fitFormulas.ts";
import { fitCells, fitResults, isCalculated, isNewer, isYielding } from "../rebasing/newerCells.ts";
import { withSeparateMerges } from "../rebasing/overCells.ts";
import { fitSorting, isSortingAnew } from "../rebasing/overSorting.ts";
import { joinNotes } from "./joinNotes.ts";
import { ItemFinder, type KeptInstruction } from "./namedItems.ts";
import { partRanges } from "./partRanges.ts";

/** Applies a bundle that has waited, and may have been rebased meanwhile over what other users have done. */
export function applyKept(
  model: SpreadsheetModel,
  bundle: readonly KeptInstruction[],
  isRebased: boolean,
): Result<AppliedBundle, Error> {
  return applyInTurn(model, { bundle }, function* (draft) {
    const finder = new ItemFinder(draft);
    const emptied = bundle.some(isCutting) ? new EmptiedCells() : undefined;
    // One step that cuts, or brings a cut back, switches this off for the whole bundle: an
    // insertion beside a `cutBack` step gives false.
    const bringsBackLines = isRebased && bundle.some(({ t }) => t === SheetOp.InsertCells) && !bundle.some(movesCut);
    // Gathered before the loop, since a step may need moves that a later one names.
    const returned = bundle.flatMap((step) => (isCutting(step) && step.taken.isBack ? step.taken.moves : []));
    const moves = bundle.flatMap((step) => (isRebased && isCutting(step) ? step.taken.moves : []));
    // Others may have left the merged ranges in another order, or taken some away.
    const steps: readonly KeptInstruction[] = isRebased ? bundle.flatMap(withSeparateMerges) : bundle;
    for (const kept of steps) {
      if (isRebased && returned.length && followsCut(kept)) continue;
      // This asks the draft rather than `model`, so what earlier steps have done counts.
      if (isRebased && changesNothing(draft, kept)) continue;
      for (const step of finder.fit(
        isRebased && kept.t === SheetOp.UpdateCells ? withoutOverlaps(draft, mergesLeft(kept, model, moves)) : kept,
      )) {
        if (isSortingAnew(step)) yield fitSorting(draft, step);
        else if (isCalculated(step)) yield fitResults(draft, step);
        else {
          // Formulas come first, because `fitCells` works on their result.
          const restored = bringsBackLines && restoresFormulas(step) ? fitFormulas(draft, step) : step;
          const fitted = isNewer(restored) || isYielding(restored) ? fitCells(draft, restored, isRebased) : restored;
          if (isRebased && returned.length && fitted.t === SheetOp.UpdateCells && fitted.cutBack)
            yield* followCellsBack(draft.model, returned);
          // Steps that cut nothing are noted too, and before `fit` below. The `!` there holds only
          // while no fitting turns a step into a cut in a bundle that had none.
          emptied?.note(draft, step);
          if (isRebased && isCutting(fitted)) yield* mergesAlong(draft.model, fitted.taken.moves);
          yield isCutting(fitted) ? emptied!.fit(draft, fitted, isRebased) : fitted;
        }
      }
    }
    // This tests `bundle`, not what was yielded: a rebased bundle whose steps were all skipped
    // still gets the repairs below.
    if (!isRebased || !bundle.length) return;
    yield* showActiveSheet(draft.model);
    yield* renameFilters(draft.model);
    yield* joinNotes(model, draft);
    yield* partRanges(model, draft);
  });
}

/** Whether an element that a step changes is gone, as the note on how rows were sorted is once others take that back. */
function changesNothing({ model }: WorkbookDraft, step: EditInstruction): boolean {
  // Only `undefined` counts as gone; an element that is null is still changed.
  return step.t === SheetOp.UpdateElement && valueAt(model, step.path) === undefined;
}

function movesCut(step: EditInstruction): boolean {
  return step.t === SheetOp.UpdateCells && !!(step.cutOptions ?? step.cutBack);
}
