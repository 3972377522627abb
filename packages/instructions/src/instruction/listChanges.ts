import type { ModelPath } from "@zorvy/workbook";
import { SheetOp } from "./SheetOp.ts";

/** As much of an insertion, a deletion or a move as other paths depend on. */
export type ListChange =
  | { readonly t: typeof SheetOp.InsertElement | typeof SheetOp.DeleteElement; readonly path: ModelPath }
  | { readonly t: typeof SheetOp.MoveElement; readonly path: ModelPath; readonly newPath: ModelPath };

/** One change of a list behind another. Nothing for a move to a place that is gone. */
export function changeAfter<Change extends ListChange>(
  target: Change,
  reason: ListChange,
  yields: boolean,
): Change[] | undefined {
  const path =
    target.t === SheetOp.InsertElement ? gapAfter(target.path, reason, yields) : itemAfter(target.path, reason);
  if (!path) return [];
  if (target.t !== SheetOp.MoveElement) return [{ ...target, path }];
  const isSameItem =
    reason.t === SheetOp.MoveElement && isWithin(reason.path, target.path) && isWithin(target.path, reason.path);
  if (isSameItem) return yields ? [] : [{ ...target, path }];
  // The destination counts without the item, so it follows the other change as that would be without the item.
  const [rest] = changeAfter(reason, { t: SheetOp.DeleteElement, path: target.path }, !yields) ?? [];
  const newPath = rest ? gapAfter(target.newPath, rest, yields) : target.newPath;
  return newPath && [{ ...target, path, newPath }];
}

/** Where something stands after a change. Nothing if it is gone. */
export function itemAfter(path: ModelPath, change: ListChange): ModelPath | undefined {
  if (change.t === SheetOp.InsertElement) return stepped(path, change.path, 0, 1);
  if (isWithin(path, change.path)) {
    return change.t === SheetOp.MoveElement ? [...change.newPath, ...path.slice(change.path.length)] : undefined;
  }
  const rest = stepped(path, change.path, 1, -1);
  return change.t === SheetOp.MoveElement ? stepped(rest, change.newPath, 0, 1) : rest;
}

/** Where the place before an item is after a change, for another item to go there. */
function gapAfter(path: ModelPath, change: ListChange, yields: boolean): ModelPath | undefined {
  if (change.t === SheetOp.InsertElement)
    return stepped(path, change.path, yields || path.length > change.path.length ? 0 : 1, 1);
  if (path.length > change.path.length && isWithin(path, change.path)) return itemAfter(path, change);
  const rest = stepped(path, change.path, 1, -1);
  return change.t === SheetOp.MoveElement
    ? gapAfter(rest, { t: SheetOp.InsertElement, path: change.newPath }, yields)
    : rest;
}

/** Adds to a path's index in the list of an item, if it lies at least `from` behind that item's. */
function stepped(path: ModelPath, item: ModelPath, from: number, by: number): ModelPath {
  const depth = item.length - 1;
  const index = Number(path[depth]);
  return isWithin(path, item.slice(0, -1)) && index >= Number(item[depth]) + from ? path.with(depth, index + by) : path;
}

/** Whether a path is another one, or leads through it. */
export function isWithin(path: ModelPath, outer: ModelPath): boolean {
  return outer.length <= path.length && outer.every((step, at) => `${step}` === `${path[at]}`);
}
