/*
 * Checks that generated ids and the forms derived from them match the id pattern, and that near
 * misses don't.
 */
import { expect, it } from "vitest";
import { IdGenerator } from "./IdGenerator.ts";

const ids = new IdGenerator();

it("creates ids that it recognises, together with their derived forms", () => {
  for (let i = 0; i < 100; i++) {
    const id = ids.next();
    // "qix:" has 4 characters, the time 8 and the random part 6.
    expect(id).toHaveLength(18);
    for (const form of [id, ids.head(id), ids.tail(id), ids.end(id), ids.end(ids.head(id))]) {
      expect(ids.ifMatched(form)).toBe(form);
    }
    expect([ids.parentOfHeadOrTail(ids.head(id)), ids.parentOfHeadOrTail(ids.tail(id))]).toEqual([id, id]);
    expect([ids.isHead(ids.head(id)), ids.isHead(ids.tail(id)), ids.isTail(ids.tail(id))]).toEqual([true, false, true]);
  }
});

// Each text breaks one rule: too short, too long, an upper-case letter, another prefix, a final
// line break.
it.each([
  "qix:0123456789abc",
  "qix:0123456789abcde",
  "qix:0123456789abcD",
  "qux:0123456789abcd",
  "qix:0123456789abcd\n",
])("rejects %j as an id", (id) => {
  expect(ids.ifMatched(id)).toBeUndefined();
});
