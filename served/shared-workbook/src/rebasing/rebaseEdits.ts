import { isSameName } from "@zorvy/formulas";
import {
  cellsOf,
  type EditInstruction,
  type EditMark,
  isWithin,
  movesCells,
  movesWholeLines,
  SheetOp,
  type UpdateElement,
  type Withheld,
} from "@zorvy/instructions";
import { containsRange, limitRangeToGrid, type RangePath, rangeOf } from "@zorvy/ranges";
import { isEqual } from "@zorvy/utils";
import { isOfLines } from "./acrossLines.ts";
import { cellMovesIn, isCellMove, writtenBy } from "./cellMoves.ts";
import { changesTable, conflicts, destroysWork, isPlaceTaken, losesName, strandsTable } from "./conflicts.ts";
import { isCutting } from "./cutCells.ts";
import { goesWithRow, onlyFollows } from "./followedFields.ts";
import { behindNaming } from "./formerName.ts";
import { withFreeDefinedNames } from "./freeDefinedNames.ts";
import { renamingsBetween, withFreeSheetNames } from "./freeSheetNames.ts";
import { withGatherings } from "./gathering.ts";
import { type GivingBack, givesBack, withGivenBack } from "./givenBack.ts";
import { areHidden } from "./hiddenCells.ts";
import { comesSecond, placedInList } from "./listPlaces.ts";
import { hold, isNewer, isReturning, release } from "./newerCells.ts";
import { asGrown, isGrowing, withRowsInFront } from "./newRows.ts";
import { runsOf, withSeparateMerges } from "./overCells.ts";
import {
  bringsFilter,
  isCondition,
  isElementInstruction,
  isRemovedBy,
  listChangeOf,
  movesFilter,
  placeOf,
  takesFilter,
} from "./overElements.ts";
import { isSorting, returnsBeside } from "./overSorting.ts";
import { concernsOthers, namesAfter, type Reason, reasonToSkip, renamingOf } from "./Reason.ts";
import { rebaseFormulas } from "./rebaseFormulas.ts";
import { followsList, growsLists, resizesList, takesInMore } from "./resizedLists.ts";
import { lyingOn, readFromCorners } from "./ruleCorners.ts";
import {
  inCommonStrips,
  linesOverCells,
  movedAmong,
  placeAmong,
  roundPlace,
  withPlaceAmong,
} from "./shiftOverShift.ts";
import { takeAlong, takesAlong, updatesBetween } from "./takeAlong.ts";
import { takesFrom } from "./takesFrom.ts";
import { transformInstructionByReason } from "./transformInstructionByReason.ts";

type Bundle = readonly EditInstruction[];
type Names = readonly string[];

interface RebasedEdits {
  readonly bundle: Bundle;
  readonly reason: Reason;
  /** What of the own bundle has no place any more: whole instructions, and those cells of others that are gone. */
  readonly lost: Bundle;
  /** Whether the other user has taken anything from the own bundle, so that it does less if he takes his own back. */
  readonly isHurt: boolean;
  /** Whether the two can't both be had. */
  readonly isGivenUp: boolean;
}

/**
 * Takes the user's own bundle and another user's that were made for the same workbook, and returns each as it has to be behind
 * the other. What the other user has written stays. The own bundle becomes empty where it can't run as a whole any more. `edits`
 * are the ids of those that it takes back, and `takers` of those that have taken away what it brings back to lists.
 */
export function rebaseEdits(
  own: Bundle,
  reason: Reason,
  edits: readonly string[] = [],
  takers: readonly string[] = edits,
): RebasedEdits {
  if (!own.length) return { bundle: own, reason, lost: own, isHurt: false, isGivenUp: false };
  const { names, mark } = reason;
  const [placed, remote] = withRowsInFront(own, reason);
  const [made, namings] = placed && !edits.length ? withFreeDefinedNames(placed, reason) : [placed, []];
  const lost: EditInstruction[] = [];
  const newNames = newNamesIn(own, names);
  const marks = { edits, takers, by: mark?.id, takenBack: mark?.takesBack ?? [] };
  const following = new Set<EditInstruction>();
  const context = {
    isMoving: own.some(movesCells),
    isCut: own.some((step) => isCutting(step) && !isOfLines(step)),
    withTables: own.some(changesTable),
    areCrossing: !own.some(isOfWholeLines) || !remote.some(isOfWholeLines),
    areGrowing: !edits.length && !mark?.takesBack && [own, remote].every(growsLists),
    newNames,
    ...marks,
    lost,
    following,
    isHurt: false,
  };
  const rebased = made && rebaseBundles(made.flatMap(withSeparateMerges), remote, names, context);
  const namesNow = remote.reduce(namesAfter, names);
  const steps = rebased && withFreeSheetNames(rebased[0], namesNow);
  if (!steps || !keepsSheetsApart(steps, namesNow)) {
    const without = reasonWithout(own, made ? reason : { ...reason, bundle: remote });
    return { bundle: [], reason: without, lost: own, isHurt: true, isGivenUp: true };
  }
  const namesOf = (edits: Bundle) => edits.reduce(namesAfter, namesNow);
  const renamings = renamingsBetween(namesOf(rebased[0]), namesOf(steps));
  // Without its deletion or the sheet's new name, nothing has to follow that.
  const isLeft = (own.some(isDeletion) && !steps.some(movesCells)) || (own.some(renamingOf) && !steps.some(renamingOf));
  // Cut cells take no filter along that the other user has removed.
  const isFilterRemoved = remote.some(takesFilter) && !remote.some(bringsFilter);
  const isFilterGone = isFilterRemoved && movesFilter(own) && !steps.some(takesFilter);
  // Formulas go on reading a list as other users have resized it.
  const isListLeft = !context.isMoving && !context.isCut && own.some(resizesList) && !steps.some(resizesList);
  const bundle = readFromCorners(steps).filter(
    (step, at, all) =>
      !(isLeft && onlyFollows(step)) &&
      !(isListLeft && followsList(step)) &&
      !(isFilterGone && bringsFilter(step)) &&
      !(following.has(step) && isSaidAgain(step, all.slice(at + 1))),
  );
  const marked = mark && {
    mark: markBehind(mark, {
      bundle,
      names: namesNow,
      ...(edits.length > 0 && { mark: { id: "", takesBack: edits } }),
    }),
  };
  return {
    bundle,
    reason: { bundle: [...namings, ...rebased[1], ...renamings], names: own.reduce(namesAfter, names), ...marked },
    lost,
    isHurt: context.isHurt || renamings.length > 0,
    isGivenUp: false,
  };
}

/** Whether a field gets another value before anything but fields changes. */
function isSaidAgain(step: EditInstruction, next: Bundle): boolean {
  const isSame = (other: EditInstruction) =>
    other.t === SheetOp.UpdateElement &&
    step.t === other.t &&
    other.prop === step.prop &&
    isEqual(other.path, step.path);
  const found = next.find((other) => other.t !== SheetOp.UpdateElement || isSame(other));
  return !!found && isSame(found);
}

function isOfWholeLines(step: EditInstruction): boolean {
  return (step.t === SheetOp.InsertCells || step.t === SheetOp.DeleteCells) && movesWholeLines(step);
}

function isDeletion({ t }: EditInstruction): boolean {
  return t === SheetOp.DeleteCells;
}

/** What an edit withholds goes with the cells that other users move, like the edit itself. What they write there takes nothing from it. */
export function markBehind(mark: EditMark, { bundle, ...reason }: Reason): EditMark {
  const others = mark.withheld ? bundle.filter(concernsOthers) : [];
  if (!others.length) return mark;
  const withheld = mark.withheld!.flatMap((due) => {
    const { by, back, steps, former } = due;
    if (former && reason.mark?.takesBack?.includes(former.behind)) return former.withheld;
    const past = rebaseEdits(back, { ...reason, bundle: others });
    const moved = rebaseEdits(steps.map(hold), past.reason).bundle;
    const next = { by, back: past.bundle, steps: steps.some(isNewer) ? moved : moved.map(release) };
    return isOver(next, reason.mark) ? [] : withFormer(next, due, { ...reason, bundle: others });
  });
  return { ...mark, withheld };
}

/** Whether nothing is left of something withheld by the time when it is due. */
function isOver({ by, steps }: Withheld, mark: EditMark | undefined): boolean {
  return !steps.length && !!mark?.takesBack?.includes(by);
}

/** What is `next` of something withheld behind an edit. If that has moved cells or resized a list, it may have taken some of this. */
function withFormer(next: Withheld, withheld: Withheld, { bundle, mark }: Reason): Withheld {
  const mayTake = bundle.some((step) => movesCells(step) || isCellMove(step) || isSorting(step) || resizesList(step));
  const former = mark?.id && mayTake ? { behind: mark.id, withheld } : withheld.former;
  return former ? { ...next, former } : next;
}

/** Another user's bundle as it is behind an own one that can't be had with it: it also takes that back. */
export function reasonWithout(own: Bundle, { bundle: remote, names, mark }: Reason): Reason {
  const moves = own.some(isOfLines) ? undefined : cellMovesIn(own);
  // What lies on cells, or reads them, goes back with these by itself.
  const made = own.some(movesCells) ? own.filter((step) => !onlyFollows(step)) : own;
  const seen = made.flatMap((step) => moves?.get(step) ?? step);
  const bundle = [...reversalOf(seen, names), ...remote];
  return { bundle, names: own.reduce(namesAfter, names), ...(mark && { mark }) };
}

/** What other users see of it when a bundle is taken back that was made for sheets with these names. */
export function reversalOf(bundle: Bundle, names: Names): Bundle {
  const skipped: Bundle[] = [];
  for (const step of bundle) {
    skipped.push(reasonToSkip(step, names));
    names = namesAfter(names, step);
  }
  return skipped.reverse().flat();
}

interface Context {
  /** Whether the own bundle moves cells, and so says where others are. */
  readonly isMoving: boolean;
  /** Whether it takes cells elsewhere. */
  readonly isCut: boolean;
  readonly withTables: boolean;
  /** Whether only one of the users inserts or deletes whole lines, which may cross cells that the other one moves. */
  readonly areCrossing: boolean;
  /** Whether both users have added rows to lists. */
  readonly areGrowing: boolean;
  /** By its former name, what the own bundle calls a sheet. The formulas that follow this come before it. */
  readonly newNames: ReadonlyMap<string, string>;
  readonly edits: readonly string[];
  readonly takers: readonly string[];
  /** The id of the other user's edit. */
  readonly by: string | undefined;
  /** The ids of the edits that this one takes back. */
  readonly takenBack: readonly string[];
  readonly lost: EditInstruction[];
  /** What makes other users' elements follow own moves of cells. Nothing is taken from the own bundle if these are gone. */
  readonly following: Set<EditInstruction>;
  isHurt: boolean;
}

/** Nothing where an instruction of the one tears one of the other. */
function rebaseBundles(
  own: Bundle,
  remote: Bundle,
  names: Names,
  context: Context,
): [own: Bundle, remote: Bundle] | undefined {
  if (own.length === 1 && remote.length === 1) return rebasePair(own[0]!, remote[0]!, names, context);
  const rebased: Bundle[] = [];
  remote = withGatherings(remote);
  for (const step of withGatherings(own)) {
    let pieces: Bundle = [step];
    let namesNow = names;
    const carried: Bundle[] = [];
    for (const reason of remote) {
      const both = rebaseBundles(pieces, [reason], namesNow, context);
      if (!both) return undefined;
      pieces = both[0];
      carried.push(both[1]);
      namesNow = namesAfter(namesNow, reason);
    }
    rebased.push(pieces);
    remote = carried.flat();
    names = namesAfter(names, step);
  }
  return [rebased.flat(), remote];
}

function rebasePair(
  own: EditInstruction,
  reason: EditInstruction,
  names: Names,
  context: Context,
): [Bundle, Bundle] | undefined {
  if (givesBack(reason)) return besideGivenBack(own, reason, names, context);
  // Other users' work lets a table keep the row that only stands there in the place of those that come back.
  if (own.t === SheetOp.DeleteCells && own.ifBlank && destroysWork(own, reason)) {
    context.isHurt = true;
    return [[], [...reasonToSkip(own, names), reason]];
  }
  if (conflicts(own, reason, context.withTables)) return undefined;
  if (losesName(own, reason, context.edits.length > 0)) return undefined;
  if (context.isCut && strandsTable(own, reason)) return undefined;
  if (context.edits.length > 0 && returnsBeside(own, reason)) return undefined;
  if (takesAlong(own) && isElementInstruction(reason)) {
    const along = takeAlong(own, reason, names);
    // What is said of a row is deleted with it, wherever other users have sorted it to.
    if (!along && goesWithRow(reason)) return [[own], []];
    // A column goes with the conditions that other users have given it. The own bundle removes those that it has known.
    if (!along && isCondition(reason))
      return reason.t === SheetOp.InsertElement
        ? [[own, { t: SheetOp.DeleteElement, path: reason.path, content: reason.content }], []]
        : [[own], [reason]];
    for (const update of along?.updates ?? []) context.following.add(update);
    return along && [[own, ...along.updates], [along.reason]];
  }
  // Rows take along the formats and sizes that other users have just given them.
  if (isOfLines(own) && isCutting(own) && reason.t === SheetOp.UpdateRows && concernsOthers(reason)) {
    const moved = transformInstructionByReason(reason, own, true)!;
    return [
      [own, ...moved.filter((step) => !containsRange(rangeOf(reason.path), rangeOf(step.path as RangePath)))],
      moved,
    ];
  }
  if (!context.following.has(own) && outlastsPlace(own, reason))
    return [[own], [{ ...reason, v: own.v } as UpdateElement]];
  const areInsertions = own.t === SheetOp.InsertCells && reason.t === SheetOp.InsertCells;
  const strips = areInsertions ? inCommonStrips(own, reason) : undefined;
  if (strips) return rebaseBundles(...strips, names, context);
  const moved = areInsertions ? movedAmong(own, reason, context.takenBack) : undefined;
  if (moved) return [[moved], roundPlace(reason as typeof moved, moved)];
  const place = areInsertions ? placeAmong(own, reason, context.edits) : undefined;
  // The list has all rows of both then, whoever goes on to delete some.
  if ((context.areGrowing || isGrowing(own)) && takesInMore(own, reason)) return [[own], [asGrown(own)]];
  const isSecond = comesSecond(own, reason, context);
  const behind = (step: EditInstruction, other: EditInstruction, yields: boolean) =>
    transformInstructionByReason(step, other, yields) ??
    (context.areCrossing ? linesOverCells(step, other, yields) : undefined);
  const carried = place ? [place] : behind(reason, own, !isSecond);
  if (!carried) return undefined;
  const namesNow = namesAfter(names, own);
  const called = context.newNames.size ? namesNow.map((name) => context.newNames.get(name) ?? name) : namesNow;
  const followed = rebaseFormulas(own, carried[0], called);
  const pieces = place
    ? roundPlace(followed as typeof place, place)
    : isPlaceTaken(own, reason)
      ? []
      : behind(followed, reason, isSecond);
  if (!pieces) return undefined;
  const isFollowing = context.following.has(own);
  if (isFollowing) for (const piece of pieces) context.following.add(piece);
  context.isHurt ||= !isFollowing && takesFrom(reason, own, followed, pieces, called);
  // What both have deleted is gone once.
  const isElementGone = own.t === SheetOp.DeleteElement && reason.t === own.t && !pieces.length && !carried.length;
  if (isElementGone || (own.t === SheetOp.DeleteCells && reason.t === SheetOp.DeleteCells)) return [pieces, carried];
  if (own.t === SheetOp.InsertCells && reason.t === SheetOp.DeleteCells && context.by) {
    const placed = withPlaceAmong(own, reason, context.by);
    if (placed) return [pieces.map((piece) => ({ ...piece, within: placed.within }) as EditInstruction), carried];
  }
  if (listChangeOf(own) && listChangeOf(reason) && pieces.length) {
    const { by, edits, takers, takenBack } = context;
    return [
      pieces.map((piece) => placedInList(piece, own, reason, by, takenBack)),
      carried.map((piece) => placedInList(piece, reason, own, edits[0], takers)),
    ];
  }
  const [first] = pieces;
  // The cells that the other user has cut to another sheet take the new element along.
  if (reason.t === SheetOp.UpdateCells && isElementInstruction(own) && first && first.path[1] !== own.path[1])
    return [pieces, [...carried, ...updatesBetween(own, first as typeof own)]];
  if (!pieces.length) context.lost.push(own);
  else if (own.t === SheetOp.UpdateCells)
    for (const [sheet, ...range] of goneBehind(reason))
      if (own.path[0] === sheet) context.lost.push({ ...own, rows: cellsOf(own.rows).slice(limitRangeToGrid(range)) });
  if (pieces.length) return [pieces, carried];
  // It makes no difference to the next steps whether rows have been sorted that are gone, or that the other user has sorted since.
  if (isSorting(own)) return [[], carried];
  // Where other users have written on the old place of cut cells, these have still left the new one.
  const isLeft = isCutting(own) && own.taken.isBack && reason.t === SheetOp.UpdateCells;
  const isGone = own.t === SheetOp.UpdateElement && isRemovedBy(own, reason);
  if (isLeft || isGone) return [[], carried];
  // The other user's value says all that is to say of a field.
  const isReplaced =
    own.t === SheetOp.UpdateElement && reason.t === SheetOp.UpdateElement && isWithin(placeOf(own), placeOf(reason));
  return [[], isReplaced ? [behindNaming(reason, own)] : [...reasonToSkip(own, names), reason]];
}

/**
 * Whether both set one field, and the other user's edit only says where an element has gone with sorted rows. The own value has followed
 * these, too, and says more, unless it comes from a sorting as well.
 */
function outlastsPlace(own: EditInstruction, reason: EditInstruction): own is UpdateElement {
  if (own.t !== SheetOp.UpdateElement || own.v === undefined || !isElementInstruction(reason)) return false;
  const [place, other] = [placeOf(own), placeOf(reason)];
  return goesWithRow(reason) && !goesWithRow(own) && place.length === other.length && isWithin(place, other);
}

/** Nothing is taken from an own instruction where another user's element has got cells back. */
function besideGivenBack(own: EditInstruction, reason: GivingBack, names: Names, context: Context): [Bundle, Bundle] {
  if (takesAlong(own)) {
    const { updates, reason: moved } = takeAlong(own, reason, names) ?? { updates: [] };
    for (const update of updates) context.following.add(update);
    return [[own, ...updates], moved ? [moved] : []];
  }
  const both = context.isMoving ? withGivenBack(own, reason) : undefined;
  return both
    ? [[lyingOn(own as UpdateElement, both.v)], [both]]
    : [[own], transformInstructionByReason(reason, own, true) ?? []];
}

/** The cells that a step has deleted, or put others on. */
function goneBehind(reason: EditInstruction): readonly RangePath[] {
  if (reason.t === SheetOp.DeleteCells || areHidden(reason)) return [reason.path];
  if (isReturning(reason))
    return runsOf(cellsOf(reason.rows), rangeOf(reason.path)).map((range) => [reason.path[0], ...range]);
  return reason.t === SheetOp.UpdateCells && isCellMove(reason) ? writtenBy(reason).map(({ path }) => path) : [];
}

function newNamesIn(bundle: Bundle, names: Names): ReadonlyMap<string, string> {
  const newNames = new Map<string, string>();
  for (const step of bundle) {
    const renaming = renamingOf(step);
    if (renaming) newNames.set(names[renaming.sheet]!, renaming.name);
    names = namesAfter(names, step);
  }
  return newNames;
}

/** Whether a workbook keeps a sheet throughout a bundle, and no two with one name. */
function keepsSheetsApart(bundle: Bundle, names: Names): boolean {
  return bundle.every((step) => {
    const before = names;
    names = namesAfter(names, step);
    const isFirst = (name: string, at: number) => names.findIndex((other) => isSameName(other, name)) === at;
    return names === before || (names.length > 0 && names.every(isFirst));
  });
}
