import { isEqual } from "@zorvy/utils";

/** The item that a changed list has for one of the old list, if it still has one. */
export function findAgain<Item>(
  item: Item,
  before: readonly Item[],
  after: readonly Item[],
  describe: (item: Item) => unknown,
): Item | undefined {
  const description = describe(item);
  const same = after.find((other) => isEqual(describe(other), description));
  return same ?? (after.length === before.length ? after[before.indexOf(item)] : undefined);
}
