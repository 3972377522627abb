/*
 * Checks a typed element and its known descendants against their types, and throws at the first
 * gap. Single members and listed children are collected as found fields and queued for their own
 * check; then the element's required attributes and elements are compared with what was found.
 */
import { VError } from "@zorvy/utils";
import { AnyKey, type ElementField, type TypeConfig } from "../types/TypeConfig.ts";
import type { TypedElement } from "../types/TypedElement.ts";
import { planOf } from "./ElementPlan.ts";

export class MissingAttributeError extends VError {
  override name = "MissingAttributeError";
}

export class MissingElementError extends VError {
  override name = "MissingElementError";
}

/**
 * Throws when a typed element, or one inside it, lacks something that its type requires. Reading and writing never ask
 * for this, since files that leave something out are common; it is for checking what the program builds.
 */
export function assertComplete(element: TypedElement, entry: TypeConfig): void {
  // An explicit stack takes the place of recursion, so deep nesting can't exhaust the call stack.
  // An element is checked before its descendants.
  const open = [{ element, plan: planOf(entry) }];
  for (let next = open.pop(); next; next = open.pop()) {
    const { element, plan } = next;
    const found = new Set<ElementField>();
    for (const [key, { field, plan: childPlan }] of plan.members) {
      const child = element[key] as TypedElement | undefined;
      if (!child) continue;
      found.add(field);
      open.push({ element: child, plan: childPlan });
    }
    for (const child of element.children ?? []) {
      const place = plan.placeOf(child);
      // A child that the type doesn't know is skipped together with its content.
      if (!place) continue;
      found.add(place.field);
      open.push({ element: child, plan: place.plan });
    }
    assertFields(element, plan.entry, found);
  }
}

function assertFields(element: TypedElement, entry: TypeConfig, found: ReadonlySet<ElementField>) {
  const describe = ({ prefix, name }: { prefix: string; name: string }) => ({
    additional: { name: prefix ? `${prefix}:${name}` : name, tag: element.__tag, type: entry.__type },
  });
  for (const field of entry.attributes.values()) {
    // Only undefined counts as missing; 0, false and an empty string are values.
    if (field.required && element[field.key] === undefined) {
      throw new MissingAttributeError("Attribute {name} is missing in {tag}<{type}>", describe(field));
    }
  }
  for (const field of [...entry.children.values(), ...entry.properties.values()]) {
    // A wildcard has no element of its own to look for, so it is never reported.
    if (field.required && field.key !== AnyKey && !found.has(field)) {
      const message = `${field.repeatable ? "Child" : "Property"} {name} is missing in {tag}<{type}>`;
      throw new MissingElementError(message, describe(field));
    }
  }
}
