/*
 * Walks two records key by key and yields what differs, going down into nested records so that a
 * change to one inner member leaves its neighbours alone.
 */
import { isSameData, REMOVED } from "@zorvy/document-editor/editing";
import { isPlainObject } from "@zorvy/utils";
import type { DataPath, Snapshot } from "@zorvy/zizove";

/** Returns the paths and values that turn one record into another, ignoring equivalent values. */
export function* changesBetween(
  before: Snapshot,
  after: Snapshot,
  path: DataPath = [],
): Generator<[DataPath, unknown]> {
  for (const key of new Set([...Object.keys(before), ...Object.keys(after)])) {
    const [from, to] = [before[key], after[key]];
    if (key === "_typeName" || from === to) continue;
    if (areOfOneKind(from, to)) yield* changesBetween(from, to, [...path, key]);
    else if (!isSameData(from, to)) yield [[...path, key], to ?? REMOVED];
  }
}

/**
 * Records whose type names differ are replaced whole; a missing type name fits any other.
 */
function areOfOneKind(from: unknown, to: unknown): boolean {
  if (!isPlainObject(from) || !isPlainObject(to) || from.__primitive || to.__primitive) return false;
  return from._typeName === undefined || to._typeName === undefined || from._typeName === to._typeName;
}
