import { type Entry, entriesOf } from "../../actions/Entry.ts";
import { isShown, type MenuGroup } from "../../Feature.ts";

/** Joins sorted groups, with a separator wherever the order changes. */
export function joinGroups(groups: readonly MenuGroup[]): Entry[] {
  return groups
    .filter(isShown)
    .flatMap(({ order, entries }, index, shown) => [order !== shown[index - 1]?.order && "-", ...entriesOf(entries)]);
}
