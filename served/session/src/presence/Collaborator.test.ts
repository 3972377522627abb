/*
 * Checks the displayed name and initial for named, anonymous and unnamed users.
 */
import { expect, it } from "vitest";
import { Collaborator } from "./Collaborator.ts";

// An “e” followed by a combining accent counts as one character, so the initial keeps its accent.
it.each([
  [{ name: "анна" }, "анна", "А"],
  [{ name: "e\u0301mile" }, "e\u0301mile", "E\u0301"],
  [{ name: "7", anonymous: true }, "Гость 7", "Г"],
  [{ anonymous: true }, "Гость", "Г"],
  [{}, "UNKNOWN", "U"],
])("a user %j has the name %s and the initial %s", (user, name, shortName) => {
  const { name: called, shortName: short } = new Collaborator({ id: 1, ...user }, "#B4400F");
  expect([called, short]).toEqual([name, shortName]);
});
