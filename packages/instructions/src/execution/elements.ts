/*
 * Edits a workbook draft by path: it sets a property, or inserts, deletes or moves an item of a
 * list. Each operation gets the writable parent of the path's last step from the draft, converts
 * new content for its place in the model, changes the parent directly and returns the instruction
 * that undoes this. Problems are thrown, and a move can throw after it has already taken the item
 * out.
 */
import { isPlainObject, VError } from "@zorvy/utils";
import {
  InvalidValueError,
  type ModelPath,
  StringList,
  toModelValueAt,
  valueAt,
  type WorkbookDraft,
} from "@zorvy/workbook";
import type {
  DeleteElement,
  EditInstruction,
  InsertElement,
  MoveElement,
  UpdateElement,
} from "../instruction/EditInstruction.ts";
import { indexedListAt, SHARED_STRINGS } from "../instruction/indexedLists.ts";
import { SheetOp } from "../instruction/SheetOp.ts";

/**
 * Refused as property names of a node, because assigning to `__proto__` replaces the prototype of
 * an object instead of adding a field.
 */
export const FORBIDDEN_FIELDS = ["__proto__", "constructor"];

/**
 * Without a value in `v`, an item of a list is deleted, while a field of a node is reset or
 * removed.
 */
export function runUpdateElement(draft: WorkbookDraft, instruction: UpdateElement): EditInstruction[] {
  const { path, prop, v, merge } = instruction;
  const holder = draft.writable(path);
  const place = [...path, prop];
  const old = valueAt(draft.model, place);
  if (!holder) throw notFoundError(path);
  const isList = holdsItems(holder);
  // An update needs an existing item. In a list of 3, the steps 2 and "2" are accepted but 3 is
  // not, since appending is left to `runAddElement`.
  if (isList ? !isIndexBelow(prop, holder.length) : FORBIDDEN_FIELDS.includes(`${prop}`)) throw notFoundError(place);
  if (merge && !isPlainObject(v)) throw mergeError(instruction);
  if (v !== undefined && v !== null) {
    // The merge is shallow: { a: 1, b: 2 } merged with { b: 3 } gives { a: 1, b: 3 }. A missing
    // old value adds nothing to the result.
    const value = convert(draft, place, merge ? { ...(old as object), ...(v as object) } : v);
    // Uses `splice` because the list can be a `StringList`, which isn't an array.
    if (isList) holder.splice(Number(prop), 1, value);
    else holder[prop] = value;
  } else if (isList) {
    // The undo is then an insertion at the same index instead of an update.
    return runDeleteElement(draft, { t: SheetOp.DeleteElement, path: [...path, Number(prop)] });
  } else {
    // Arrays, and children that every such node has, are reset to their empty values.
    const name = { t_: holder.t_, __tag: holder.__tag, [prop]: undefined };
    // Converts a node that has only its type and the unset field, to see which value the
    // conversion fills in. If it fills in none, the field is deleted.
    const blank = Object.entries(convert(draft, path, name) as object).find(([field]) => field === prop);
    if (blank?.[1] !== undefined) holder[prop] = blank[1];
    else delete holder[prop];
  }
  // Without an old value, `v` is left out, so running the undo takes the reset branch above.
  return [{ t: SheetOp.UpdateElement, path, prop, ...(old !== undefined && { v: old }) }];
}

/**
 * An index equal to the length appends, so a list of 3 items accepts 0 to 3.
 */
export function runAddElement(draft: WorkbookDraft, { path, content }: InsertElement): EditInstruction[] {
  const list = listAround(draft, path);
  if (!list) throw new VError("Path {path} parent not found", { additional: { path } });
  if (!isIndexBelow(path.at(-1), list.length + 1)) throw new VError("Add new element failed", { additional: { path } });
  const indexed = indexedListAt(path);
  // Text that starts with a brace is parsed as JSON, except for shared strings, where it can be
  // the literal text of a cell.
  const isJson = typeof content === "string" && content.startsWith("{") && indexed !== SHARED_STRINGS;
  const item = convert(draft, path, isJson ? JSON.parse(content) : content);
  const index = Number(path.at(-1));
  // Must be determined before the `splice`, which makes the list longer. The undo of such an
  // append has `ifUnused`, so `runDeleteElement` keeps the item if `canDrop` refuses.
  const isAppended = indexed && index === list.length;
  list.splice(index, 0, item);
  return [{ t: SheetOp.DeleteElement, path, content: item, ...(isAppended && { ifUnused: true }) }];
}

/**
 * With `ifUnused`, an item that can't be dropped stays, and the empty result says that there is
 * nothing to undo.
 */
export function runDeleteElement(draft: WorkbookDraft, { path, ifUnused }: DeleteElement): EditInstruction[] {
  if (ifUnused && !indexedListAt(path)?.canDrop(draft.model, path)) return [];
  const list = listAround(draft, path);
  if (!list || !isIndexBelow(path.at(-1), list.length)) throw notFoundError(path);
  return [{ t: SheetOp.InsertElement, path, content: list.splice(Number(path.at(-1)), 1)[0] }];
}

/** `newPath` is the final position of the item. */
export function runMoveElement(draft: WorkbookDraft, { path, newPath }: MoveElement): EditInstruction[] {
  const source = listAround(draft, path);
  if (!source) throw new VError("Parent is invalid");
  if (!isIndexBelow(path.at(-1), source.length)) throw new VError("oldIndex is invalid");
  const [item] = source.splice(Number(path.at(-1)), 1);
  // The target is looked up after the removal, so `newPath` counts without the item. Moving index
  // 0 of [A, B, C] to 2 gives [B, C, A], and the undo from 2 to 0 restores the order.
  const target = listAround(draft, newPath);
  if (!target) throw new VError("New parent not found or invalid");
  if (!isIndexBelow(newPath.at(-1), target.length + 1)) throw new VError("newIndex is invalid");
  // Only an item that enters another list is converted, because its new place can require another
  // form.
  target.splice(Number(newPath.at(-1)), 0, target === source ? item : convert(draft, newPath, item));
  return [{ t: SheetOp.MoveElement, path: newPath, newPath: path }];
}

/** Whether a step of a path is an integer from 0 up to, but not including, `limit`. It may be a string. */
export function isIndexBelow(step: unknown, limit: number): boolean {
  // `Number` alone would accept too much: it turns an empty string into 0 and "01" into 1.
  return /^(0|[1-9]\d*)$/.test(`${step}`) && Number(step) < limit;
}

/**
 * Returns `undefined` if the parent is no list, so that each caller can throw its own error.
 */
function listAround(draft: WorkbookDraft, path: ModelPath): unknown[] | undefined {
  const list = draft.writable(path.slice(0, -1));
  return holdsItems(list) ? list : undefined;
}

/** Shared strings aren't an array, but support the same changes. */
function holdsItems(value: unknown): value is unknown[] {
  return Array.isArray(value) || value instanceof StringList;
}

/**
 * Only `undefined` counts as a failed conversion, so 0, `false` and empty text remain valid
 * results.
 */
function convert(draft: WorkbookDraft, path: ModelPath, content: unknown): unknown {
  draft.freeze(content);
  const value = toModelValueAt(draft.model, path, content);
  if (value !== undefined) return value;
  throw conversionError(content);
}

export function notFoundError(path: ModelPath): VError {
  return new VError("Element by path {path} not found", { additional: { path } });
}

export function conversionError(content: unknown): VError {
  return new InvalidValueError("Cannot convert content to element: {content}", {
    additional: { content: JSON.stringify(content) },
  });
}

export function mergeError(instruction: object): VError {
  return new InvalidValueError(
    "Merge is not possible for instruction {instruction} because of value is not an object",
    {
      additional: { instruction: JSON.stringify(instruction) },
    },
  );
}
