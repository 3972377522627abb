import { isSameName } from "@zorvy/formulas";
import {
  cellsOf,
  type EditInstruction,
  hasContent,
  isWithin,
  movesWholeLines,
  SheetOp,
  type UpdateCells,
  type UpdateElement,
} from "@zorvy/instructions";
import {
  containsCell,
  containsRange,
  fromA1Text,
  intersectRanges,
  type Move,
  type Range,
  type RangePath,
  rangeOf,
  ShiftAxis,
  subtractRanges,
  tearsRange,
  WHOLE_SHEET,
} from "@zorvy/ranges";
import { isEqual, isPlainObject } from "@zorvy/utils";
import type { ModelPath } from "@zorvy/workbook";
import { crossLines, isOfLines } from "./acrossLines.ts";
import { isCellMove } from "./cellMoves.ts";
import { carried, isCutting, movesOf, reversed } from "./cutCells.ts";
import { goesWithCells, onlyFollows, rangesIn } from "./followedFields.ts";
import { changesValues, isReturning, isYielding } from "./newerCells.ts";
import { overCells } from "./overCells.ts";
import {
  isElementInstruction,
  isRemovedBy,
  notesSorting,
  placeInFilter,
  placeOf,
  sparesChange,
} from "./overElements.ts";
import { isSorting } from "./overSorting.ts";
import { renamingOf } from "./Reason.ts";
import { resizesList } from "./resizedLists.ts";

/** Whether the user's own step has to be given up as a whole, since one of its instructions would do harm behind one of another user. */
export function conflicts(own: EditInstruction, reason: EditInstruction, withTables: boolean): boolean {
  const rules = [
    crossesMove,
    losesCells,
    losesLines,
    destroysWork,
    strandsConditions,
    partsList,
    tearsTable,
    orphansPivotTable,
    orphansThread,
    hidesReturning,
  ];
  return rules.some((rule) => rule(own, reason, withTables)) || (doublesElement(own, reason) && !placesElement(own));
}

/**
 * Whether the user's own instruction would put an element on cells to which the other user has given one of its kind. It stays where
 * it is then, and the rest of the step is done.
 */
export function isPlaceTaken(own: EditInstruction, reason: EditInstruction): boolean {
  return placesElement(own) && (doublesElement(own, reason) || tearsList(reason, own));
}

/** Whether a cut table can't go along with its cells, since the other user has changed its columns, or the tables at its new place. */
export function strandsTable(own: EditInstruction, reason: EditInstruction): boolean {
  if (!resizesList(own)) return false;
  const isInside = changesTable(reason) && !givesName(reason) && isWithin(reason.path, own.path);
  return isInside || isPlaceTaken(own, reason);
}

/**
 * Whether both name the same thing, and the user's own step would leave formulas that call it what it isn't called. Those of a new
 * edit still follow a sheet.
 */
export function losesName(own: EditInstruction, reason: EditInstruction, takesBack: boolean): boolean {
  if (!givesName(own) || !givesName(reason) || !isEqual(placeOf(own).map(String), placeOf(reason).map(String)))
    return false;
  return takesBack || (own.v !== reason.v && !renamingOf(own));
}

function givesName(step: EditInstruction): step is UpdateElement {
  return step.t === SheetOp.UpdateElement && step.prop === "name" && !step.sideEffect;
}

/** Whether a step says on which cells an element lies. */
export function placesElement(step: EditInstruction): boolean {
  return step.t === SheetOp.UpdateElement && /^(ref|sqref)$/.test(step.prop);
}

/**
 * Whether both move cells, and the ranges that these leave or reach have any in common. To have parts of such moves would lose
 * cells once both users take theirs back.
 */
function crossesMove(own: EditInstruction, reason: EditInstruction): boolean {
  if (own.t !== SheetOp.UpdateCells || reason.t !== SheetOp.UpdateCells) return false;
  const pathsOf = (moves: readonly Move[]) => moves.flatMap(({ srcPath, dstPath }) => [srcPath, dstPath]);
  const others = pathsOf(isCellMove(reason) ? reason.moves : movesOf(reason));
  return pathsOf(movesBy(own)).some((path) =>
    others.some(
      (other) => other[0] === path[0] && intersectRanges(rangeOf(other), rangeOf(path)) && !crossLines(other, path),
    ),
  );
}

/** Whether the user's own instruction moves only some cells of a list, or takes it elsewhere without the rows that the other user has added to it. */
function partsList(own: EditInstruction, reason: EditInstruction): boolean {
  if (tearsList(own, reason)) return true;
  if (own.t !== SheetOp.UpdateCells || !resizesList(reason) || goesWithCells(reason)) return false;
  return rangesIn("ref", reason.v).some((list) => {
    const [top, left, , right] = list;
    return movesBy(own).some(({ srcPath: [sheet, ...cells] }) => {
      const isHeaderMoved = sheet === Number(reason.path[1]) && containsRange(cells, [top, left, top, right]);
      return isHeaderMoved && !containsRange(cells, list);
    });
  });
}

/** Whether a shift moves only some cells of a list that another step has resized. */
function tearsList(shift: EditInstruction, resizing: EditInstruction): boolean {
  if ((shift.t !== SheetOp.InsertCells && shift.t !== SheetOp.DeleteCells) || !resizesList(resizing)) return false;
  return rangesIn("ref", resizing.v).some((list) => tearsRange([Number(resizing.path[1]), ...list], shift));
}

/**
 * Whether the user's own instruction takes cells that are still there to a place of which the other user has deleted some, or would
 * cut cells that the other has deleted, or put them back, and so let them return. Blank ones don't matter on the way back.
 */
export function losesCells(own: EditInstruction, reason: EditInstruction): boolean {
  if (own.t !== SheetOp.UpdateCells || (reason.t !== SheetOp.DeleteCells && reason.t !== SheetOp.DeleteWorksheet))
    return false;
  const deleted = reason.t === SheetOp.DeleteCells ? rangeOf(reason.path) : WHOLE_SHEET;
  const goneAt = ([sheet, ...place]: RangePath) => (sheet === reason.path[0] ? intersectRanges(place, deleted) : null);
  const losesPlace = (move: Move) => {
    const gone = goneAt(move.dstPath);
    if (!gone) return false;
    const [from, ...cells] = carried([reason.path[0], ...gone], reversed(move));
    return from !== reason.path[0] || subtractRanges([cells], [deleted]).length > 0;
  };
  const taken = isCutting(own) ? own.taken : undefined;
  const isFilled = (cells: Range) => !taken?.isBack || hasContent(cellsOf(taken.seen), cells);
  return movesBy(own).some((move) => {
    const back = reversed(move);
    const [from, to] = [goneAt(move.srcPath), goneAt(move.dstPath)];
    const isLeft = to && losesPlace(move) && isFilled(rangeOf(carried([reason.path[0], ...to], back)));
    return isLeft || (taken && from && losesPlace(back) && isFilled(from));
  });
}

/** Whether the user's own instruction moves rows or columns of which the other user has deleted some. */
function losesLines(own: EditInstruction, reason: EditInstruction): boolean {
  if (!isOfLines(own) || reason.t !== SheetOp.DeleteCells) return false;
  return movesOf(own).some(
    ({ srcPath }) =>
      srcPath[0] === reason.path[0] &&
      intersectRanges(rangeOf(srcPath), rangeOf(reason.path)) &&
      !crossLines(srcPath, reason.path),
  );
}

/** From where to where the user's own instruction takes cells, or puts them back. */
function movesBy(own: UpdateCells): readonly Move[] {
  return isCutting(own) ? own.taken.moves : [];
}

const ON_CELLS = /^worksheet\.\d+\.(comments|threadedComments|hyperlinks|legacyDrawing)\b/;

/**
 * Whether the user's own instruction deletes cells or a sheet that the other user has typed into, or given a name, or undoes an element
 * that the other has changed. Who sorts cells has typed nothing.
 */
export function destroysWork(own: EditInstruction, reason: EditInstruction): boolean {
  if (own.t === SheetOp.DeleteElement && isElementInstruction(reason)) {
    if (!isRemovedBy(reason, own) || !sparesChange(own, reason)) return false;
    // It has only gone with its cell, or has lost that.
    const isLoose =
      reason.t === SheetOp.UpdateElement && reason.prop === "ref" && (reason.v ?? undefined) === undefined;
    return !ON_CELLS.test(reason.path.join(".")) || !(isLoose || onlyFollows(reason));
  }
  if (own.t === SheetOp.DeleteWorksheet && !reason.sideEffect && renamingOf(reason)?.sheet === own.path[0]) return true;
  if (own.t === SheetOp.DeleteWorksheet && (reason.t === SheetOp.InsertElement || reason.t === SheetOp.UpdateElement)) {
    const given =
      reason.t === SheetOp.InsertElement
        ? reason.content
        : reason.prop === "localSheetId"
          ? { localSheetId: reason.v }
          : reason.v;
    return isPlainObject(given) && given.localSheetId === own.path[0];
  }
  if (
    (own.t !== SheetOp.DeleteCells && own.t !== SheetOp.DeleteWorksheet) ||
    reason.t !== SheetOp.UpdateCells ||
    own.path[0] !== reason.path[0] ||
    reason.comesBack ||
    !changesValues(reason) ||
    isSorting(reason)
  )
    return false;
  return hasContent(cellsOf(reason.rows), own.t === SheetOp.DeleteCells ? rangeOf(own.path) : WHOLE_SHEET);
}

/**
 * Whether the user's own instruction would take a sheet's filter away though the other user says what it lets through. That goes with the
 * whole filter, if he doesn't just undo something, but not with its range alone.
 */
function strandsConditions(own: EditInstruction, reason: EditInstruction): boolean {
  const [removed, asked] = [placeInFilter(own), placeInFilter(reason)];
  if (!removed || !asked?.length || Number(own.path[1]) !== Number(reason.path[1])) return false;
  const isRemoval = own.t === SheetOp.UpdateElement && (!removed.length || (`${removed}` === "ref" && !own.v));
  const isAsking =
    reason.t === SheetOp.UpdateElement ? reason.prop !== "ref" && !!reason.v : reason.t !== SheetOp.DeleteElement;
  return isRemoval && isAsking && (removed.length > 0 || sparesChange(own, reason));
}

/** Whether both have put something where there can be only one: a note, a link or a validation on a cell, or a name. */
function doublesElement(own: EditInstruction, reason: EditInstruction): boolean {
  const [first, second] = [claimOf(own), claimOf(reason)];
  if (!first || !second || first.list.length !== second.list.length || !isWithin(first.list, second.list)) return false;
  const isSameItem =
    own.t === SheetOp.UpdateElement && reason.t === SheetOp.UpdateElement && isWithin(own.path, reason.path);
  if (isSameItem) return false;
  const list = first.list.at(-1);
  if (list === "definedName") {
    const isSameSheet =
      own.t === SheetOp.UpdateElement ||
      reason.t === SheetOp.UpdateElement ||
      first.localSheetId === second.localSheetId;
    return isSameSheet && isSameName(`${first.name}`, `${second.name}`);
  }
  const rangesOf = ({ ref, sqref }: Claim) => [...rangesIn("ref", ref), ...rangesIn("sqref", sqref)];
  const isSingle = /^(comment|dataValidation|hyperlink|tablePart)$/.test(`${list}`);
  return isSingle && rangesOf(first).some((range) => rangesOf(second).some((other) => intersectRanges(range, other)));
}

/** The list that an element is in, and the name or the cells that it gets. */
type Claim = { readonly list: ModelPath } & Readonly<Record<string, unknown>>;

function claimOf(step: EditInstruction): Claim | undefined {
  if (step.t !== SheetOp.InsertElement && step.t !== SheetOp.UpdateElement) return undefined;
  // The list is one of parts, which hold a table each.
  const list = step.path.slice(0, step.path.at(-1) === "table" ? -2 : -1);
  if (step.t === SheetOp.InsertElement) {
    const content = isPlainObject(step.content) ? (step.content.table ?? step.content) : undefined;
    return isPlainObject(content) ? { ...content, list } : undefined;
  }
  return /^(name|ref|sqref)$/.test(step.prop) ? { [step.prop]: step.v, list } : undefined;
}

/** Whether a note would become the first comment of a thread, though the other user has deleted it. */
function orphansThread(own: EditInstruction, reason: EditInstruction): boolean {
  const joinsThread = own.t === SheetOp.UpdateElement && own.prop === "uid" && own.path[2] === "comments";
  return joinsThread && reason.t === SheetOp.DeleteElement && isWithin(own.path, reason.path);
}

/** How many rows a table has, how it was sorted last, and what it filters, is nothing that its cells have to agree with. */
export function changesTable(step: EditInstruction): boolean {
  const { path } = step;
  const isTable = path[0] === "worksheet" && (path[2] === "tableParts" || path[2] === "pivotTables");
  const isResized = resizesList(step) && !goesWithCells(step);
  return isTable && !notesSorting(step) && !filtersTable(step) && !isResized && !countsTotals(step);
}

/** Whether a step says that the last row of a table holds its totals, or does so no longer. This goes and comes with that row. */
function countsTotals(step: EditInstruction): boolean {
  return step.t === SheetOp.UpdateElement && step.prop === "totalsRowCount";
}

function filtersTable(step: EditInstruction): boolean {
  return step.path[2] === "tableParts" && isElementInstruction(step) && placeOf(step).includes("autoFilter");
}

/**
 * A table has to agree with its cells, so a step that changes one is taken back whole or not at all. `withTables` says that the
 * own instruction belongs to such a step.
 */
function tearsTable(own: EditInstruction, reason: EditInstruction, withTables: boolean): boolean {
  // Cells that are blank already may have to become so once more, which takes nothing from anybody.
  const isIdle = isYielding(own) && !own.changed;
  if (own.t === SheetOp.UpdateCells && reason.t === SheetOp.UpdateCells)
    return (
      withTables &&
      !isIdle &&
      !own.sideEffect &&
      !isSorting(own) &&
      !isSorting(reason) &&
      overCells(own, reason)[0] !== own
    );
  if (agreeOnTable(own, reason)) return false;
  if (!changesTable(own) && !changesTable(reason)) return false;
  const sheetOf = (step: EditInstruction) =>
    changesTable(step)
      ? Number(step.path[1])
      : step.t === SheetOp.InsertCells || step.t === SheetOp.DeleteCells
        ? step.path[0]
        : undefined;
  // Whole lines take the ranges and formulas of a table along.
  const isCarried =
    (reason.t === SheetOp.InsertCells || reason.t === SheetOp.DeleteCells) &&
    movesWholeLines(reason) &&
    onlyFollows(own);
  return !isCarried && sheetOf(own) === sheetOf(reason);
}

/**
 * Whether a table agrees with its cells once both are done: these come and go with what a table says of them, and each column keeps what
 * a user says of that alone.
 */
function agreeOnTable(one: EditInstruction, other: EditInstruction): boolean {
  if (changesColumn(one) && changesColumn(other)) {
    const isSameField = isWithin(placeOf(one), placeOf(other));
    return !isSameField && !(givesName(one) && givesName(other) && isSameName(`${one.v}`, `${other.v}`));
  }
  if (partsTable(one, other) || partsTable(other, one)) return false;
  return [one, other].every((step) => changesColumn(step) || resizesTable(step));
}

/**
 * Whether a table that one step adds or deletes whole might lose its header to the other one, or get other columns than it has. Two new ones
 * may have the same name.
 */
function partsTable(step: EditInstruction, other: EditInstruction): boolean {
  if (!isOfWhole(other, "tablePart")) return false;
  const isNew = other.t === SheetOp.InsertElement;
  if (step.t !== SheetOp.InsertCells && step.t !== SheetOp.DeleteCells) return isNew && step.t === other.t;
  if (step.md === ShiftAxis.X || !movesWholeLines(step)) return true;
  const headers = isNew && step.t === SheetOp.DeleteCells ? rangesIn("ref", claimOf(other)?.ref) : [];
  return headers.some(([top, left]) => containsCell(rangeOf(step.path), top, left));
}

function resizesTable(step: EditInstruction): boolean {
  if (step.t === SheetOp.InsertCells || step.t === SheetOp.DeleteCells) return true;
  const isWhole = isOfWhole(step, "tableColumn") || isOfWhole(step, "tablePart");
  return isWhole || resizesList(step) || countsTotals(step) || onlyFollows(step);
}

/** Whether a step adds or deletes a whole item of such a list. */
function isOfWhole(step: EditInstruction, list: string): boolean {
  return (step.t === SheetOp.InsertElement || step.t === SheetOp.DeleteElement) && step.path.at(-2) === list;
}

function changesColumn(step: EditInstruction): step is UpdateElement {
  return step.t === SheetOp.UpdateElement && step.path.at(-2) === "tableColumn";
}

/** Whether a sheet would come back with pivot tables, though the other user has taken caches out of the workbook. */
function orphansPivotTable(own: EditInstruction, reason: EditInstruction): boolean {
  const content = own.t === SheetOp.AddWorksheet && own.rollbackData?.content;
  if (typeof content !== "object" || !content.pivotTables?.length) return false;
  return (
    (reason.t === SheetOp.DeleteElement || reason.t === SheetOp.UpdateElement) &&
    isWithin(placeOf(reason), ["workbook", "pivotCaches"])
  );
}

/** Whether the user's own instruction would merge cells that he has only seen empty over others than the first of them. */
function hidesReturning(own: EditInstruction, reason: EditInstruction): boolean {
  if (own.t !== SheetOp.UpdateCells || !isReturning(reason) || own.path[0] !== reason.path[0]) return false;
  return (own.mergedCellsToInsert ?? []).some(({ ref }) => {
    const [top, left, bottom, right] = fromA1Text(ref)!;
    const hidden = subtractRanges([[top, left, bottom, right]], [[top, left, top, left]]);
    return hidden.some((range) => hasContent(cellsOf(reason.rows), range));
  });
}
