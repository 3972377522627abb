/*
 * Writes plain data into live objects and reports what was there before. A path is followed to the
 * value to change, whose kind then decides: nodes are written member by member, collections entry
 * by entry, other objects are merged in place if asked for, and the rest is replaced in its
 * container. Nested nodes and records are handled by recursion. Previous values are keyed like the
 * incoming data, whatever the members are called.
 */
import { isPlainObject, isUnsafeKey, plainCopy, VError } from "@zorvy/utils";
import { EgIdentical } from "./EgIdentical.ts";
import { memberFor } from "./fields.ts";
import { ProxyCollection } from "./ProxyCollection.ts";

type Data = Record<string, any>;

/** The previous values by the keys of the data, and the data without a matching member. */
export type UpdateResult = readonly [previous: any, leftovers: Data | null];

/** Called for each nested node into which data was merged. */
export type OnNestedUpdate = (
  change: readonly [node: EgIdentical, value: Data, previous: Data],
  data: Data,
  key: string,
) => void;

/**
 * Writes a value into a node, collection or record, at a path of members. With `merge`, members that `value` doesn't
 * mention stay.
 */
export function egSafeUpdate(
  target: object,
  path: readonly string[],
  value: unknown,
  merge = false,
  onNested?: OnNestedUpdate,
): UpdateResult {
  // Stays one step behind current. For the path "a", "b" it ends as the value of a while current
  // is that of b, so the last key can be written.
  let container: object | undefined;
  let current: unknown = target;
  for (const key of path) {
    // An unsafe key in a path throws, while one in the data is dropped by keysOf.
    if (isUnsafeKey(key)) throw new VError("Cannot update prototype-polluting key", { additional: { key } });
    if (!isObject(current)) throw new VError("Cannot update non-object");
    container = current;
    current = readMember(current, key);
  }
  if (isObject(value)) {
    if (current instanceof EgIdentical) return egUpdateNodeFields(current, value, merge, onNested);
    if (current instanceof ProxyCollection) return updateEntries(current, value, merge);
    // Changes the current object itself, so nothing has to be written to the container.
    if (merge && isObject(current)) return [updater(current, value)[1], null];
  }
  const previous = egPreviousValue(current);
  if (container) writeMember(container, path.at(-1)!, value);
  return [previous, null];
}

/** Writes data into the existing members of a node. */
export function egUpdateNodeFields(
  node: EgIdentical,
  data: Data,
  merge: boolean,
  onNested?: OnNestedUpdate,
): UpdateResult {
  const previous: Data = {};
  let leftovers: Data | null = null;
  for (const key of keysOf(data)) {
    // The key may be a short alias. The member is accessed by its name, but previous and leftovers
    // keep the key from the data.
    const name = memberFor(node.constructor, key);
    const value = data[key];
    const current: unknown = (node as Data)[name];
    // Data must not overwrite methods.
    if (!(name in node) || isUnsafeKey(name) || typeof current === "function") {
      // Created at the first key without a match, so null means that no key was left over.
      (leftovers ??= {})[key] = value;
      continue;
    }
    const before = updateMember(node, name, current, value, merge, onNested);
    // Runs after the nested update, which gets the same callback, so deeper nodes are reported
    // before the nodes that contain them. The node passed in first isn't reported here.
    if (merge && current instanceof EgIdentical && isObject(value)) onNested?.([current, value, before], data, key);
    if (before !== null) previous[key] = before;
  }
  return [previous, leftovers];
}

/** Returns the previous value. */
function updateMember(
  node: EgIdentical,
  name: string,
  current: unknown,
  value: unknown,
  merge: boolean,
  onNested: OnNestedUpdate | undefined,
): any {
  // Without merge, only a writable collection is updated in place; a member that holds a node or
  // record is assigned the new value.
  if (isObject(value)) {
    if (merge && current instanceof EgIdentical) return egUpdateNodeFields(current, value, true, onNested)[0];
    if (current instanceof ProxyCollection && current.isWritable) return updateEntries(current, value, merge);
    if (merge && isPlainObject(current)) {
      const [merged, before] = updater(current, value);
      // This is the same object as before, but assigning it runs the setter of the member.
      (node as Data)[name] = merged;
      return before;
    }
  }
  const before = egPreviousValue(current);
  (node as Data)[name] = value;
  return before;
}

function updateEntries(entries: ProxyCollection<any>, data: Data, merge: boolean): UpdateResult {
  if (!entries.isWritable) throw new VError("Cannot update non-writable collection");
  const previous: Data = {};
  // Entries that the data doesn't name stay, with or without merge. The flag only decides whether
  // an entry that is an object is merged or replaced.
  for (const key of keysOf(data)) {
    const entry: unknown = entries.get(key);
    if (merge && isObject(entry)) previous[key] = egSafeUpdate(entry, [], data[key], true)[0];
    else {
      previous[key] = entry;
      entries.set(key, data[key]);
    }
  }
  return [previous, null];
}

/**
 * Merges `source` into `target`, and returns it with the previous values. An object that occurs several times in
 * `source` is also shared in `target`.
 */
export function updater<Target>(
  target: Target,
  source: unknown,
  merged = new Map<unknown, Map<unknown, unknown>>(),
): readonly [target: Target, previous: Data] {
  // Merging { p: { x: 5 } } into { p: { x: 1, y: 2 } } gives { p: { x: 5, y: 2 } } and the
  // previous values { p: { x: 1 } }. Arrays are merged by index.
  const previous: Data = {};
  if (!isObject(target) || !isObject(source)) return [target, previous];
  const own = target as Data;
  for (const key of keysOf(source)) {
    const [current, value] = [own[key], source[key]];
    if (!isObject(value)) {
      previous[key] = current;
      own[key] = value;
      continue;
    }
    // Results are kept per source object and per current value. If a and b of the source are the
    // same object and the target has neither, a gets a copy and b finds that copy under undefined,
    // so both share it.
    const results = merged.get(value) ?? new Map<unknown, unknown>();
    merged.set(value, results);
    if (results.has(current) || !current) {
      if (!results.has(current)) results.set(current, plainCopy(value));
      previous[key] = current;
      own[key] = results.get(current);
      continue;
    }
    // Recorded before the recursion, so that a source that contains itself finds this entry and
    // the merge ends.
    results.set(current, current);
    previous[key] = updater(current, value, merged)[1];
  }
  return [target, previous];
}

/** Returns a value in the form that a snapshot has. */
export function egPreviousValue(value: unknown): any {
  // Members that are undefined are kept in the snapshot, so that it also tells which ones had no
  // value.
  if (value instanceof EgIdentical) return (value as EgIdentical & Snapped).snap({ preserveUndefined: true });
  return value instanceof ProxyCollection ? Array.from(value, egPreviousValue) : plainCopy(value);
}

/**
 * EgIdentical itself declares no snap, so the cast relies on the value being of a class that has
 * one.
 */
interface Snapped {
  snap(options: { readonly preserveUndefined: boolean }): Data;
}

function keysOf(data: Data): string[] {
  // Dropped keys appear neither in the previous values nor in the leftovers.
  return Object.keys(data).filter((key) => !isUnsafeKey(key));
}

function isObject(value: unknown): value is Data {
  return typeof value === "object" && value !== null;
}

function readMember(container: object, key: string): unknown {
  // Collections take the key as it is; for other objects it is first mapped to a member name.
  // Reading and writing must map alike, or a path would read one member and write another.
  return container instanceof ProxyCollection
    ? container.get(key)
    : (container as Data)[memberFor(container.constructor, key)];
}

function writeMember(container: object, key: string, value: unknown): void {
  if (container instanceof ProxyCollection) container.set(key, value);
  else (container as Data)[memberFor(container.constructor, key)] = value;
}
