/** Joins lists of class names and removes duplicates. */
export function classnames(...lists: readonly (string | undefined)[]): string {
  return [...new Set(lists.join(" ").split(" ").filter(Boolean))].join(" ");
}
