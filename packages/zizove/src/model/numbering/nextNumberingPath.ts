const none: readonly number[] = [];

/**
 * The counters of the paragraph that follows another one in its list: its own level counts up, levels between begin at 1,
 * and those below begin again. Answers `known` itself when that says the same, so that equal paths stay one array.
 */
export function nextNumberingPath(
  previous: readonly number[] = none,
  level: number,
  known: readonly number[] = none,
): readonly number[] {
  const own = (previous[level] ?? 0) + 1;
  let isKnown = known.length === level + 1 && known[level] === own;
  for (let i = 0; isKnown && i < level; i++) isKnown = known[i] === (previous[i] ?? 1);
  if (isKnown) return known;
  const path = previous.slice(0, level);
  while (path.length < level) path.push(1);
  path.push(own);
  return path;
}
