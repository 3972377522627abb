/** Compares two values: negative if the first is ordered first, 0 if they are the same key. */
export type Compare<T> = (a: T, b: T) => number;

/** The key of an object's own comparison method. */
export const CompareSymbol: unique symbol = Symbol("CompareSymbol");

/** An object with its own comparison, which the sorted containers use. */
export interface Comparable {
  [CompareSymbol](other: any): number;
}

/**
 * The default order of the sorted containers: objects with a comparison method use that, everything else is compared as
 * strings by code units. This includes numbers, so 10 is before 2; the order in saved files relies on it.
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
