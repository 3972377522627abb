import { isPlainObject, isRecordOrArray, isUnsafeKey, plainCopy } from "@zorvy/utils";
import { deepMerge } from "../../common/applyData.ts";
import type { Snapshot } from "../../common/SnapshotOptions.ts";

/**
 * What a tracked change sets, by the names of the members: nested records for records, records keyed by index for
 * arrays, and `resetMarker` for what the change removes.
 */
export type RevisionDiff = Snapshot;

/** Stands in a diff for a value that the change removes. */
export const resetMarker = "__reset__";

/** Brings a difference of data into the form in which a revision keeps it. A record that it has twice has one form. */
export function toRevisionDiff(difference: Snapshot, known = new Map<Snapshot, RevisionDiff>()): RevisionDiff {
  const made = known.get(difference);
  if (made) return made;
  const diff: RevisionDiff = {};
  known.set(difference, diff);
  for (const key of Object.keys(difference)) {
    if (isUnsafeKey(key)) continue;
    const value = difference[key];
    if (value === undefined) diff[key] = resetMarker;
    else diff[key] = isRecordOrArray(value) ? toRevisionDiff(value, known) : value;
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
