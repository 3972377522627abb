/*
 * Tests the search for flags and the map from flags to their prefixes, both on short lists.
 */
import { expect, it } from "vitest";
import { findFlags } from "./findFlags.ts";
import { mapFlagsToPrefixes } from "./mapFlagsToPrefixes.ts";

/**
 * Out of order on purpose, so that the empty query shows the sorting: 2935 comes before 10836
 * because ticket numbers compare as numbers.
 */
const keys = [
  "FORCE_B2B",
  "ZRV-15555.draft_mail",
  "ZRV-10836.frames",
  "ZRV-2935.formulae",
  "AB-7.frames",
  "ZRV-15555.draft",
];

it.each([
  [
    "",
    ["FORCE_B2B", "AB-7.frames", "ZRV-2935.formulae", "ZRV-10836.frames", "ZRV-15555.draft", "ZRV-15555.draft_mail"],
  ],
  ["zrv-15555.DRAFT_mail", ["ZRV-15555.draft_mail"]],
  ["frames", ["AB-7.frames", "ZRV-10836.frames"]],
  [" 2935", ["ZRV-2935.formulae"]],
  ["ZRV-15555", ["ZRV-15555.draft", "ZRV-15555.draft_mail"]],
  ["b2b", ["FORCE_B2B"]],
  ["nothing of this", []],
])("finds flags for %j, the best match first", (query, found) => {
  // Weaker matches may follow the expected ones and are cut off. If nothing is expected, one place
  // is kept, so that any match fails the test.
  expect(findFlags(keys, query).slice(0, found.length || 1)).toEqual(found);
});

it("maps a flag to the flag that is its prefix", () => {
  const list = ["A-1.draft", "A-1.draft_mail", "A-1.draft_shared", "A-2.frames", "FORCE_B2B"];
  expect([...mapFlagsToPrefixes(list)]).toEqual([
    ["A-1.draft_mail", "A-1.draft"],
    ["A-1.draft_shared", "A-1.draft"],
  ]);
});
