import { isPlainObject } from "@zorvy/utils";
import type { NodeTypeName } from "../model/PartNode.ts";
import { type AnyNode, nodePlanOf } from "./NodePlan.ts";
import { toBEFormat } from "./nodeFunctions.ts";
import { valueType } from "./plainValues.ts";

/**
 * Returns a deep copy that consists of plain arrays, maps, sets and objects. Shared objects and cycles are preserved.
 * Members of sets are compared by identity, so they aren't copied. `copies` contains objects that were copied before.
 */
export function toPlainDeepCopy<Value>(value: Value, copies: Map<unknown, unknown> = new Map()): Value {
  const known = copies.get(value);
  if (known || typeof value !== "object" || value === null) return (known ?? value) as Value;
  const keep = <Copy>(copy: Copy): Copy => {
    copies.set(value, copy);
    return copy;
  };
  if (Array.isArray(value)) {
    const copy = keep<unknown[]>([]);
    for (const item of value) copy.push(toPlainDeepCopy(item, copies));
    return copy as Value;
  }
  // Observable collections have other classes, but the same string tags.
  const kind = Object.prototype.toString.call(value);
  if (kind === "[object Set]") return keep(new Set(value as unknown as Set<unknown>)) as Value;
  if (kind === "[object Map]") {
    const copy = keep(new Map<unknown, unknown>());
    for (const [key, held] of value as unknown as Map<unknown, unknown>) copy.set(key, toPlainDeepCopy(held, copies));
    return copy as Value;
  }
  const copy = keep<object>({});
  for (const [key, held] of Object.entries(value)) {
    // Assigning a field named "__proto__" would change the prototype.
    const field = { value: toPlainDeepCopy(held, copies), enumerable: true, writable: true, configurable: true };
    Object.defineProperty(copy, key, field);
  }
  return copy as Value;
}

/** Removes empty fields and fields that only the model uses from a node, in place. */
export function pruneTransientKeys<Node extends object>(node: Node, kept: ReadonlySet<string> = new Set(["t_"])): Node {
  for (const [key, value] of Object.entries(node)) {
    if (kept.has(key)) continue;
    if (key.startsWith("__") || key.endsWith("_") || value == null) delete (node as AnyNode)[key];
  }
  return node;
}

/**
 * Converts a node to the format of the session server. Without `type`, `node` is an element as it was read, and its
 * links are removed.
 */
export function toPlainBEFormat(node: AnyNode, tag: string, type?: NodeTypeName): AnyNode {
  if (type) return toBEFormat(type, node as never, tag);
  const { external_: _external, inline_: _inline, parent_: _parent, parentProp_: _prop, ...plain } = node;
  return { t_: tag, ...plain };
}

/** Returns the name of a field for a path. The compiler checks that the node has this field. */
export function pathKey<Node extends object, Key extends keyof Node & string>(key: Key, _node?: Node): Key {
  return key;
}

/** Converts the content of a field's child to the string in the file. Other values are returned unchanged. */
export function stringifyTypedProperty<Value>(type: NodeTypeName, key: string, value: Value): Value {
  const held = nodePlanOf(type).fields.get(key)?.kinds[0];
  const content = held && nodePlanOf(held.type).entry.content;
  if (!content || !isPlainObject(value) || !valueType(content)(value.v_)) return value;
  return { ...value, v_: `${value.v_}` };
}
