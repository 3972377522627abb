import type { TabStop } from "../properties/TabStop.ts";

type TabStops = readonly TabStop[] | undefined;

/**
 * The tab stops that several lists come to, the list that counts least first: a later one replaces stops at the same
 * position and adds its others at the end. Stops that only clear another stay in the list, and nothing is sorted.
 */
export function mergeTabStops(...lists: TabStops[]): TabStops {
  const present = lists.filter((list) => list !== undefined && list !== null) as (readonly TabStop[])[];
  if (present.length < 2) return present[0];
  const stops = new Map<number, TabStop>();
  for (const list of present) for (const stop of list) stops.set(stop.pos, stop);
  return [...stops.values()];
}
