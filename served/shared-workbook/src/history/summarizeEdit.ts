import {
  cellsAfterStep,
  type EditInstruction,
  type EditSummary,
  isSheetChange,
  mergeIndexOf,
  reverseMoves,
  SheetOp,
} from "@zorvy/instructions";
import {
  boundingRange,
  type CellShift,
  fromA1Text,
  intersectRanges,
  isWholeColumns,
  openRange,
  type RangePath,
  rangeOf,
  reverseShift,
  ShiftAxis,
  spanOf,
  withSpan,
} from "@zorvy/ranges";
import { isEqual, isPlainObject } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { isGrowing } from "../rebasing/newRows.ts";
import { isMergesOnly, withSeparateMerges } from "../rebasing/overCells.ts";
import { type ElementInstruction, isElementInstruction, placeOf } from "../rebasing/overElements.ts";
import { isSorting } from "../rebasing/overSorting.ts";
import { renamingOf } from "../rebasing/Reason.ts";
import { writesCells } from "./Covers.ts";
import { mergedBy } from "./mergedBy.ts";
import type { RefusedEdit } from "./RefusedEdit.ts";
import { isFiltering } from "./sheetsToFilter.ts";

/** Where in a workbook things are that users know, each in a list of its own. Those that other users bring along come last. */
const ELEMENTS = {
  comment: /^worksheet\.\d+\.(threadedComments|comments)\b/,
  link: /^worksheet\.\d+\.hyperlinks\b/,
  validation: /^worksheet\.\d+\.dataValidations\b/,
  rule: /^worksheet\.\d+\.conditionalFormatting\b/,
  filter: /^worksheet\.\d+\.(autoFilter\b|tableParts\.tablePart\.\d+\.table\.autoFilter(\.filterColumn\b|$))/,
  table: /^worksheet\.\d+\.tableParts\b/,
  drawing: /^worksheet\.\d+\.drawing\b/,
  name: /^workbook\.definedNames\b/,
} as const;

/** Tells what an edit is about, or the one that is undone or redone, with the places and names that this has now. */
export function summarizeEdit(edit: RefusedEdit, model: SpreadsheetModel): EditSummary {
  const { way } = edit;
  const summary = summarizeSteps(edit, model);
  if (way === "new") return { ...summary, ...(isOfChange(summary) && causeOf(edit, model)) };
  const { act } = summary;
  return { ...summary, way, act: (way === "undo" && OPPOSITES[act]) || act };
}

function isOfChange({ thing, act }: EditSummary): boolean {
  return thing === "cells" && act === "changed";
}

function causeOf({ steps, since }: RefusedEdit, { worksheet }: SpreadsheetModel): Pick<EditSummary, "cause"> {
  const written = steps.filter((step) => step.t === SheetOp.UpdateCells && !step.sideEffect);
  let place = written.length === 1 ? (written[0]!.path as RangePath) : undefined;
  if (!place || !isEqual(place.slice(1, 3), place.slice(3))) return {};
  let isReplaced = false;
  for (const step of since) {
    const next = cellsAfterStep(place, step);
    if (!next) return { cause: "deleted" };
    isReplaced ||=
      writesCells(step) && step.path[0] === place[0] && !!intersectRanges(rangeOf(step.path), rangeOf(place));
    place = next;
  }
  const [sheet, row, col] = place;
  const merge = worksheet[sheet] && mergeIndexOf(worksheet[sheet]).at(row, col);
  if (merge && !isEqual(merge.range.slice(0, 2), [row, col])) return { cause: "merged" };
  return isReplaced ? { cause: "replaced" } : {};
}

/** Each row that is followed by itself costs time. */
const MOST_ROWS = 500;

const OPPOSITES: Partial<Record<EditSummary["act"], EditSummary["act"]>> = { added: "deleted", deleted: "added" };

/** Most instructions of an edit only follow from one of them. */
function summarizeSteps({ way, steps, names, since }: RefusedEdit, { workbook }: SpreadsheetModel): EditSummary {
  const own = steps.filter((step) => !step.sideEffect);
  const placeNow = (path: RangePath) => placeAfter(path, since);
  const nameOf = (sheet: number) => {
    const place = placeNow([sheet, -1, -1, -1, -1]);
    return place ? workbook.sheets.sheet[place[0]]?.name : names[sheet];
  };
  // Where cells are gone, other users have come to their place, to which nothing has happened.
  const onCells = (act: EditSummary["act"], path: RangePath): EditSummary => ({
    thing: "cells",
    act,
    range: placeNow(path) ?? (way === "new" ? undefined : path),
  });

  const change = own.find(isSheetChange);
  if (change?.t === SheetOp.AddWorksheet) return { thing: "sheet", act: "added", name: change.name };
  if (change) {
    const act = change.t === SheetOp.DeleteWorksheet ? "deleted" : "moved";
    return { thing: "sheet", act, name: nameOf(change.path[0]) };
  }
  for (const step of own) {
    const renaming = renamingOf(step);
    if (renaming) return { thing: "sheet", act: "renamed", name: nameOf(renaming.sheet), newName: renaming.name };
  }
  for (const step of own) {
    const cut = step.t === SheetOp.UpdateCells ? (step.cutOptions ?? step.cutBack) : undefined;
    if (cut) return onCells("moved", cut.srcPath);
  }
  // Who deletes all rows of a table leaves it a blank one.
  const deletion = way === "undo" ? SheetOp.InsertCells : SheetOp.DeleteCells;
  const shifts = own.filter(isShift);
  const step = shifts.find(({ t }) => t === deletion) ?? shifts[0];
  if (step) {
    // Where a filter hides rows, those in sight are deleted one by one.
    const ranges = shifts.filter(({ t }) => t === step.t).map((shift) => linesNow(shift, own, since));
    const range = ranges.includes(undefined) ? undefined : boundingRange(ranges.map((path) => rangeOf(path!)));
    return {
      thing: "cells",
      act: step.t === SheetOp.DeleteCells ? "deleted" : "added",
      range: range && [ranges[0]![0], ...openRange(range)],
    };
  }
  const sorting = own.find(isSorting);
  if (sorting) return onCells("sorted", sorting.path);
  const [merged] = mergedBy(own);
  if (merged) return onCells("merged", merged);
  // A list takes in what is typed below it, with all that belongs to its rows.
  const typed = own.some(isGrowing) ? own.findLast(({ t }) => t === SheetOp.UpdateCells) : undefined;
  if (typed) return onCells("changed", typed.path as RangePath);
  const elements = own.filter(isElementInstruction);
  for (const [thing, place] of Object.entries(ELEMENTS) as [keyof typeof ELEMENTS, RegExp][]) {
    const found = elements.filter((step) => place.test(placeOf(step).join(".")));
    if (found.length) return { thing, act: thing === "filter" ? actOnFilter(found) : actOn(found) };
  }
  if (own.some(isFiltering)) return { thing: "filter", act: "changed" };
  for (const step of own) {
    const path = cellsIn(step);
    if (path) return onCells("changed", path);
  }
  for (const step of elements) {
    const [, sheet] = /^(?:worksheet|workbook\.sheets\.sheet)\.(\d+)/.exec(placeOf(step).join(".")) ?? [];
    if (sheet) return { thing: "sheet", act: "changed", name: nameOf(Number(sheet)) };
  }
  return { thing: "other", act: "changed" };
}

function isShift(step: EditInstruction): step is EditInstruction & CellShift {
  return step.t === SheetOp.InsertCells || step.t === SheetOp.DeleteCells;
}

function placeAfter(path: RangePath, steps: readonly EditInstruction[]): RangePath | null {
  return steps.reduce((at: RangePath | null, step) => at && cellsAfterStep(at, step), path);
}

/** Where the cells are now that one step of an edit was to insert or delete. */
function linesNow(
  shift: EditInstruction & CellShift,
  own: readonly EditInstruction[],
  since: readonly EditInstruction[],
): RangePath | undefined {
  // Rows that other users have sorted may go back to their places before they are deleted.
  const before = own.slice(0, own.indexOf(shift)).filter((other) => isSorting(other) || isShift(other));
  const back = before.map((other) =>
    isSorting(other) ? { ...other, movedRows: reverseMoves(other.movedRows) } : reverseShift(other),
  );
  return linesAfter(shift.path, [...back.reverse(), ...since]);
}

/** Where cells are that an edit was to delete. Nothing tells that of several rows which other users have sorted among the rest. */
function linesAfter(path: RangePath, steps: readonly EditInstruction[]): RangePath | undefined {
  const [first, last] = spanOf(path, ShiftAxis.Y);
  if (first === last || isWholeColumns(rangeOf(path)) || !steps.some(isSorting)) return placeAfter(path, steps) ?? path;
  if (last - first >= MOST_ROWS) return undefined;
  const rows = Array.from({ length: last - first + 1 }, (_, at) => first + at).flatMap((row) => {
    const place = placeAfter(withSpan(path, ShiftAxis.Y, [row, row]), steps);
    return place ? spanOf(place, ShiftAxis.Y)[0] : [];
  });
  const [top, bottom] = [Math.min(...rows), Math.max(...rows)];
  return bottom - top === last - first ? withSpan(path, ShiftAxis.Y, [top, bottom]) : undefined;
}

/** The cells that a step writes or merges, or whose rows or columns it changes. */
function cellsIn(step: EditInstruction): RangePath | undefined {
  if (step.t === SheetOp.UpdateRows || step.t === SheetOp.UpdateColumns) return step.path;
  for (const part of withSeparateMerges(step)) {
    if (part.t !== SheetOp.UpdateCells) continue;
    if (!isMergesOnly(part)) return part.path;
    const [merge] = [...(part.mergedCellsToInsert ?? []), ...(part.mergedCellsToDelete ?? [])];
    const range = fromA1Text(merge?.ref ?? "");
    if (range) return [part.path[0], ...range];
  }
  return undefined;
}

/** Other elements of a list may only have to follow from one that comes or goes. */
function actOn(steps: readonly ElementInstruction[]): EditSummary["act"] {
  const step = steps.find(({ t }) => t !== SheetOp.UpdateElement);
  if (step?.t === SheetOp.InsertElement) return "added";
  return step?.t === SheetOp.DeleteElement ? "deleted" : "changed";
}

/** What a filter asks for is a change of it, and so is another one in its place. */
function actOnFilter(steps: readonly ElementInstruction[]): EditSummary["act"] {
  const acts = steps.flatMap((step) => {
    if (step.t !== SheetOp.UpdateElement || !/autoFilter(\.ref)?$/.test(placeOf(step).join("."))) return [];
    const ref = isPlainObject(step.v) ? step.v.ref : step.v;
    return ref ? "added" : "deleted";
  });
  return acts[0] && acts.every((act) => act === acts[0]) ? acts[0] : "changed";
}
