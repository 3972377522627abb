import { type Entry, entriesOf } from "../../actions/Entry.ts";
import { isShown, type MenuGroup } from "../../Feature.ts";

/** Returns the entries of groups that are in order, with a line wherever that changes. */
export function joinGroups(groups: readonly MenuGroup[]): Entry[] {
  return groups
    .filter(isShown)
    .flatMap(({ order, entries }, index, shown) => [order !== shown[index - 1]?.order && "-", ...entriesOf(entries)]);
}
