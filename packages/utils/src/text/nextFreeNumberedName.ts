/** Returns the prefix with the lowest number from 1 that isn't used in `names`. Ignores case. */
export function nextFreeNumberedName(prefix: string, names: readonly (string | undefined)[]): string {
  const taken = new Set(names.map((name) => name?.toLowerCase()));
  let number = 1;
  while (taken.has(`${prefix}${number}`.toLowerCase())) number++;
  return `${prefix}${number}`;
}
