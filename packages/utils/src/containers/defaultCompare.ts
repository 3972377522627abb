/** Orders two values: negative when the first comes first, 0 when they are the same key. */
export type Compare<T> = (a: T, b: T) => number;

/** Under this key an object may carry its own way to compare itself with another such object. */
export const CompareSymbol: unique symbol = Symbol("CompareSymbol");

/** An object that the sorted containers order by its own comparison. */
export interface Comparable {
  [CompareSymbol](other: any): number;
}

/**
 * The order of every sorted container that is given no other: objects compare themselves, everything else is ordered as
 * text by code units. Numbers are text here too, so 10 comes before 2; the order in saved files relies on it.
 */
export function defaultCompare(a: unknown, b: unknown): number {
  if (typeof a !== "string" || typeof b !== "string") {
    if (isComparable(a) && isComparable(b)) return a[CompareSymbol](b);
    a = String(a);
    b = String(b);
  }
  return a === b ? 0 : (a as string) > (b as string) ? 1 : -1;
}

function isComparable(value: unknown): value is Comparable {
  return typeof value === "object" && value !== null && CompareSymbol in value;
}
