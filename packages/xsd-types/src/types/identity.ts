import type { TypeConfig } from "./TypeConfig.ts";
import type { Typed } from "./TypedElement.ts";

/** What tells an element: its type and its tag. */
interface Identified {
  __type?: string;
  __tag?: string;
}

/** Stamps an element that the program builds with its type and its tag, and returns it. */
export function ensureIdented<Element extends object>(element: Element, entry: TypeConfig, tag: string): Element {
  return Object.assign(element, { __type: entry.__type, __tag: tag });
}

export function matchElementTypeFromConfig<Name extends string>(
  element: Identified,
  entry: TypeConfig<Name>,
): element is Typed<Name> {
  return element.__type === entry.__type;
}
