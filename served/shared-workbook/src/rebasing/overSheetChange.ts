/*
 * Carries one instruction past another user's adding, deleting or moving of a sheet, so that it
 * goes on meaning the same sheet. Element instructions have sheet numbers in their paths and in
 * some values, other sheet changes are compared as list changes, and the rest have the number
 * first in their paths. An empty result means that nothing is left to do.
 */
import {
  changeAfter,
  type EditInstruction,
  isSheetChange,
  isWithin,
  type ListChange,
  mapContent,
  type SheetChange,
  SheetOp,
  sheetIndexAfter,
} from "@zorvy/instructions";
import { type Move, type RangePath, rangeOf } from "@zorvy/ranges";
import type { ModelPath } from "@zorvy/workbook";
import { isCellMove } from "./cellMoves.ts";
import { isCutting, movesBehind } from "./cutCells.ts";
import { cutsAfter, moveAfter } from "./overCells.ts";
import { atPlace, type ElementInstruction, isElementInstruction, listChangeOf, placeOf } from "./overElements.ts";

const SHEET_LISTS = [["worksheet"], ["workbook", "sheets", "sheet"]];
const SHEET_FIELDS = ["localSheetId", "activeTab", "firstSheet"];

/**
 * `yields` matters only between two sheet changes. Undefined comes from there alone, handed on
 * from `changeAfter`, and isn't the same as an empty list.
 */
export function overSheetChange(
  target: EditInstruction,
  reason: SheetChange,
  yields: boolean,
): EditInstruction[] | undefined {
  if (isElementInstruction(target)) return elementAfter(target, reason);
  if (isSheetChange(target)) {
    const changes = changeAfter(listChangeOf(target)!, listChangeOf(reason)!, yields);
    // A move that would end at the place it starts from is dropped.
    const isNoMove = (change: ListChange) => change.t === SheetOp.MoveElement && isWithin(change.path, change.newPath);
    return changes
      ?.filter((change) => !isNoMove(change))
      .map((change) => ({
        ...target,
        path: [Number(change.path[0])],
        ...(change.t === SheetOp.MoveElement && { newId: Number(change.newPath[0]) }),
      }));
  }
  const follow = (path: RangePath): RangePath | undefined => {
    const sheet = sheetIndexAfter(path[0], reason);
    return sheet === undefined ? undefined : [sheet, ...rangeOf(path)];
  };
  const path = follow(target.path);
  if (!path) return [];
  if (target.t !== SheetOp.UpdateCells) return [{ ...target, path }];
  const movesAfter = (moves: readonly Move[]) =>
    movesBehind(moves, (path) => {
      // A place whose sheet is gone gives no pair.
      const next = follow(path);
      return next ? [[path, next]] : [];
    });
  const taken = isCutting(target) && {
    ...target.taken,
    moves: movesAfter(target.taken.moves),
    followed: target.taken.followed && moveAfter(target.taken.followed, follow),
  };
  return [
    {
      ...target,
      path,
      ...cutsAfter(target, follow),
      ...(taken && { taken }),
      ...(isCellMove(target) && { moves: movesAfter(target.moves) }),
    },
  ];
}

function elementAfter(target: ElementInstruction, reason: SheetChange): EditInstruction[] {
  // `follow` sets this for paths and values alike, so it can be read only once both have been
  // mapped. One lost sheet drops the whole instruction.
  let isGone = false;
  const follow = (index: number) => {
    const next = sheetIndexAfter(index, reason);
    isGone ||= next === undefined;
    return next ?? index;
  };
  const followPath = (path: ModelPath) => {
    // The path has to be longer than the list's, as the step right behind it is the sheet's
    // number: in `["worksheet", 3, "autoFilter"]` that is step 1.
    const list = SHEET_LISTS.find((steps) => path.length > steps.length && isWithin(path, steps));
    return list ? path.with(list.length, follow(Number(path[list.length]))) : path;
  };
  // `placeOf` adds the `prop` of an update, so a sheet number that stands there is followed too.
  const placed = atPlace(target, followPath(placeOf(target)));
  const moved =
    placed.t === SheetOp.MoveElement
      ? { ...placed, newPath: followPath(placed.newPath) }
      : mapContent(placed, (name, value) =>
          SHEET_FIELDS.includes(name) && typeof value === "number" ? follow(value) : value,
        );
  return isGone ? [] : [moved];
}
