import { isEqual } from "@zorvy/utils";

/**
 * Finds an item of an old list in a changed list, or returns `undefined`. `describe` returns the properties that
 * identify an item.
 */
export function findCounterpart<Item>(
  item: Item,
  before: readonly Item[],
  after: readonly Item[],
  describe: (item: Item) => unknown,
): Item | undefined {
  const description = describe(item);
  const same = after.find((other) => isEqual(describe(other), description));
  return same ?? (after.length === before.length ? after[before.indexOf(item)] : undefined);
}
