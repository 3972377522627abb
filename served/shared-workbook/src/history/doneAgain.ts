import {
  cellsAfterStep,
  cellsOf,
  type EditInstruction,
  hasContent,
  isWithin,
  itemAfter,
  type ListChange,
  looseCellsOf,
  type Rows,
  SheetOp,
  type ShiftCells,
  shiftStore,
  type UpdateCells,
  type UpdateElement,
} from "@zorvy/instructions";
import { type Range, type RangePath, rangeOf, subtractRanges, WHOLE_SHEET } from "@zorvy/ranges";
import { isEqual } from "@zorvy/utils";
import { CellStore, type ModelPath } from "@zorvy/workbook";
import { isOfLines, type OfLines } from "../rebasing/acrossLines.ts";
import { writtenBy } from "../rebasing/cellMoves.ts";
import { type Cutting, isCutting } from "../rebasing/cutCells.ts";
import { onlyFollows } from "../rebasing/followedFields.ts";
import { isNaming } from "../rebasing/formerName.ts";
import { withoutGathering } from "../rebasing/gathering.ts";
import { changesValues } from "../rebasing/newerCells.ts";
import { commonCells, isMergesOnly, withSeparateMerges } from "../rebasing/overCells.ts";
import { bringsFilter, isElementInstruction, listChangeOf, movesFilter, placeOf } from "../rebasing/overElements.ts";
import { isSorting, placesInRow, sortedAgain } from "../rebasing/overSorting.ts";
import { concernsOthers, namesAfter, type Reason } from "../rebasing/Reason.ts";
import { rebaseEdits, reversalOf } from "../rebasing/rebaseEdits.ts";
import { rebaseFormulas } from "../rebasing/rebaseFormulas.ts";
import { followsList, resizesList } from "../rebasing/resizedLists.ts";
import { thenDeleting } from "../rebasing/shiftOverShift.ts";
import { takeAlong } from "../rebasing/takeAlong.ts";
import type { KeptInstruction } from "./namedItems.ts";

type Insertion = ShiftCells<typeof SheetOp.InsertCells>;

/** What one can do again as often as one likes. */
const WRITING: readonly EditInstruction["t"][] = [
  SheetOp.UpdateCells,
  SheetOp.UpdateElement,
  SheetOp.UpdateColumns,
  SheetOp.UpdateRows,
];

export function isWriting(step: EditInstruction): boolean {
  return WRITING.includes(step.t);
}

function isShift({ t }: EditInstruction): boolean {
  return t === SheetOp.InsertCells || t === SheetOp.DeleteCells;
}

/** What has to be done once a reason is taken back that the steps have come behind, so that they have done all that they say. */
export function doneAgain(steps: readonly KeptInstruction[], reason: Reason): readonly KeptInstruction[] {
  const separate: readonly KeptInstruction[] = steps.flatMap(withSeparateMerges);
  let met = reason;
  const carried: ModelPath[] = [];
  let isSorted = false;
  const isShifted = separate.some(isShift);
  const movesLines = separate.some(isOfLines);
  const lacksFilter = movesFilter(separate) && !rebaseEdits(separate, reason).bundle.some(bringsFilter);
  const lacksRows = separate.some((step) => resizesList(step) && againBehind(step, reason).length > 0);
  return separate.flatMap((step, at) => {
    // Moved rows have taken their formats along.
    if (movesLines && step.t === SheetOp.UpdateRows) return [];
    // What is said of rows that are sorted again has to be placed again, too. Inserted and deleted rows move what comes back by themselves.
    const isMoved = !isSorted && isShifted && (placesInRow(step) || resizesList(step));
    const isWhole =
      (isSorted && onlyFollows(step)) || (lacksFilter && bringsFilter(step)) || (lacksRows && followsList(step));
    const again = isMoved ? [] : isWhole ? [step] : againBehind(step, met);
    isSorted ||= isSorting(step) && again.length > 0;
    met = rebaseEdits([step], met).reason;
    // Whoever brings back an element lets it go with its cells.
    if (isElementInstruction(step) && carried.some((path) => isWithin(placeOf(step), path))) return [];
    if (step.t === SheetOp.MoveElement && again.length) {
      carried.push(step.newPath);
      return [];
    }
    // The elements that a deletion moves are placed by whoever takes back the reason.
    const isMet = step.t === SheetOp.DeleteCells ? isShift : concernsOthers;
    // What is put in the place of cells that come back doesn't go with them.
    const stays = step.t === SheetOp.UpdateCells && !!step.cutBack;
    const behind = separate
      .slice(at + 1)
      .filter((other) => isMet(other) && !(stays && isCutting(other)) && !(isSorting(step) && onlyFollows(other)));
    if (!again.length || !behind.length) return again;
    // Until an item is deleted, the later steps find it in its list.
    const isItemLeft = listChangeOf(step)?.t === SheetOp.DeleteElement;
    const later = isItemLeft
      ? rebaseEdits(behind, { ...reason, bundle: reversalOf([step], reason.names) }).bundle
      : behind;
    return rebaseEdits(again, { ...reason, bundle: later }).bundle;
  });
}

function againBehind(step: KeptInstruction, reason: Reason): readonly KeptInstruction[] {
  const isWork =
    (concernsOthers(step) && !(isElementInstruction(step) && step.sideEffect)) ||
    (step.t === SheetOp.UpdateCells && step.rollback);
  // Who has deleted the same as another user lets that one have it back, but not what one of them has put there and taken back himself.
  const isUndone = [step, ...reason.bundle].some(({ t, rollback }) => t === SheetOp.DeleteElement && rollback);
  if (!isWork || (step.t === SheetOp.DeleteElement && !isUndone)) return [];
  const { isHurt, isGivenUp, bundle } = rebaseEdits([step], reason);
  if (!isHurt || isGivenUp) return [];
  const written = reason.bundle.filter((other) => other.t === SheetOp.UpdateCells);
  if (isCutting(step) && written.length === reason.bundle.length)
    return written.flatMap(writtenBy).flatMap((other) => commonCells(withoutCut(step) as UpdateCells, other));
  if (!bundle.length) return [withoutCut(step)];
  const back = reversalOf(reason.bundle, reason.names);
  const names = reason.bundle.reduce(namesAfter, reason.names);
  if (step.t === SheetOp.InsertElement) {
    const takers = reason.mark ? [reason.mark.id] : [];
    const [there] = rebaseEdits(back, { bundle, names }, [], takers).reason.bundle.filter(({ t }) => t === step.t);
    const { content, path: _, ...kept } = step;
    const [list, index] = [there?.path.slice(0, -1), there?.path.at(-1)];
    return list
      ? [{ ...kept, t: SheetOp.UpdateElement, path: list, prop: `${index}`, v: content } as KeptInstruction]
      : [];
  }
  if (step.t === SheetOp.InsertCells) return cellsLostFrom(step, reason);
  if (step.t === SheetOp.DeleteCells) {
    const done = rebaseEdits(bundle, { bundle: back, names }).bundle;
    return rebaseEdits([step], { bundle: done, names: reason.names }).bundle;
  }
  if (isSorting(step)) {
    const done = rebaseEdits(bundle, { bundle: back, names }).bundle.filter(isSorting);
    return [withoutGathering(done.reduce(sortedAgain, step)) as KeptInstruction];
  }
  if (step.t !== SheetOp.UpdateCells) return isWriting(step) ? [step] : [];
  const pieces = rebaseEdits(bundle, { bundle: back, names }).bundle.filter(({ t }) => t === step.t) as UpdateCells[];
  if (!isMergesOnly(step))
    return reason.bundle.some(isShift) ? missingFrom(pieces, withoutCut(step) as UpdateCells) : [withoutCut(step)];
  const torn = pieces.flatMap(({ mergedCellsToInsert = [] }) => mergedCellsToInsert);
  return [{ ...step, mergedCellsToDelete: [...(step.mergedCellsToDelete ?? []), ...torn] }];
}

/**
 * The cells of columns that come back where another user has deleted rows, or the other way round, and the formulas that have lost what they
 * read.
 */
function cellsLostFrom(step: KeptInstruction & Insertion, reason: Reason): readonly KeptInstruction[] {
  const { path, rows, named } = step;
  if (!rows) return [];
  const { rows: _, ...room } = step;
  const written: UpdateCells = { t: SheetOp.UpdateCells, path, rows, sparse: true, comesBack: true };
  const behind = rebaseEdits([room], reason).reason;
  const { bundle: left, isHurt } = rebaseEdits([written], behind);
  if (!isHurt) return [];
  const names = behind.bundle.reduce(namesAfter, behind.names);
  const back = rebaseEdits(left, { bundle: reversalOf(behind.bundle, behind.names), names }).bundle;
  const lost = looseCellsOf(cellsOf(rows));
  for (const piece of back) {
    if (piece.t !== SheetOp.UpdateCells) continue;
    const present = looseCellsOf(cellsOf(piece.rows));
    present.walk(WHOLE_SHEET, (row, col) => {
      if (isEqual(present.formulaAt(row, col), lost.formulaAt(row, col))) lost.clear([row, col, row, col]);
    });
  }
  return lost.usedArea ? [{ ...written, path: [path[0], ...lost.usedArea], rows: lost, ...(named && { named }) }] : [];
}

/** The cells that are in none of the pieces which other users have left of a step, and those whose formulas no longer read the same there. */
function missingFrom(pieces: readonly UpdateCells[], step: UpdateCells): readonly KeptInstruction[] {
  const [sheet] = step.path;
  const missing = subtractRanges([rangeOf(step.path)], rangesOn(sheet, pieces)).flatMap((range) =>
    commonCells(step, { t: step.t, path: [sheet, ...range], rows: [] }),
  );
  if (!changesValues(step)) return missing;
  const own = looseCellsOf(cellsOf(step.rows));
  const left = pieces.map(({ rows }) => looseCellsOf(cellsOf(rows)));
  const rows = new CellStore();
  own.walkFormulas((row, col, formula) => {
    const there = left.flatMap((cells) => cells.formulaAt(row, col) ?? []);
    if (there.length && !isEqual(there[0], formula)) rows.copyCell(row, col, own);
  });
  const area = rows.usedArea;
  return area ? [...missing, { ...step, path: [sheet, ...area], rows, sparse: true, sideEffect: true }] : missing;
}

function rangesOn(sheet: number, steps: readonly EditInstruction[]): Range[] {
  return steps.flatMap(({ path }) => (path[0] === sheet ? [rangeOf(path as RangePath)] : []));
}

/** An edit that also says what it would have deleted of a later one's cells, for the time when this is taken back. */
export function withDeletedTwice(reason: Reason, later: readonly KeptInstruction[], by: string): Reason {
  const { mark, names } = reason;
  const shifts = later.filter(isShift);
  const deletions = reason.bundle.filter(({ t }) => t === SheetOp.DeleteCells);
  if (!mark || !deletions.length || !shifts.some(({ t }) => t === SheetOp.DeleteCells)) return reason;
  const steps = doneAgain(deletions, { bundle: shifts, names });
  if (!steps.length) return reason;
  const withheld = { by, back: reversalOf(shifts, names), steps };
  return { ...reason, mark: { ...mark, withheld: [...(mark.withheld ?? []), withheld] } };
}

/** The same for a time when nobody can write into the cells of a cut any more. */
function withoutCut(step: KeptInstruction): KeptInstruction {
  if (step.t !== SheetOp.UpdateCells || !(isCutting(step) || step.cutBack)) return step;
  const { taken: _, cutBack: __, movesLines: ___, ...plain } = step as Cutting & Partial<OfLines>;
  return plain;
}

/** What follows cells by itself, or is each user's own. */
const NOT_PLACED: readonly string[] = ["sheetData", "mergeCells", "cols", "dimension", "sheetViews"];

/**
 * Blank cells that other users have inserted into a sheet, and taken back while that was gone. Returns what lets all that it comes back with follow
 * their deletion, and nothing if it comes back as it was before they were there.
 */
function followDeletion(
  sheet: Record<string, unknown>,
  deletion: ShiftCells<typeof SheetOp.DeleteCells>,
  names: readonly string[],
): readonly EditInstruction[] | undefined {
  const cells = cellsOf(sheet.sheetData as Rows);
  if (hasContent(cells, rangeOf(deletion.path))) return undefined;
  shiftStore(cells, deletion);
  const path = ["worksheet", deletion.path[0]];
  const updates = Object.entries(sheet).flatMap(([prop, v]) => {
    const update = { t: SheetOp.UpdateElement, path, prop, v } as const;
    const along = NOT_PLACED.includes(prop) ? undefined : takeAlong(deletion, update, names);
    if (along?.updates.length) sheet[prop] = (along.reason as UpdateElement).v;
    return along?.updates ?? [];
  });
  sheet.sheetData = cells;
  return updates;
}

/** What is due to an edit that has been taken back, behind the steps that do so. Elements are placed once all cells are. */
export function withGiven(
  steps: readonly KeptInstruction[],
  given: readonly KeptInstruction[],
  reason: Reason,
): readonly KeptInstruction[] {
  const writing = given.filter(({ t }) => t !== SheetOp.DeleteCells);
  const start = steps.findLastIndex((step) => isShift(step) || step.t === SheetOp.AddWorksheet) + 1;
  const returned = steps.flatMap((step, at) => {
    if (step.t !== SheetOp.InsertCells) return [];
    const later = steps.slice(at + 1, start);
    const path = later.reduce<RangePath | null>((place, next) => place && cellsAfterStep(place, next), step.path);
    return path ? { ...step, path } : [];
  });
  const sheets = new Map(
    steps.flatMap((step) => {
      const content = step.t === SheetOp.AddWorksheet && step.rollbackData?.content;
      return typeof content === "object" ? [[step.path[0], { ...content } as Record<string, unknown>] as const] : [];
    }),
  );
  let names = [...reason.bundle, ...steps.slice(0, start)].reduce(namesAfter, reason.names);
  const following: EditInstruction[] = [];
  // Whatever else other users have done since, nothing may go but what has just come back, and rows that are blank.
  const deletions = given.filter((step) => {
    if (step.t !== SheetOp.DeleteCells) return false;
    const sheet = sheets.get(step.path[0]);
    if (!sheet) return step.ifBlank || !subtractRanges([rangeOf(step.path)], rangesOn(step.path[0], returned)).length;
    const updates = followDeletion(sheet, step, names);
    following.push(...(updates ?? []));
    return !!updates;
  });
  const thenWriting = (all: readonly KeptInstruction[]) =>
    writing.reduce((before, step) => {
      // Formulas that come back call a thing by the name that it gets now.
      const named = isNaming(step) ? before.map((other) => rebaseFormulas(other, step, names)) : before;
      return thenTaking(named, step, reason.names);
    }, all);
  if (!deletions.length) return thenWriting(steps);
  const placed = steps.slice(start).flatMap((step) => {
    const { bundle } = rebaseEdits([step], { bundle: deletions, names });
    names = namesAfter(names, step);
    return bundle;
  });
  const shifts = deletions.reduce<readonly KeptInstruction[]>(thenDeleting, steps.slice(0, start));
  return thenWriting([...shifts, ...following, ...placed]);
}

/** Steps and then one that may delete an element. What they would only have brought for that isn't there at all. */
export function thenTaking<Step extends EditInstruction>(
  steps: readonly Step[],
  next: Step,
  names: readonly string[],
): readonly Step[] {
  let path = next.t === SheetOp.DeleteElement ? next.path : undefined;
  for (let at = steps.length - 1; path && at >= 0; at--) {
    const step: EditInstruction = steps[at]!;
    if (!isElementInstruction(step) || step.t === SheetOp.UpdateElement) continue;
    if (step.t === SheetOp.InsertElement && isWithin(path, step.path) && isWithin(step.path, path)) {
      const taken = { t: SheetOp.DeleteElement, path } as const;
      const { bundle } = rebaseEdits(steps.slice(at + 1), { bundle: [taken], names });
      return [...steps.slice(0, at), ...(bundle as readonly Step[])];
    }
    const [back] = reversalOf([step], names) as ListChange[];
    if (back) path = itemAfter(path, back);
  }
  return [...steps, next];
}
