/*
 * Compares a typed element with the fields that its type declares and throws at the first required
 * one that is absent. The reader checks attributes as soon as an element is opened, but children,
 * properties and text only once everything inside has been read, because they are still incomplete
 * before that. The writer runs all the checks before it creates the raw element. Single child
 * elements and repeatable ones are looked up differently but share the same final decision and
 * error.
 */
import { VError } from "@zorvy/utils";
import { AnyKey, type ElementField } from "../types/TypeConfig.ts";
import type { TypedElement } from "../types/TypedElement.ts";
import type { ElementPlan } from "./ElementPlan.ts";

/**
 * Thrown by strict conversions, which check the elements that the program creates. Files often lack required fields, so
 * other conversions never check them.
 */

export class MissingAttributeError extends VError {
  override name = "MissingAttributeError";
}

export class MissingElementError extends VError {
  override name = "MissingElementError";
}

export class MissingContentError extends VError {
  override name = "MissingContentError";
}

/** `tag` is the name of the element in error messages. */
export function assertAttributes(element: TypedElement, { entry }: ElementPlan, tag: string): void {
  for (const field of entry.attributes.values()) {
    // Compares with `undefined` rather than testing for truth, so `false`, 0 and an empty string
    // count as present.
    if (!field.required || element[field.key] !== undefined) continue;
    throw new MissingAttributeError("Attribute {name} is missing in {tag}<{type}>", {
      additional: { name: field.prefix ? `${field.prefix}:${field.name}` : field.name, tag, type: entry.__type },
    });
  }
}

export function assertChildren(element: TypedElement, plan: ElementPlan, tag: string): void {
  // Collects the field objects that the children belong to, which are then matched by identity. A
  // child without a place adds `undefined`, which equals no field, and a missing list gives an
  // empty set.
  const found = new Set(element.children?.map((child) => plan.placeOf(child)?.field));
  for (const field of plan.entry.children.values()) {
    if (!found.has(field)) assertOptional(field, "Child {name} is missing in {tag}<{type}>", plan, tag);
  }
}

export function assertProperties(element: TypedElement, plan: ElementPlan, tag: string): void {
  for (const field of plan.entry.properties.values()) {
    // A property holds a child element, which is an object, so a truth test is enough here.
    if (!element[field.key]) assertOptional(field, "Property {name} is missing in {tag}<{type}>", plan, tag);
  }
}

export function assertContent(element: TypedElement, { entry }: ElementPlan, tag: string): void {
  // `null` counts as missing, like `undefined`, while an empty string is content.
  if (!entry.content?.required || (element.content ?? undefined) !== undefined) return;
  throw new MissingContentError("Content is missing in {tag}<{type}>", { additional: { tag, type: entry.__type } });
}

function assertOptional(
  { required, prefix, name }: ElementField,
  message: string,
  { entry }: ElementPlan,
  tag: string,
) {
  // A wildcard has no name of its own.
  if (!required || name === AnyKey) return;
  throw new MissingElementError(message, { additional: { name: `${prefix}:${name}`, tag, type: entry.__type } });
}
