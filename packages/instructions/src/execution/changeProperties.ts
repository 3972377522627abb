import { isEqual } from "@zorvy/utils";
import type { AttributeChanges } from "../instruction/EditInstruction.ts";

/** Returns a row or column with changed attributes, and the previous values of those that differ. */
export function changeProperties<Line extends object>(
  line: Line,
  props: AttributeChanges,
): { changed: Line; previous: AttributeChanges } {
  const changed = { ...line } as Record<string, AttributeChanges[number][1]>;
  const previous: AttributeChanges[number][] = [];
  for (const [name, value] of props) {
    const old = Object.hasOwn(changed, name) ? (changed[name] ?? null) : null;
    if (isEqual(old, value ?? null)) continue;
    previous.unshift([name, old]);
    if (value === null) delete changed[name];
    else changed[name] = value;
  }
  return { changed: changed as Line, previous };
}
