import { runInReactivity } from "@zorvy/signals";
import { isPlainObject, isUnsafeKey, VError } from "@zorvy/utils";
import { Collection } from "./Collection.ts";
import { ModelNode } from "./ModelNode.ts";
import { memberTraits } from "./members.ts";
import type { Snapshot } from "./SnapshotOptions.ts";

/** The keys that lead from a node to one of its values, through members, collections and records alike. */
export type DataPath = readonly string[];

/** What stands at a path: a value, a record, a node, or nothing. No node is made by asking. */
export function valueAt(node: ModelNode, path: DataPath): unknown {
  let value: unknown = node;
  for (const key of path) value = entryOf(value, key);
  return value;
}

/**
 * Puts a value in the place of what stands at a path, and makes the records on the way there; `undefined` removes it. A
 * node that loses its place ends.
 */
export function setValueAt(holder: ModelNode | Collection, path: DataPath, value: unknown): void {
  const [key, ...rest] = path;
  if (key === undefined || path.some(isUnsafeKey)) throw new VError(`"${path.join(".")}" is no path to a value`);
  const current = entryOf(holder, key);
  if (rest.length && (current instanceof ModelNode || current instanceof Collection)) setValueAt(current, rest, value);
  else if (value !== undefined || current !== undefined) setEntry(holder, key, withValueAt(current, rest, value));
}

function entryOf(holder: unknown, key: string): unknown {
  if (holder instanceof Collection) return holder.get(key);
  if (!(holder instanceof ModelNode)) return isPlainObject(holder) ? (holder as Snapshot)[key] : undefined;
  if (key === "unsupported") return Object.keys(holder.unsupported).length ? holder.unsupported : undefined;
  const traits = memberTraits(holder.constructor)[key];
  if (traits) return traits.peek ? traits.peek(holder) : (holder as Snapshot)[key];
  return key === "head" || key === "tail" ? (holder as Snapshot)[key] : undefined;
}

function setEntry(holder: ModelNode | Collection, key: string, value: unknown): void {
  if (holder instanceof Collection) holder.set(key, value);
  else if (key === "unsupported") holder.unsupported = value as Snapshot | undefined;
  else setMember(holder, key, value);
}

function setMember(holder: ModelNode, key: string, value: unknown): void {
  const traits = memberTraits(holder.constructor)[key];
  if (!traits) throw new VError(`${holder._typeName} has no member "${key}"`);
  const previous = entryOf(holder, key);
  // Emptied first, or the data would be added to what is there.
  if (traits.holdsNode || previous instanceof Collection) holder.update({ [key]: undefined });
  if (previous instanceof ModelNode) previous.destroy();
  holder.update({
    [key]:
      value ?? (traits.holdsNode || previous instanceof Collection ? undefined : firstValueOf(holder.constructor, key)),
  });
}

const blanks = new Map<Function, Snapshot>();

/**
 * What a member holds in a node whose data doesn't mention it. Removing it has to give the same, made or still as data.
 */
export function firstValueOf(Class: Function, key: string): unknown {
  if (!blanks.has(Class))
    blanks.set(
      Class,
      runInReactivity({ reactive: false }, () => new (Class as any)()),
    );
  return entryOf(blanks.get(Class), key);
}

/** Records are values: the one that stands there may be shared, and stays as it is. */
function withValueAt(record: unknown, [key, ...rest]: DataPath, value: unknown): unknown {
  if (key === undefined) return value;
  const copy: Snapshot = isPlainObject(record) ? { ...record } : {};
  const inner = withValueAt(copy[key], rest, value);
  if (inner === undefined) delete copy[key];
  else copy[key] = inner;
  return copy;
}
