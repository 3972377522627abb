/** Joins lists of class names. Each name stays where it stands first. */
export function classnames(...lists: readonly (string | undefined)[]): string {
  return [...new Set(lists.join(" ").split(" ").filter(Boolean))].join(" ");
}
