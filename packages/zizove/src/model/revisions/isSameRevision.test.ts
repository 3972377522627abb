import { expect, it } from "vitest";
import { isSameRevision, type RevisionMark } from "./isSameRevision.ts";

const date = "2024-05-01T10:00:00Z";

it.each<[string, boolean, Partial<RevisionMark>, Partial<RevisionMark>]>([
  ["one author at one time", true, { date, author: { name: "Анна" } }, { date, author: { name: "Анна" } }],
  ["two people of one name", false, { date, author: { name: "A", userId: "1" } }, { date, author: { name: "A" } }],
  ["an author and nobody", false, { date, author: { name: "A" } }, { date }],
  ["a date and none", false, { date }, {}],
  ["no dates but one id", true, {}, {}],
  ["no dates and two ids", false, {}, { id: "2" }],
])("%s: %s", (_, same, a, b) => {
  expect(isSameRevision({ id: "1", ...a }, { id: "1", ...b })).toBe(same);
});
