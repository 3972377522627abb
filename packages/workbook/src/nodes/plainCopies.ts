import { isPlainObject } from "@zorvy/utils";
import type { NodeTypeName } from "../model/PartNode.ts";
import { type AnyNode, planOf } from "./NodePlan.ts";
import { toBEFormat } from "./nodeFunctions.ts";
import { valueType } from "./plainValues.ts";

/**
 * A copy made of plain arrays, maps, sets and objects, in which what was shared is shared, and a circle stays one. The
 * members of a set are known by themselves, so these aren't copied. `copies` has what was copied before.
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
  // Observable ones have other classes, and say by this what they are.
  const kind = Object.prototype.toString.call(value);
  if (kind === "[object Set]") return keep(new Set(value as unknown as Set<unknown>)) as Value;
  if (kind === "[object Map]") {
    const copy = keep(new Map<unknown, unknown>());
    for (const [key, held] of value as unknown as Map<unknown, unknown>) copy.set(key, toPlainDeepCopy(held, copies));
    return copy as Value;
  }
  const copy = keep<object>({});
  for (const [key, held] of Object.entries(value)) {
    // As a field "__proto__" would be set, not kept.
    const field = { value: toPlainDeepCopy(held, copies), enumerable: true, writable: true, configurable: true };
    Object.defineProperty(copy, key, field);
  }
  return copy as Value;
}

/** Takes out of a node, in place, what only the model knows by it and what says nothing. */
export function pruneTransientKeys<Node extends object>(node: Node, kept: ReadonlySet<string> = new Set(["t_"])): Node {
  for (const [key, value] of Object.entries(node)) {
    if (kept.has(key)) continue;
    if (key.startsWith("__") || key.endsWith("_") || value == null) delete (node as AnyNode)[key];
  }
  return node;
}

/** What a session server gets of a node of a type, or else of an element as it was read, which loses its links. */
export function toPlainBEFormat(node: AnyNode, tag: string, type?: NodeTypeName): AnyNode {
  if (type) return toBEFormat(type, node as never, tag);
  const { external_: _external, inline_: _inline, parent_: _parent, parentProp_: _prop, ...plain } = node;
  return { t_: tag, ...plain };
}

/** A field's name for a path. The compiler checks that the node has such a field. */
export function pathKey<Node extends object, Key extends keyof Node & string>(key: Key, _node?: Node): Key {
  return key;
}

/**
 * The child that a field of a node holds, with its content as the text that a file has. Whatever has no other content
 * stays the same.
 */
export function stringifyTypedProperty<Value>(type: NodeTypeName, key: string, value: Value): Value {
  const held = planOf(type).fields.get(key)?.kinds[0];
  const content = held && planOf(held.type).entry.content;
  if (!content || !isPlainObject(value) || !valueType(content)(value.v_)) return value;
  return { ...value, v_: `${value.v_}` };
}
