import type { OOJSON } from "./OOJSON.ts";

/** An element with other children, where `change` returns some. It is the same one as long as they all stay. */
export function withChildren(element: OOJSON, change: (child: OOJSON) => OOJSON): OOJSON {
  let children: OOJSON[] | undefined;
  for (const [index, child] of element.c_?.entries() ?? []) {
    const changed = change(child);
    if (changed !== child) (children ??= [...element.c_!])[index] = changed;
  }
  return children ? { ...element, c_: children } : element;
}
