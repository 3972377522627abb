import { isPlainObject } from "@zorvy/utils";
import { Collection } from "./Collection.ts";
import { Identical } from "./Identical.ts";
import type { ModelNode } from "./ModelNode.ts";
import type { Snapshot } from "./SnapshotOptions.ts";
import { isUnsafeKey } from "./unsafeKeys.ts";

/**
 * Writes data into those members of a node that its class declares. Everything else, names of methods included, is
 * answered as leftovers: a file must not reach into the program.
 */
export function applyData(
  node: ModelNode,
  members: readonly string[],
  data: Snapshot,
  merge: boolean,
): Snapshot | undefined {
  let leftovers: Snapshot | undefined;
  for (const key in data) {
    if (key === "_typeName" || isUnsafeKey(key)) continue;
    const value = data[key];
    if (key === "unsupported") leftovers = { ...leftovers, ...value };
    else if (members.includes(key)) writeMember(node as any, key, value, merge);
    else (leftovers ??= {})[key] = value;
  }
  return leftovers;
}

function writeMember(node: any, key: string, value: unknown, merge: boolean): void {
  if (typeof value !== "object" && value !== undefined) {
    node[key] = value;
    return;
  }
  const current = node[key];
  if (current instanceof Collection) {
    if (isRecord(value)) writeEntries(current, value, merge);
    else if (value === undefined) current.clear();
    return;
  }
  if (!merge || !isRecord(value) || typeof current !== "object" || current === null) {
    node[key] = plainCopy(value);
  } else if (!(current instanceof Identical)) {
    node[key] = deepMerge(plainCopy(current), value);
  } else if (value._typeName === undefined || value._typeName === current._typeName) {
    (current as ModelNode).update(value, true);
  } else {
    node[key] = deepMerge((current as ModelNode).snap()!, value);
  }
}

function writeEntries(entries: Collection<string>, data: Snapshot, merge: boolean): void {
  for (const key of Object.keys(data)) {
    if (isUnsafeKey(key)) continue;
    const entry = entries.get(key);
    if (merge && entry instanceof Identical && isRecord(data[key])) (entry as ModelNode).update(data[key], true);
    else entries.set(key, plainCopy(data[key]));
  }
}

function isRecord(value: unknown): value is Snapshot {
  return isPlainObject(value);
}

/** Copies records and arrays through and through; nodes and other objects are handed on as they are. */
export function plainCopy<T>(value: T): T;
export function plainCopy(value: unknown): unknown {
  if (typeof value !== "object" || value === null) return value;
  if (Array.isArray(value)) return value.map(plainCopy);
  if (!isPlainObject(value)) return value;
  const copy: Snapshot = {};
  for (const key in value as Snapshot) {
    if (!isUnsafeKey(key)) copy[key] = plainCopy((value as Snapshot)[key]);
  }
  return copy;
}

/** Writes the source into the target, record by record; what the source doesn't mention stays. */
export function deepMerge(target: Snapshot, source: Snapshot): Snapshot {
  for (const key of Object.keys(source)) {
    if (isUnsafeKey(key)) continue;
    const current = target[key];
    if (isRecord(current) && isRecord(source[key])) deepMerge(current, source[key]);
    else target[key] = plainCopy(source[key]);
  }
  return target;
}
