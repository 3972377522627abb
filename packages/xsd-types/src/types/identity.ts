/*
 * Marks elements with a type and a tag, and compares these marks with what a caller expects. The
 * setters change the given object in place, the matchers compare the strings exactly, and the
 * assertions throw a `VError` where their matcher returns false. A successful type check also
 * narrows the element to its typed form for the compiler.
 */
import { VError } from "@zorvy/utils";
import type { TypeConfig } from "./TypeConfig.ts";
import type { Typed } from "./TypedElement.ts";

/** The members that identify an element: its type and its tag. */
interface Identified {
  __type?: string;
  __tag?: string;
}

/** Sets the type of an element and returns it. */
export function ensureIdentedByConfig<Element extends object>(element: Element, entry: TypeConfig): Element {
  // Replaces a type that is already set and leaves the tag alone.
  return Object.assign(element, { __type: entry.__type });
}

/** Sets the tag of an element and returns it. */
export function ensureIdentedByTag<Element extends object>(element: Element, tag: string): Element {
  return Object.assign(element, { __tag: tag });
}

/** Sets the type and tag of an element that the program creates, and returns it. */
export function ensureIdented<Element extends object>(element: Element, entry: TypeConfig, tag: string): Element {
  return Object.assign(element, { __type: entry.__type, __tag: tag });
}

/**
 * Returns a plain boolean, because a tag alone doesn't tell the type. Prefixes count: "p" doesn't
 * match "w:p".
 */
export function matchElementTag(element: Identified, tag: string): boolean {
  return element.__tag === tag;
}

export function matchElementTypeFromConfig<Name extends string>(
  element: Identified,
  entry: TypeConfig<Name>,
): element is Typed<Name> {
  // Only the name counts, so the entries for "=string" and "=number" match each other's elements:
  // both have the type CT_Anonymus_With_Content.
  return element.__type === entry.__type;
}

export function matchElementIdentity<Name extends string>(
  element: Identified,
  entry: TypeConfig<Name>,
  tag: string,
): element is Typed<Name> {
  return element.__type === entry.__type && element.__tag === tag;
}

export function assertElementTag(
  element: Identified,
  tag: string,
  message = `Element tag is not matched. Expected: ${tag}, received: ${element.__tag}`,
): void {
  if (!matchElementTag(element, tag)) throw new VError(message);
}

export function assertElementTypeFromConfig<Name extends string>(
  element: Identified,
  entry: TypeConfig<Name>,
  message = `Element type is not matched. Expected: ${entry.__type}, received: ${element.__type}`,
): asserts element is Typed<Name> {
  if (!matchElementTypeFromConfig(element, entry)) throw new VError(message);
}

export function assertElementIdentity<Name extends string>(
  element: Identified,
  entry: TypeConfig<Name>,
  tag: string,
  message?: string,
): asserts element is Typed<Name> {
  // The default message is built only after a mismatch. A given message replaces it entirely,
  // including both identities.
  if (matchElementIdentity(element, entry, tag)) return;
  const expected = `(tag: ${tag}, type: ${entry.__type})`;
  const received = `(tag: ${element.__tag}, type: ${element.__type})`;
  throw new VError(message ?? `Element identity is not matched. Expected: ${expected}, received: ${received}`);
}
