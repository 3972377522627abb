/** Whether two frontiers contain the same events, in any order. */
export function frontierEquals(first: Iterable<string>, second: Iterable<string>): boolean {
  const [own, other] = [new Set(first), new Set(second)];
  return own.size === other.size && [...own].every((id) => other.has(id));
}
