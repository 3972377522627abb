import type { ModelPath } from "@zorvy/workbook";
import { SheetOp } from "./SheetOp.ts";

/** The parts of an insertion, deletion or move that affect other paths. */
export type ListChange =
  | { readonly t: typeof SheetOp.InsertElement | typeof SheetOp.DeleteElement; readonly path: ModelPath }
  | { readonly t: typeof SheetOp.MoveElement; readonly path: ModelPath; readonly newPath: ModelPath };

/**
 * Adjusts a change of a list for another change that was applied before. Returns `undefined` for a move to a position
 * that no longer exists.
 */
export function rebaseListChange<Change extends ListChange>(
  target: Change,
  reason: ListChange,
  yields: boolean,
): Change[] | undefined {
  const path =
    target.t === SheetOp.InsertElement ? gapAfter(target.path, reason, yields) : rebaseItemPath(target.path, reason);
  if (!path) return [];
  if (target.t !== SheetOp.MoveElement) return [{ ...target, path }];
  const isSameItem =
    reason.t === SheetOp.MoveElement &&
    isPathWithin(reason.path, target.path) &&
    isPathWithin(target.path, reason.path);
  if (isSameItem) return yields ? [] : [{ ...target, path }];
  // The destination of a move is counted without the moved item, so the other change must be adjusted for its removal,
  // too.
  const [rest] = rebaseListChange(reason, { t: SheetOp.DeleteElement, path: target.path }, !yields) ?? [];
  const newPath = rest ? gapAfter(target.newPath, rest, yields) : target.newPath;
  return newPath && [{ ...target, path, newPath }];
}

/** Returns the path of an item after a change, or `undefined` if it was deleted. */
export function rebaseItemPath(path: ModelPath, change: ListChange): ModelPath | undefined {
  if (change.t === SheetOp.InsertElement) return stepped(path, change.path, 0, 1);
  if (isPathWithin(path, change.path)) {
    return change.t === SheetOp.MoveElement ? [...change.newPath, ...path.slice(change.path.length)] : undefined;
  }
  const rest = stepped(path, change.path, 1, -1);
  return change.t === SheetOp.MoveElement ? stepped(rest, change.newPath, 0, 1) : rest;
}

/** Returns the position before an item after a change, where another item is to be inserted. */
function gapAfter(path: ModelPath, change: ListChange, yields: boolean): ModelPath | undefined {
  if (change.t === SheetOp.InsertElement)
    return stepped(path, change.path, yields || path.length > change.path.length ? 0 : 1, 1);
  if (path.length > change.path.length && isPathWithin(path, change.path)) return rebaseItemPath(path, change);
  const rest = stepped(path, change.path, 1, -1);
  return change.t === SheetOp.MoveElement
    ? gapAfter(rest, { t: SheetOp.InsertElement, path: change.newPath }, yields)
    : rest;
}

/** Adds `by` to the index of a path in the list that contains `item`, if it is at least `from` after that item. */
function stepped(path: ModelPath, item: ModelPath, from: number, by: number): ModelPath {
  const depth = item.length - 1;
  const index = Number(path[depth]);
  return isPathWithin(path, item.slice(0, -1)) && index >= Number(item[depth]) + from
    ? path.with(depth, index + by)
    : path;
}

/** Whether a path is equal to `outer` or leads through it. */
export function isPathWithin(path: ModelPath, outer: ModelPath): boolean {
  return outer.length <= path.length && outer.every((step, at) => `${step}` === `${path[at]}`);
}
