import { isPlainObject } from "./isPlainObject.ts";
import { isUnsafeKey } from "./isUnsafeKey.ts";
import { plainCopy } from "./plainCopy.ts";

const same = Symbol("same");

/** Whether two values are compared member by member, not as a whole. */
export type HasMembers = (value: unknown) => boolean;

/**
 * Returns the changes that turn `from` into `to`: the members of `to` that differ, and `undefined` for each member that
 * only `from` has. Returns `undefined` if both are equal.
 */
export function nestedDifference(from: unknown, to: unknown, hasMembers: HasMembers = isRecordOrArray): any {
  const difference = differenceOf(from, to, hasMembers);
  return difference === same ? undefined : difference;
}

function differenceOf(from: any, to: any, hasMembers: HasMembers): unknown {
  if (Object.is(from, to)) return same;
  if (!hasMembers(from) || !hasMembers(to)) return plainCopy(to);
  const changes: Record<string, unknown> = {};
  for (const key of new Set([...Object.keys(from), ...Object.keys(to)])) {
    if (isUnsafeKey(key)) continue;
    const change = differenceOf(from[key], to[key], hasMembers);
    if (change !== same) changes[key] = change;
  }
  return Object.keys(changes).length ? changes : same;
}

export function isRecordOrArray(value: unknown): value is Record<string, unknown> {
  return Array.isArray(value) || isPlainObject(value);
}
