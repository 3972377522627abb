/** How many characters two texts begin with alike. */
export function countCommonStart(first: string, second: string): number {
  let count = 0;
  while (count < first.length && first[count] === second[count]) count++;
  return count;
}
