import { type Entry, resolveEntries } from "../../actions/Entry.ts";
import { isContributionShown, type MenuGroup } from "../../Feature.ts";

/** Joins sorted groups, with a separator wherever the order changes. */
export function joinGroups(groups: readonly MenuGroup[]): Entry[] {
  return groups
    .filter(isContributionShown)
    .flatMap(({ order, entries }, index, shown) => [
      order !== shown[index - 1]?.order && "-",
      ...resolveEntries(entries),
    ]);
}
