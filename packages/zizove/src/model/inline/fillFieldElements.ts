import type { TypedElement } from "@zorvy/xsd-types";

/** Puts what was written between the ends of links and simple fields into their elements. */
export function fillFieldElements(elements: TypedElement[]): TypedElement[] {
  if (!elements.some(({ __ends }) => __ends)) return elements;
  const filled: TypedElement[] = [];
  const open: TypedElement[] = [];
  for (const element of elements) {
    if (element.__ends) {
      const index = open.findLastIndex(({ __begins }) => __begins === element.__ends);
      if (index >= 0) open.length = index;
      continue;
    }
    (open.at(-1)?.children ?? filled).push(element);
    if (element.__begins) open.push(element);
  }
  return filled;
}
