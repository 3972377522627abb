import { runInReactivity } from "@zorvy/signals";
import { isPlainObject, isUnsafeKey, VError } from "@zorvy/utils";
import { Collection } from "./Collection.ts";
import { ModelNode } from "./ModelNode.ts";
import { memberTraits } from "./members.ts";
import type { Snapshot } from "./SnapshotOptions.ts";

/** The keys from a node to one of its values, through members, collections and records. */
export type DataPath = readonly string[];

/** Returns the value, record or node at a path, or `undefined`. Doesn't create nodes. */
export function getValueAt(node: ModelNode, path: DataPath): unknown {
  let value: unknown = node;
  for (const key of path) value = entryOf(value, key);
  return value;
}

/**
 * Sets the value at a path, and creates the records on the way to it. `undefined` removes the value. A node that is
 * replaced is destroyed.
 */
export function setValueAt(holder: ModelNode | Collection, path: DataPath, value: unknown): void {
  const [key, ...rest] = path;
  if (key === undefined || path.some(isUnsafeKey)) throw new VError(`"${path.join(".")}" is no path to a value`);
  const current = entryOf(holder, key);
  if (rest.length && (current instanceof ModelNode || current instanceof Collection)) setValueAt(current, rest, value);
  else if (value !== undefined || current !== undefined) setEntry(holder, key, replaceValueAt(current, rest, value));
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
  // Cleared first, because `update` would otherwise merge the new data into the existing one.
  if (traits.holdsNode || previous instanceof Collection) holder.update({ [key]: undefined });
  if (previous instanceof ModelNode) previous.destroy();
  holder.update({
    [key]:
      value ??
      (traits.holdsNode || previous instanceof Collection ? undefined : defaultValueOf(holder.constructor, key)),
  });
}

const defaultValues = new Map<Function, Snapshot>();

/**
 * Returns the value of a member in a node that was created without data for it. Removing the member must have the same
 * result.
 */
export function defaultValueOf(Class: Function, key: string): unknown {
  if (!defaultValues.has(Class))
    defaultValues.set(
      Class,
      runInReactivity({ reactive: false }, () => new (Class as any)()),
    );
  return entryOf(defaultValues.get(Class), key);
}

/**
 * Returns a copy of `record` with the value at a path changed. Records can be shared, so the original stays unchanged.
 */
function replaceValueAt(record: unknown, [key, ...rest]: DataPath, value: unknown): unknown {
  if (key === undefined) return value;
  const copy: Snapshot = isPlainObject(record) ? { ...record } : {};
  const inner = replaceValueAt(copy[key], rest, value);
  if (inner === undefined) delete copy[key];
  else copy[key] = inner;
  return copy;
}
