import { isPlainObject } from "@zorvy/utils";
import { deepMerge, plainCopy } from "../../common/applyData.ts";
import type { Snapshot } from "../../common/SnapshotOptions.ts";
import { isUnsafeKey } from "../../common/unsafeKeys.ts";

/**
 * What a tracked change sets, by the names of the members: nested records for records, records keyed by index for
 * arrays, and `resetMarker` for what the change removes.
 */
export type RevisionDiff = Snapshot;

/** Stands in a diff for a value that the change removes. */
export const resetMarker = "__reset__";

const same = Symbol("same");

/**
 * What turns one record of data into another: the values of the second that differ, and an absent value for each that
 * only the first has. Nothing when both say the same.
 */
export function nestedDifference(from: unknown, to: unknown): any {
  const difference = differenceOf(from, to);
  return difference === same ? undefined : difference;
}

function differenceOf(from: any, to: any): unknown {
  if (Object.is(from, to)) return same;
  if (!hasMembers(from) || !hasMembers(to)) return plainCopy(to);
  const changes: Snapshot = {};
  for (const key of new Set([...Object.keys(from), ...Object.keys(to)])) {
    const change = differenceOf(from[key], to[key]);
    if (change !== same) changes[key] = change;
  }
  return Object.keys(changes).length ? changes : same;
}

/** Brings a difference of data into the form in which a revision keeps it. */
export function toRevisionDiff(difference: Snapshot): RevisionDiff {
  const diff: RevisionDiff = {};
  for (const key of Object.keys(difference)) {
    if (isUnsafeKey(key)) continue;
    const value = difference[key];
    if (value === undefined) diff[key] = resetMarker;
    else diff[key] = hasMembers(value) ? toRevisionDiff(value) : value;
  }
  return diff;
}

/**
 * What an entry of a diff makes of the current value: of a record the members that change, as data for a merging
 * `update`; anything else complete. `arrayPaths` tells where an array begins that the current value doesn't have yet.
 */
export function changedValue(current: any, entry: unknown, arrayPaths: ReadonlySet<string>, path = ""): unknown {
  if (entry === resetMarker) return undefined;
  if (!isPlainObject(entry)) return entry;
  if (Array.isArray(current) || arrayPaths.has(path)) return applyArrayDiff(current, entry);
  const changes: Snapshot = {};
  for (const [key, inner] of Object.entries(entry)) {
    if (inner === undefined || isUnsafeKey(key)) continue;
    changes[key] = changedValue(current?.[key], inner, arrayPaths, path ? `${path}.${key}` : key);
  }
  return changes;
}

/** An array with a diff applied, which is either another array or a record of entries by their index. */
export function applyArrayDiff(array: readonly unknown[] | undefined, diff: Snapshot | unknown[]): unknown[] {
  if (Array.isArray(diff)) return diff;
  const result = [...(array ?? [])];
  for (const index of Object.keys(diff).map(Number)) {
    const current = result[index];
    const changed = changedValue(current, diff[index], noPaths);
    result[index] =
      isPlainObject(current) && isPlainObject(changed) ? deepMerge(plainCopy(current) as Snapshot, changed) : changed;
  }
  while (result.length && result.at(-1) === undefined) result.pop();
  return result;
}

const noPaths: ReadonlySet<string> = new Set();

function hasMembers(value: unknown): value is Snapshot {
  return Array.isArray(value) || isPlainObject(value);
}
