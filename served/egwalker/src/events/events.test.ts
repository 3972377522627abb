/*
 * Covers how ids are created, ordered and checked on arrival, using small counters whose order can
 * be read off.
 */
import { describe, expect, it } from "vitest";
import { compareOpIds, EventIds, internalOpId, isValidEventId, opIdOf } from "./eventIds.ts";

describe("event ids", () => {
  it("sort ops after all that their author knew, then by page, then by index", () => {
    const [mine, theirs] = [new EventIds("a"), new EventIds("b")];
    const first = mine.next([]);
    const concurrent = theirs.next([]);
    const later = theirs.next([first, concurrent]);
    // The ids are 1.a, 1.b and 2.b, and the last is 100.a because it follows 99.b. Indexes 2 and
    // 10 show that they are compared as numbers, since "10" sorts before "2" as text.
    const ordered = [
      internalOpId(9),
      internalOpId(10),
      opIdOf(first, 2),
      opIdOf(first, 10),
      opIdOf(concurrent, 0),
      opIdOf(later, 0),
      opIdOf(new EventIds("a").next(["99.b"]), 0),
    ];
    expect([...ordered].reverse().sort(compareOpIds)).toEqual(ordered);
    expect(compareOpIds(ordered[2]!, ordered[2]!)).toBe(0);
  });

  it("are never reused, even if an event was dropped", () => {
    const ids = new EventIds();
    // The second id is higher although the frontier is still empty, because the instance remembers
    // its last counter.
    expect(ids.next([])).not.toBe(ids.next([]));
    expect(new EventIds().next([])).not.toBe(new EventIds().next([]));
  });

  // A counter must exceed the largest in the frontier, so 7 fails after 7.b. The huge one has a
  // valid form but is more than 1,000,000 ahead.
  it.each<[unknown, string[], boolean]>([
    ["1.page", [], true],
    ["8.page", ["3.a", "7.b"], true],
    ["7.page", ["3.a", "7.b"], false],
    ["9007199254740991.page", ["3.a"], false],
    ["2.a/0", [], false],
    ["__proto__", [], false],
    [{}, [], false],
  ])("like %s are checked against the frontier %j (valid: %s)", (id, frontier, expected) => {
    expect(isValidEventId(id, frontier)).toBe(expected);
  });
});
