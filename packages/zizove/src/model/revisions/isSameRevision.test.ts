/*
 * Checks when two marks count as one change: with two dates, the date and all author fields
 * decide; with none, the id does; with just one, they differ.
 */
import { expect, it } from "vitest";
import { isSameRevision, type RevisionMark } from "./isSameRevision.ts";

const date = "2024-05-01T10:00:00Z";

it.each<[string, boolean, Partial<RevisionMark>, Partial<RevisionMark>]>([
  ["the same author and date", true, { date, author: { name: "Анна" } }, { date, author: { name: "Анна" } }],
  [
    "different authors with the same name",
    false,
    { date, author: { name: "A", userId: "1" } },
    { date, author: { name: "A" } },
  ],
  ["only one author", false, { date, author: { name: "A" } }, { date }],
  ["only one date", false, { date }, {}],
  ["no dates but the same id", true, {}, {}],
  ["no dates and different ids", false, {}, { id: "2" }],
])("with %s, two marks are from the same revision: %s", (_, same, a, b) => {
  // The case is spread last and can replace the default id "1", which only the last row does.
  expect(isSameRevision({ id: "1", ...a }, { id: "1", ...b })).toBe(same);
});
