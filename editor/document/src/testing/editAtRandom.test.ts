import "@zorvy/mapper/testing";
import { documentPackage } from "@zorvy/zizove/testing";
import { describe, it } from "vitest";
import { editAtRandom } from "./editAtRandom.ts";
import { mixedBody, mixedParts } from "./mixedDocument.ts";
import { trackAtRandom } from "./trackAtRandom.ts";
import { editingFlags } from "./withFlags.ts";

const flagsFor = (seed: number) => (seed % 2 ? editingFlags : []);

describe("random commands", () => {
  it.each([1, 2, 3, 4, 5, 6])("keep a document sound, and can be undone, sent and saved (seed %i)", async (seed) => {
    editAtRandom(await documentPackage(mixedBody, mixedParts), { seed, count: 150, flags: flagsFor(seed) });
  });

  it.each([1, 2, 3, 4, 5, 6])("can all be rejected or accepted while they are tracked (seed %i)", async (seed) => {
    trackAtRandom(await documentPackage(mixedBody, mixedParts), { seed, count: 100, flags: flagsFor(seed) });
  });
});
