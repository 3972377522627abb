import { isPlainObject, isRecordOrArray, isUnsafeKey, plainCopy } from "@zorvy/utils";
import { deepMerge } from "../../common/applyData.ts";
import type { Snapshot } from "../../common/SnapshotOptions.ts";

/**
 * The values that a revision sets, by member name. Contains nested records for records, records with indexes as
 * keys for arrays, and `resetMarker` for removed values.
 */
export type RevisionDiff = Snapshot;

/** The value in a diff that stands for removing a value. */
export const resetMarker = "__reset__";

/**
 * Converts the difference between two records to the form that a revision stores. `known` has the results for records
 * that occur more than once.
 */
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
 * Applies an entry of a diff to the current value. For a record, returns only the changed members, as data for `update`
 * with `merge`; for everything else, the complete new value. `arrayPaths` has the paths of members that are arrays,
 * even if they have no current value.
 */
export function applyDiffEntry(current: any, entry: unknown, arrayPaths: ReadonlySet<string>, path = ""): unknown {
  if (entry === resetMarker) return undefined;
  if (!isPlainObject(entry)) return entry;
  if (Array.isArray(current) || arrayPaths.has(path)) return applyArrayDiff(current, entry);
  const changes: Snapshot = {};
  for (const [key, inner] of Object.entries(entry)) {
    if (inner === undefined || isUnsafeKey(key)) continue;
    changes[key] = applyDiffEntry(current?.[key], inner, arrayPaths, path ? `${path}.${key}` : key);
  }
  return changes;
}

/** Applies a diff to an array. The diff is either a new array, or a record of entries by index. */
export function applyArrayDiff(array: readonly unknown[] | undefined, diff: Snapshot | unknown[]): unknown[] {
  if (Array.isArray(diff)) return diff;
  const result = [...(array ?? [])];
  for (const index of Object.keys(diff).map(Number)) {
    const current = result[index];
    const changed = applyDiffEntry(current, diff[index], noPaths);
    result[index] =
      isPlainObject(current) && isPlainObject(changed) ? deepMerge(plainCopy(current) as Snapshot, changed) : changed;
  }
  while (result.length && result.at(-1) === undefined) result.pop();
  return result;
}

const noPaths: ReadonlySet<string> = new Set();
