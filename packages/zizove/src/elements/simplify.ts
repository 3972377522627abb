import { VError } from "@zorvy/utils";
import { type ElementField, get, getted, type TypeConfig, type TypedElement, type TypeName } from "@zorvy/xsd-types";
import type { Snapshot } from "../common/SnapshotOptions.ts";

/** How elements of a type are represented as plain values. */
interface Shape {
  /** The only member of the type. If there is one, the element is represented by its value. */
  single: "val" | "content" | "children" | undefined;
  /** The type of `children` if there is only one. */
  child: ElementField | undefined;
}

const shapes = new WeakMap<TypeConfig, Shape>();

function shapeOf(entry: TypeConfig): Shape {
  let shape = shapes.get(entry);
  if (!shape) shapes.set(entry, (shape = findShape(entry)));
  return shape;
}

function findShape({ attributes, properties, children, content }: TypeConfig): Shape {
  const members = [...attributes.keys(), ...properties.keys()].filter((name) => name !== "_id");
  if (content) members.push("content");
  if (children.size) members.push("children");
  const [name] = members;
  const isSingle = members.length === 1 && (name === "val" || name === "content" || name === "children");
  return {
    single: isSingle ? name : undefined,
    child: children.size === 1 ? [...children.values()][0] : undefined,
  };
}

/**
 * Converts a typed element to a plain value: an on/off element to a boolean, a list of tab stops to an array, a border
 * to a record. Members that the type doesn't describe are kept in `unsupported`. `unsimplify` is the reverse.
 */
export function simplify(element: unknown, type: TypeName | TypeConfig): any {
  if (typeof element !== "object" || element === null) return plainValue(element, "simplify");
  const entry = typeof type === "string" ? get(type) : type;
  const { single, child } = shapeOf(entry);
  const members = element as TypedElement;
  if (single === "children") return simplifyChildren(members.children, child);
  if (single) return members[single];
  const record: Snapshot = {};
  for (const name in members) {
    if (name.startsWith("__")) continue;
    const value = members[name];
    if (name === "children") {
      if (members.children!.length) record.children = simplifyChildren(members.children, child);
      continue;
    }
    const field = typeof value === "object" ? entry.properties.get(name) : undefined;
    if (field) record[name] = simplify(value, getted(field));
    else if (entry.attributes.has(name)) record[name] = value;
    else (record.unsupported ??= {})[name] = value;
  }
  return record;
}

/** Rejects functions, symbols and bigints, which can't be written to a file. */
function plainValue<Value>(value: Value, verb: "simplify" | "unsimplify"): Value {
  const dataType = typeof value;
  if (dataType !== "function" && dataType !== "symbol" && dataType !== "bigint") return value;
  throw new VError(`Cannot ${verb} argument of type {dataType}`, { additional: { dataType } });
}

function simplifyChildren(children: readonly TypedElement[] = [], field: ElementField | undefined): unknown[] {
  if (!field) return [...children];
  const entry = getted(field);
  return children.map((child) => (child.__type === entry.__type ? simplify(child, entry) : child));
}

/**
 * Converts a plain value to a typed element. Returns `undefined` if there is no value. Omit absent members from
 * records: an on/off element without a value means "on".
 */
export function unsimplify(value: any, type: TypeName | TypeConfig, tag?: string): any {
  if (value === undefined || value === null) return undefined;
  plainValue(value, "unsimplify");
  const entry = typeof type === "string" ? get(type) : type;
  const { single, child } = shapeOf(entry);
  const element: TypedElement = { __type: entry.__type };
  if (tag !== undefined) element.__tag = tag;
  if (single === "children") element.children = unsimplifyChildren(value, child);
  else if (single) element[single] = value;
  else {
    Object.assign(element, value.unsupported);
    for (const name in value) {
      if (name === "unsupported") continue;
      const member = value[name];
      if (member === undefined || member === null) continue;
      const field = name === "children" ? undefined : entry.properties.get(name);
      if (name === "children") element.children = unsimplifyChildren(member, child);
      else element[name] = field && !member.__type ? unsimplify(member, getted(field), field.name) : member;
    }
  }
  return element;
}

function unsimplifyChildren(values: any, field: ElementField | undefined): TypedElement[] {
  const list = Array.isArray(values) ? values : [values];
  if (!field) return list;
  return list.map((value) => (value?.__type ? value : unsimplify(value, getted(field), field.name))).filter(Boolean);
}
