import {
  cellsAfterStep,
  changesValues,
  type EditInstruction,
  makesPlace,
  movesCells,
  type Reason,
  SheetOp,
} from "@zorvy/instructions";
import {
  type CellPath,
  containsCell,
  containsRange,
  intersectRanges,
  limitRangeToGrid,
  openRange,
  type Range,
  type RangePath,
  rangeOf,
  transformRangeForCut,
} from "@zorvy/ranges";
import { isEqual } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import type { CommittedChange } from "./CommandManager.ts";

/** A selection of more would be slow. */
const MOST_PIECES = 200;

/** What a change has done to cells and sheets, as far as the page didn't know it before. */
export function stepsOf({ origin, reasons, cmd }: CommittedChange): readonly EditInstruction[] {
  return origin === "remote" ? reasons.flatMap(({ bundle }) => bundle) : cmd.bundle;
}

/** Whether an instruction only puts cells elsewhere, by sorting or cutting them. Nobody has written what stands in them with it. */
export function rearranges(step: EditInstruction): boolean {
  return step.t === SheetOp.UpdateCells && !!(step.movedRows ?? step.cutOptions ?? step.cutBack);
}

/** The id of the last edit in which others have written what stands in a cell behind all of theirs. */
export function writerOf([sheet, row, col]: CellPath, reasons: readonly Reason[]): string | undefined {
  // Undo and redo only bring back what was there.
  const edits = reasons.flatMap(({ bundle, mark }) =>
    bundle.map((step) => ({ step, by: mark?.takesBack ? "" : mark?.id })),
  );
  const steps = edits.map(({ step }) => step);
  const last = edits.findLast(({ step, by }, at) => {
    if (!by || step.t !== SheetOp.UpdateCells || rearranges(step) || !changesValues(step)) return false;
    const place = cellsAfterSteps(step.path, steps.slice(at + 1));
    return place?.[0] === sheet && containsCell(limitRangeToGrid(rangeOf(place)), row, col);
  });
  return last?.by;
}

/** Where some cells are after a change: nowhere if they are gone. */
export function cellsAfter(path: RangePath, change: CommittedChange): RangePath[] {
  const after = cellsAfterSteps(path, stepsOf(change));
  return after ? [after] : [];
}

export function cellsAfterSteps(path: RangePath, steps: readonly EditInstruction[]): RangePath | undefined {
  let after: RangePath | null = path;
  for (const step of steps) {
    // Where a blank row goes to make place for others' new ones, the next one is as good.
    after &&= afterCut(after, step) ?? cellsAfterStep(after, step) ?? (makesPlace(step) ? after : null);
  }
  return after ?? undefined;
}

/** Where a range of a sheet is on it after a change. Nothing if it is gone from there. */
export function rangeAfter(sheetId: number, range: Range, change: CommittedChange): Range | undefined {
  const sheetIn = ({ workbook }: SpreadsheetModel) =>
    workbook.sheets.sheet.findIndex((other) => other.sheetId === sheetId);
  const sheet = sheetIn(change.before);
  const [path] = sheet < 0 ? [] : cellsAfter([sheet, ...range], change);
  return path && path[0] === sheetIn(change.model) ? rangeOf(path) : undefined;
}

/** Where some cells are after a change, or the place that they had if they are gone, or on another sheet. */
export function placeAfter(path: RangePath, change: CommittedChange): RangePath {
  return stepsOf(change).reduce(placeAfterStep, path);
}

function placeAfterStep(path: RangePath, step: EditInstruction): RangePath {
  const moved = afterCut(path, step);
  return moved?.[0] === path[0] ? moved : (cellsAfterStep(path, step) ?? path);
}

/** Whether a change has sorted some cells into another order, or others in among them. Whole columns stay what they are. */
export function areSortedApart(path: RangePath, change: CommittedChange): boolean {
  let at = path;
  return stepsOf(change).some((step) => {
    const before = at;
    at = placeAfterStep(at, step);
    if (step.t !== SheetOp.UpdateCells || !step.movedRows || before[1] < 0 || !isEqual(before, at)) return false;
    const [sheet, ...range] = limited(before);
    const sorted = sheet === step.path[0] && intersectRanges(range, limitRangeToGrid(rangeOf(step.path)));
    return !!sorted && step.movedRows.some(([from, to]) => from !== to && from >= sorted[0] && from <= sorted[2]);
  });
}

/**
 * Where some cells are after a change that has sorted them into another order, or put others in among them: row by row, so that these aren't
 * meant. Nothing if they are still together, or in too many pieces.
 */
export function piecesAfter([sheet, ...range]: RangePath, change: CommittedChange): Range[] | undefined {
  const [top, , bottom] = range;
  const [, first, , last] = placeAfter([sheet, ...range], change);
  const hasOthers = last - first > bottom - top;
  if (top < 0 || bottom - top >= MOST_PIECES || !(hasOthers || areSortedApart([sheet, ...range], change)))
    return undefined;
  // Whoever cuts some of them leaves the place selected.
  const steps = stepsOf(change).filter((step) => !("cutOptions" in step || "cutBack" in step));
  const pieces: Range[] = [];
  for (let row = top; row <= bottom; row++) {
    const after = cellsAfterSteps([sheet, row, range[1], row, range[3]], steps);
    const before = pieces.at(-1);
    if (!after) continue;
    if (before && before[2] + 1 === after[1] && before[1] === after[2] && before[3] === after[4])
      pieces[pieces.length - 1] = [before[0], before[1], after[3], before[3]];
    else pieces.push(rangeOf(after));
  }
  return pieces.length ? pieces : undefined;
}

/** Where some lines are after a change, or the place that they had if they are gone. Whoever sorts or cuts cells leaves them there. */
export function linesAfter(path: RangePath, change: CommittedChange): RangePath {
  const steps = stepsOf(change).filter(movesCells);
  return steps.reduce((at, step) => cellsAfterStep(at, step) ?? at, path);
}

/** Where some cells have been pasted that a step has cut, all of them together. */
function afterCut(path: RangePath, step: EditInstruction): RangePath | undefined {
  const cut = step.t === SheetOp.UpdateCells ? (step.cutOptions ?? step.cutBack) : undefined;
  if (!cut) return undefined;
  const [cells, srcPath, dstPath] = [limited(path), limited(cut.srcPath), limited(cut.dstPath)];
  if (srcPath[0] !== path[0] || !containsRange(rangeOf(srcPath), rangeOf(cells))) return undefined;
  const moved = transformRangeForCut(cells, { srcPath, dstPath })!;
  return [moved[0], ...openRange(rangeOf(moved))];
}

function limited([sheet, ...range]: RangePath): RangePath {
  return [sheet, ...limitRangeToGrid(range)];
}
