/**
 * Adds the numbers in order, starting from 0, which an empty list returns.
 */
export function sum(values: readonly number[]): number {
  let total = 0;
  for (const value of values) total += value;
  return total;
}
