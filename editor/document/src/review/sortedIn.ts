import { countLeading } from "@zorvy/utils";

/** More new items than these are sorted together with the others, and fewer are put in one by one. */
const FEW = 50;

/** A sorted list with further items in their places. Few of them cost few comparisons, however long the list is. */
export function sortedIn<Item>(
  sorted: readonly Item[],
  others: readonly Item[],
  compare: (a: Item, b: Item) => number,
): Item[] {
  if (others.length > FEW) return [...sorted, ...others].sort(compare);
  const items = [...sorted];
  for (const other of others)
    items.splice(
      countLeading(items, (item) => compare(item, other) <= 0),
      0,
      other,
    );
  return items;
}
