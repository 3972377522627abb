/*
 * Writes plain data into the members of an existing node and hands back what no member takes. For
 * each declared member, `writeMember` decides between replacing the value, writing into its
 * collection, updating the nested node in place and setting a merged copy. Replaced and merged
 * values go through `setMember`, so a member's own setter is respected. Nested nodes are updated
 * through their `update` method with merging on.
 */
import { isPlainObject, isUnsafeKey, plainCopy } from "@zorvy/utils";
import { Collection } from "./Collection.ts";
import { Identical } from "./Identical.ts";
import type { ModelNode } from "./ModelNode.ts";
import type { MemberTraits } from "./members.ts";
import type { Snapshot } from "./SnapshotOptions.ts";

/**
 * Sets the members of a node that its class declares from `data`. Returns everything else, because data from a file
 * must not overwrite methods or other properties.
 */
export function applyData(
  node: ModelNode,
  members: Readonly<Record<string, MemberTraits>>,
  data: Snapshot,
  merge: boolean,
): Snapshot | undefined {
  let leftovers: Snapshot | undefined;
  for (const key in data) {
    if (key === "_typeName" || isUnsafeKey(key)) continue;
    const value = data[key];
    // Spreading builds a new object, so later keys aren't added to the caller's data. For equal
    // names the later one wins: `{ a: 1, unsupported: { a: 2 } }` leaves `a` as 2 if `a` isn't a
    // member.
    if (key === "unsupported") leftovers = { ...leftovers, ...value };
    else if (members[key]) writeMember(node as any, key, members[key], value, merge);
    else (leftovers ??= {})[key] = value;
  }
  return leftovers;
}

function writeMember(node: any, key: string, traits: MemberTraits, value: unknown, merge: boolean): void {
  // `undefined` goes on to the code below because it has to clear a collection instead of
  // replacing it.
  if (typeof value !== "object" && value !== undefined) {
    setMember(node, key, traits, value);
    return;
  }
  const { holdsNode, peek } = traits;
  const current: any = holdsNode && peek ? peek(node) : node[key];
  if (current instanceof Collection) {
    if (isRecord(value)) writeEntries(current, value, merge);
    else if (value === undefined) current.clear();
  } else if (!merge || !isRecord(value) || typeof current !== "object" || current === null) {
    // A node that is created from the data copies it itself.
    setMember(node, key, traits, holdsNode ? value : plainCopy(value));
  } else if (!(current instanceof Identical)) {
    // The current value stays untouched until the merged copy is set. Merging `{ b: undefined, c:
    // 3 }` into `{ a: 1, b: 2 }` sets `{ a: 1, c: 3 }`.
    setMember(node, key, traits, deepMerge(plainCopy(current), value));
  } else if (value._typeName === undefined || value._typeName === current._typeName) {
    (current as ModelNode).update(value, true);
  } else {
    // `applyData` skips `_typeName`, so an update in place couldn't change the type. Here the new
    // type name overwrites the one in the snapshot.
    setMember(node, key, traits, deepMerge((current as ModelNode).snap()!, value));
  }
}

function setMember(node: any, key: string, { set }: MemberTraits, value: unknown): void {
  if (set) set.call(node, value);
  else node[key] = value;
}

/**
 * Entries that `data` doesn't mention stay, even without `merge`.
 */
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

/**
 * Copies `source` into `target` recursively. Values that `source` doesn't mention stay, and `undefined` removes a
 * value.
 */
export function deepMerge(target: Snapshot, source: Snapshot): Snapshot {
  for (const key of Object.keys(source)) {
    if (isUnsafeKey(key)) continue;
    const current = target[key];
    if (isRecord(current) && isRecord(source[key])) deepMerge(current, source[key]);
    else if (source[key] === undefined) delete target[key];
    else target[key] = plainCopy(source[key]);
  }
  return target;
}
