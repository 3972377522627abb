export type StringVisitor = (
  text: string,
  /** Puts another text in the place of this one. */
  replace: (text: string) => void,
  /** The keys that lead to the text. It is only valid during the call. */
  path: readonly string[],
) => boolean | void;

export type WalkStringsOptions = {
  /** How many levels of objects are entered; all of them by default. */
  depth?: number;
  /** Keys of records whose values are passed over. */
  skip?: ReadonlySet<string>;
};

/**
 * Shows every text within an array or record to a visitor, which may replace it. Ends, and returns `false`, as soon as
 * the visitor returns `false`. Objects that contain themselves are entered once.
 */
export function walkStrings(value: unknown, visitor: StringVisitor, options: WalkStringsOptions = {}): boolean {
  const path: string[] = [];
  const seen = new Map<object, number>();
  const walk = (container: unknown, depth: number): boolean => {
    if (typeof container !== "object" || container === null || depth === 0) return true;
    // An object that was met deep down is walked again when it is found nearer to the top, where more of it is in
    // reach.
    if ((seen.get(container) ?? 0) >= depth) return true;
    seen.set(container, depth);
    const record = container as Record<string, unknown>;
    for (const key of Object.keys(record)) {
      if (options.skip?.has(key) && !Array.isArray(container)) continue;
      const child = record[key];
      path.push(key);
      const goOn =
        typeof child === "string"
          ? visitor(child, (text) => (record[key] = text), path) !== false
          : walk(child, depth - 1);
      path.pop();
      if (!goOn) return false;
    }
    return true;
  };
  return walk(value, options.depth ?? Number.POSITIVE_INFINITY);
}
