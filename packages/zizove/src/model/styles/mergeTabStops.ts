import type { TabStop } from "../properties/TabStop.ts";

type TabStops = readonly TabStop[] | undefined;

/**
 * Merges lists of tab stops, lowest precedence first. A later list replaces tab stops at the same position. Entries
 * that clear a tab stop remain in the list, and the result isn't sorted.
 */
export function mergeTabStops(...lists: TabStops[]): TabStops {
  const present = lists.filter((list) => list !== undefined && list !== null) as (readonly TabStop[])[];
  if (present.length < 2) return present[0];
  const stops = new Map<number, TabStop>();
  for (const list of present) for (const stop of list) stops.set(stop.pos, stop);
  return [...stops.values()];
}
