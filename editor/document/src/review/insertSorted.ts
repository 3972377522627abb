import { countLeading } from "@zorvy/utils";

/** Up to this number, new items are inserted one by one. More are sorted together with the others. */
const MAX_SINGLE_INSERTIONS = 50;

/**
 * Returns a sorted list with more items in order. Inserting a few items needs few comparisons, however long the list
 * is.
 */
export function insertSorted<Item>(
  sorted: readonly Item[],
  others: readonly Item[],
  compare: (a: Item, b: Item) => number,
): Item[] {
  if (others.length > MAX_SINGLE_INSERTIONS) return [...sorted, ...others].sort(compare);
  const items = [...sorted];
  for (const other of others)
    items.splice(
      countLeading(items, (item) => compare(item, other) <= 0),
      0,
      other,
    );
  return items;
}
