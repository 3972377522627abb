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

/** Whether an element is of this type and has this tag: one type often serves several elements. */
export function matchElementIdentity<Name extends string>(
  element: Identified,
  entry: TypeConfig<Name>,
  tag: string,
): element is Typed<Name> {
  return element.__type === entry.__type && element.__tag === tag;
}
