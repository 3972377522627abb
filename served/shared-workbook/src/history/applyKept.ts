import {
  type AppliedBundle,
  applyInTurn,
  cellsAfterStep,
  cellsOf,
  type EditInstruction,
  followCellsBack,
  movesCells,
  renameFilters,
  SheetOp,
  showActiveSheet,
  type UpdateCells,
} from "@zorvy/instructions";
import { type Range, type RangePath, rangeOf } from "@zorvy/ranges";
import { ok, type Result } from "@zorvy/utils";
import { type Cells, type SpreadsheetModel, valueAt, type WorkbookDraft } from "@zorvy/workbook";
import { isOfLines } from "../rebasing/acrossLines.ts";
import { followsCut } from "../rebasing/cellMoves.ts";
import { EmptiedCells, isCutting, mergesAlong, mergesIn, mergesLeft } from "../rebasing/cutCells.ts";
import { withColumnNumbers } from "../rebasing/filteredColumns.ts";
import {
  fitFormulas,
  fitReturningFormulas,
  liftsFormulas,
  restoresFormulas,
  withoutGoneFormulas,
} from "../rebasing/fitFormulas.ts";
import { withoutFormerName } from "../rebasing/formerName.ts";
import { withoutGathering } from "../rebasing/gathering.ts";
import { areFilled, areHidden } from "../rebasing/hiddenCells.ts";
import { withoutLentFormats } from "../rebasing/lentFormats.ts";
import { fitLines, givesStyle, isLines, LineFormats } from "../rebasing/lineFormats.ts";
import { fitCells, fitResults, isCalculated, isNewer, isYielding } from "../rebasing/newerCells.ts";
import { withSeparateMerges } from "../rebasing/overCells.ts";
import { isElementInstruction, isRemoval, placeInFilter } from "../rebasing/overElements.ts";
import { elementsBehindSorting, fitSorting, isSorting, isSortingAnew, placesInRow } from "../rebasing/overSorting.ts";
import { type Reason, reasonOf } from "../rebasing/Reason.ts";
import { withoutOverlaps } from "../rebasing/withoutOverlaps.ts";
import { type FilterAgain, filterBehind } from "./filterBehind.ts";
import { fitTableFilters } from "./fitTableFilters.ts";
import { hidesMore } from "./hidesMore.ts";
import { joinNotes } from "./joinNotes.ts";
import { tearsMerge } from "./mergedBy.ts";
import { ItemFinder, type KeptInstruction } from "./namedItems.ts";
import { partRanges } from "./partRanges.ts";
import { placesAsIn } from "./placesAsIn.ts";
import { removeSecondNames } from "./removeSecondNames.ts";
import { isFiltering, showDeletedRows } from "./sheetsToFilter.ts";

/**
 * What lets formulas and tables agree with the names and cells that they read, once steps that other users have changed have led from one
 * workbook to another. The `reasons` are what other users have done in front of these steps, without knowing of them.
 */
export type MendWorkbook = (
  before: SpreadsheetModel,
  after: SpreadsheetModel,
  steps: readonly EditInstruction[],
  reasons: readonly Reason[],
) => readonly EditInstruction[];

interface KeptOptions {
  /** Without it, filters may hide other rows than they should. */
  readonly filterAgain?: FilterAgain | undefined;
  /** Without it, formulas may call things by their former names, and tables may have other columns than their headers say. */
  readonly mendWorkbook?: MendWorkbook | undefined;
  /** What has just led to the workbook. */
  readonly reasons?: readonly Reason[];
  /** The workbook as it was when the same edits stood. */
  readonly getFormer?: () => SpreadsheetModel | undefined;
  /** Is told that merged cells would hide something, or be torn apart. Then nothing of the bundle may stay. */
  readonly onHidden?: () => void;
}

interface AppliedKept extends AppliedBundle {
  /** The rows that tables have got behind the bundle, to agree with what other users have done. */
  readonly mended: Reason | undefined;
}

/** Applies a bundle that has waited, and may have been rebased meanwhile over what other users have done. */
export function applyKept(
  model: SpreadsheetModel,
  bundle: readonly KeptInstruction[],
  isRebased: boolean,
  { filterAgain, mendWorkbook, reasons = [], getFormer, onHidden }: KeptOptions = {},
): Result<AppliedKept, Error> {
  const mended: EditInstruction[] = [];
  const result = applyInTurn(model, { bundle }, function* (draft) {
    const finder = new ItemFinder(draft);
    const mayLoseCells = isRebased && !bundle.some(movesCut);
    const movesLines = bundle.some(({ t }) => t === SheetOp.InsertCells || t === SheetOp.DeleteCells);
    const returned = bundle.flatMap((step) =>
      isCutting(step) && step.taken.isBack && !step.taken.isSorted ? step.taken.moves : [],
    );
    const emptied = bundle.some(isCutting) ? new EmptiedCells(returned) : undefined;
    const moves = bundle.flatMap((step) => (isRebased && isCutting(step) ? step.taken.moves : []));
    // Other users may have left the merged ranges in another order, or taken some away.
    const steps: readonly KeptInstruction[] = isRebased
      ? bundle.flatMap(withSeparateMerges)
      : bundle.map(withoutLentFormats);
    // Formulas may be out of their cells while many rows go or come back, and find these blank.
    const mayBeGone = isRebased && !moves.length && !steps.some(liftsFormulas);
    let isBehindSorting = false;
    /** Formulas that other users have changed as well before cut cells come back. */
    let widened: ReadonlyMap<EditInstruction, UpdateCells> = new Map();
    let broughtBack: RangePath[] = [];
    let merged = mergesIn(model);
    let lineFormats: LineFormats | undefined;
    for (const waiting of steps) {
      // Other users may have left the comments in another order, too.
      const takesAlong = isSorting(waiting) && (isRebased || isSortingAnew(waiting));
      isBehindSorting = takesAlong || (isBehindSorting && isElementInstruction(waiting));
      if (isBehindSorting && placesInRow(waiting)) continue;
      const kept = withColumnNumbers(withoutFormerName(isRebased ? withinList(draft, waiting) : waiting));
      if (isRebased && filterAgain && isFiltering(kept)) continue;
      if (isRebased && returned.length && followsCut(kept)) continue;
      if (isRebased && changesNothing(draft, kept)) continue;
      if (areHidden(kept) && !(isRebased && areFilled(draft, kept))) continue;
      for (const step of finder.fit(
        isRebased && kept.t === SheetOp.UpdateCells ? withoutOverlaps(draft, mergesLeft(kept, merged, moves)) : kept,
      )) {
        if (takesAlong && isSorting(step)) {
          if (onHidden && tearsMerge(draft.model, step)) onHidden();
          yield withoutGathering(isSortingAnew(step) ? fitSorting(draft, step) : step);
          yield* elementsBehindSorting(draft.model, step);
        } else if (isCalculated(step)) yield yield* fitResults(draft, step, isRebased);
        else if (isLines(step)) {
          if (isRebased && givesStyle(step)) (lineFormats ??= new LineFormats(model)).follow(step);
          yield* fitLines(draft, step, isRebased);
        } else {
          const following = mayBeGone && restoresFormulas(step) ? withoutGoneFormulas(draft, step, broughtBack) : step;
          const restored =
            mayLoseCells && restoresFormulas(following)
              ? fitFormulas(draft, following, broughtBack, movesLines)
              : (widened.get(waiting) ?? following);
          // All formulas read so already.
          if (restored !== following && isWithoutCells(restored)) continue;
          const fitted =
            isNewer(restored) || isYielding(restored)
              ? yield* fitCells(draft, restored, isRebased, lineFormats)
              : restored;
          if (isRebased && returned.length && fitted.t === SheetOp.UpdateCells && fitted.cutBack) {
            const restoring = steps.filter(restoresFormulas).filter((other) => !followsCut(other));
            widened = new Map(restoring.map((other) => [other, fitReturningFormulas(draft.model, other, returned)]));
            yield* followCellsBack(draft.model, returned, steps.filter(followsCut), cellsOf(fitted.rows));
          }
          if (isRebased && filterAgain) yield* showDeletedRows(draft.model, fitted);
          emptied?.note(draft, step);
          if (isRebased && onHidden && tearsMerge(draft.model, fitted)) onHidden();
          if (isRebased && isCutting(fitted)) yield* mergesAlong(draft.model, fitted.taken.moves);
          if (
            isRebased &&
            fitted.t === SheetOp.UpdateCells &&
            !isCutting(fitted) &&
            !isOfLines(step) &&
            isBlankAnyway(draft.model, fitted)
          )
            continue;
          yield isCutting(fitted) ? emptied!.fit(draft, fitted, isRebased) : fitted;
          broughtBack = broughtBack.map((path) => cellsAfterStep(path, fitted)).filter((path) => path !== null);
          if (fitted.t === SheetOp.InsertCells) broughtBack.push(fitted.path);
          // Cells may go to a place that has just been made for them.
          if (moves.length && movesCells(fitted)) merged = mergesIn(draft.model);
        }
      }
    }
    if (!isRebased || !bundle.length) return;
    yield* showActiveSheet(draft.model);
    yield* removeSecondNames(model, draft.model);
    yield* renameFilters(draft.model);
    yield* joinNotes(model, draft);
    yield* partRanges(model, draft);
    for (const step of mendWorkbook?.(model, draft.model, steps, reasons) ?? []) {
      if (movesCells(step)) mended.push(step);
      yield step;
    }
    yield* fitTableFilters(model, draft);
    if (filterAgain) yield* filterBehind(reasons, model, draft, steps, filterAgain);
    const former = getFormer?.();
    if (onHidden && hidesMore(model, draft, steps, former)) onHidden();
    if (former) yield* placesAsIn(former, draft.model);
  });
  if (!result.ok) return result;
  const { payload } = result;
  return ok({ ...payload, mended: mended.length ? reasonOf(payload.model, { bundle: mended }) : undefined });
}

/** Whether an element that a step changes or deletes is gone, as the note on how rows were sorted is once other users take that back. */
function changesNothing({ model }: WorkbookDraft, step: EditInstruction): boolean {
  // The node of a filter stays without it.
  const [field = "ref"] = placeInFilter(step) ?? [];
  if (field !== "ref" && !isRemoval(step) && !model.worksheet[Number(step.path[1])]?.autoFilter.ref) return true;
  if (step.t === SheetOp.DeleteElement) return !step.ifUnused && valueAt(model, step.path) === undefined;
  if (step.t !== SheetOp.UpdateElement) return false;
  const holder = valueAt(model, step.path);
  return holder === undefined || (Array.isArray(holder) && holder[Number(step.prop)] === undefined);
}

/** Whether a step only empties cells that are blank. Whoever takes it back later would empty them again, with what other users have put there. */
function isBlankAnyway({ worksheet }: SpreadsheetModel, step: UpdateCells): boolean {
  const { path, rows, cutOptions, cutBack, mergedCellsToInsert, mergedCellsToDelete } = step;
  if (cutOptions ?? cutBack ?? mergedCellsToInsert ?? mergedCellsToDelete) return false;
  const range = rangeOf(path);
  const [next, present] = [cellsOf(rows), worksheet[path[0]]?.sheetData];
  return !!present && [next, present].every((cells) => !hasCell(cells, range));
}

function isWithoutCells(step: EditInstruction): boolean {
  return step.t === SheetOp.UpdateCells && !cellsOf(step.rows).usedArea;
}

function hasCell(cells: Cells, range: Range): boolean {
  let has = false;
  cells.walk(range, (row, col) => (has = !cells.isBareAt(row, col) || !!cells.styleAt(row, col)));
  return has;
}

/** An element goes to the end of a list from which other users have taken those before it. */
function withinList({ model }: WorkbookDraft, step: KeptInstruction): KeptInstruction {
  const list = step.t === SheetOp.InsertElement ? valueAt(model, step.path.slice(0, -1)) : undefined;
  if (!Array.isArray(list) || Number(step.path.at(-1)) <= list.length) return step;
  return { ...step, path: [...step.path.slice(0, -1), list.length] } as KeptInstruction;
}

function movesCut(step: EditInstruction): boolean {
  return step.t === SheetOp.UpdateCells && !!(step.cutOptions ?? step.cutBack);
}
