export type StringVisitor = (
  text: string,
  /** Replaces this string. */
  replace: (text: string) => void,
  /** The keys that lead to the string. Only valid during the call. */
  path: readonly string[],
) => boolean | void;

export type WalkStringsOptions = {
  /** The number of levels that are visited; unlimited by default. */
  depth?: number;
  /** Keys whose values aren't visited. */
  skip?: ReadonlySet<string>;
};

/**
 * Calls a visitor with every string within an array or record, which it may replace. Stops and returns `false` as soon
 * as the visitor returns `false`. Supports circular references.
 */
export function walkStrings(value: unknown, visitor: StringVisitor, options: WalkStringsOptions = {}): boolean {
  const path: string[] = [];
  const seen = new Map<object, number>();
  const walk = (container: unknown, depth: number): boolean => {
    if (typeof container !== "object" || container === null || depth === 0) return true;
    // An object is visited again if it is found at a higher level, from where `depth` allows more of it to be visited.
    if ((seen.get(container) ?? 0) >= depth) return true;
    seen.set(container, depth);
    const record = container as Record<string, unknown>;
    for (const key of Object.keys(record)) {
      if (options.skip?.has(key) && !Array.isArray(container)) continue;
      const child = record[key];
      path.push(key);
      const shouldContinue =
        typeof child === "string"
          ? visitor(child, (text) => (record[key] = text), path) !== false
          : walk(child, depth - 1);
      path.pop();
      if (!shouldContinue) return false;
    }
    return true;
  };
  return walk(value, options.depth ?? Number.POSITIVE_INFINITY);
}
