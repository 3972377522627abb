import { isPlainObject } from "./isPlainObject.ts";
import { isUnsafeKey } from "./isUnsafeKey.ts";
import { plainCopy } from "./plainCopy.ts";

const same = Symbol("same");

/** Whether a value is compared member by member, and not as one. */
export type HasMembers = (value: unknown) => boolean;

/**
 * What turns one record of data into another: the values of the second that differ, and an absent value for each that
 * only the first has. Nothing when both say the same.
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
