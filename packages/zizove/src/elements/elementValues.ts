import type { TypedElement, TypeName } from "@zorvy/xsd-types";
import type { Snapshot } from "../common/SnapshotOptions.ts";
import { unsimplify } from "./simplify.ts";

/**
 * Returns the values of `after` that differ from `before`; `undefined` for removed values. Both records must be plain
 * data.
 */
export function findChangedValues(before: Snapshot, after: Snapshot): Snapshot {
  const changes: Snapshot = {};
  for (const name of new Set([...Object.keys(before), ...Object.keys(after)])) {
    if (JSON.stringify(before[name]) !== JSON.stringify(after[name])) changes[name] = after[name];
  }
  return changes;
}

/** Returns a copy of an element with some members replaced. `undefined` removes a member. */
export function replaceValues<Element extends TypedElement>(element: Element, values: Snapshot): Element {
  const copy: TypedElement = { ...element };
  const written = unsimplify(values, element.__type as TypeName);
  for (const name in values) copy[name] = written[name];
  return copy as Element;
}

/**
 * Returns a copy of an element with some members of a child element replaced. Creates the child element if necessary.
 */
export function replaceChildValues<Element extends TypedElement>(
  element: Element,
  member: string,
  values: Snapshot,
): Element {
  const child = element[member] ?? unsimplify({ [member]: {} }, element.__type as TypeName)[member];
  return { ...element, [member]: replaceValues(child as TypedElement, values) };
}

export function omitAbsentValues(record: Snapshot): Snapshot {
  for (const name in record) if (record[name] === undefined) delete record[name];
  return record;
}
