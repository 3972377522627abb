import type { OOJSON } from "./OOJSON.ts";

/** Returns an element with changed children, or the same element if `change` returns them all unchanged. */
export function withChildren(element: OOJSON, change: (child: OOJSON) => OOJSON): OOJSON {
  let children: OOJSON[] | undefined;
  for (const [index, child] of element.c_?.entries() ?? []) {
    const changed = change(child);
    if (changed !== child) (children ??= [...element.c_!])[index] = changed;
  }
  return children ? { ...element, c_: children } : element;
}
