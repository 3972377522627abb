/*
 * Renumbers the sheets that an instruction mentions after a sheet was added, deleted or moved.
 * Paths, cut ranges and fields that hold a sheet index all go through one function, which also
 * notes in a shared flag if a sheet is gone. Changes of the sheet list itself are instead rebased
 * as list changes and then turned back into sheet instructions.
 */
import {
  type EditInstruction,
  isPathWithin,
  isSheetChange,
  type ListChange,
  mapContent,
  rebaseListChange,
  type SheetChange,
  SheetOp,
  sheetIndexAfter,
} from "@zorvy/instructions";
import { type Move, type RangePath, rangeOf } from "@zorvy/ranges";
import type { ModelPath } from "@zorvy/workbook";
import { isElementInstruction, listChangeOf, targetPathOf, withTargetPath } from "./rebaseOnListChange.ts";

/**
 * Paths to the lists that are indexed by sheet. The step right after one of them is the index to
 * renumber.
 */
const SHEET_LISTS = [["worksheet"], ["workbook", "sheets", "sheet"]];
const SHEET_FIELDS = ["localSheetId", "activeTab", "firstSheet"];

/** Rebases an instruction on a change of the list of sheets. Returns an empty array if its sheet was deleted. */
export function rebaseOnSheetChange(target: EditInstruction, reason: SheetChange, isLater: boolean): EditInstruction[] {
  let isGone = false;
  // Gives back the old index for a deleted sheet, so that paths stay complete until the flag is
  // read.
  const follow = (index: number) => {
    const next = sheetIndexAfter(index, reason);
    isGone ||= next === undefined;
    return next ?? index;
  };
  if (isSheetChange(target)) return sheetChangeAfter(target, reason, isLater);
  if (isElementInstruction(target)) {
    const followPath = (path: ModelPath) => {
      const list = SHEET_LISTS.find((steps) => path.length > steps.length && isPathWithin(path, steps));
      return list ? path.with(list.length, follow(Number(path[list.length]))) : path;
    };
    const placed = withTargetPath(target, followPath(targetPathOf(target)));
    const moved =
      placed.t === SheetOp.MoveElement
        ? { ...placed, newPath: followPath(placed.newPath) }
        : mapContent(placed, (name, value) =>
            SHEET_FIELDS.includes(name) && typeof value === "number" ? follow(value) : value,
          );
    return isGone ? [] : [moved];
  }
  const followRange = (path: RangePath): RangePath => [follow(path[0]), ...rangeOf(path)];
  const followMove = ({ srcPath, dstPath }: Move) => ({ srcPath: followRange(srcPath), dstPath: followRange(dstPath) });
  const moved = { ...target, path: followRange(target.path) };
  // Past this point the flag is still unset, so if it is set further down, it was a cut range that
  // lost its sheet, not the instruction's own path.
  if (isGone || moved.t !== SheetOp.UpdateCells) return isGone ? [] : [moved];
  const { cutOptions, cutBack, ...cells } = moved;
  const moves = {
    ...(cutOptions && { cutOptions: followMove(cutOptions) }),
    ...(cutBack && { cutBack: followMove(cutBack) }),
  };
  // Formulas no longer follow cells that were cut from or to a deleted sheet.
  return [isGone ? cells : { ...cells, ...moves }];
}

function sheetChangeAfter(target: SheetChange, reason: SheetChange, isLater: boolean): SheetChange[] {
  const changes = rebaseListChange(listChangeOf(target)!, listChangeOf(reason)!, isLater) ?? [];
  // A move can end up at its own position once the other change is applied, and is then left out.
  const isNoMove = (change: ListChange) =>
    change.t === SheetOp.MoveElement && isPathWithin(change.path, change.newPath);
  return changes
    .filter((change) => !isNoMove(change))
    .map((change) => {
      const path = [Number(change.path[0])] as const;
      if (target.t !== SheetOp.AddWorksheet)
        return { ...target, path, ...(change.t === SheetOp.MoveElement && { newId: Number(change.newPath[0]) }) };
      // If the sheet to copy was deleted, the new sheet is still added, but without `copyIndex`.
      const { copyIndex, ...sheet } = target;
      const source = copyIndex === undefined ? undefined : sheetIndexAfter(copyIndex, reason);
      return { ...sheet, path, ...(source !== undefined && { copyIndex: source }) };
    });
}
