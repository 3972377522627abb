/*
 * Runs seeded random commands on the mixed document in three ways, so a failing case can be
 * repeated from its seed. The second test reuses that seed: trackAtRandom makes the revisions with
 * it, and checkReviewDecisions then draws its selections from it.
 */
import "@zorvy/mapper/testing";
import { documentPackage } from "@zorvy/zizove/testing";
import { describe, it } from "vitest";
import { checkReviewDecisions } from "./checkReviewDecisions.ts";
import { checkWords } from "./checkWords.ts";
import { editAtRandom } from "./editAtRandom.ts";
import { mixedDocumentBody, mixedDocumentParts } from "./mixedDocument.ts";
import { trackAtRandom } from "./trackAtRandom.ts";
import { editingFlags } from "./withFlags.ts";

/**
 * Seeds 1, 3 and 5 run with the editing flags, and 2, 4 and 6 without them.
 */
const flagsFor = (seed: number) => (seed % 2 ? editingFlags : []);

describe("random commands", () => {
  it.each([1, 2, 3, 4, 5, 6])("keep a document valid, and can be undone, sent and saved (seed %i)", async (seed) => {
    await editAtRandom(await documentPackage(mixedDocumentBody, mixedDocumentParts), {
      seed,
      count: 150,
      flags: flagsFor(seed),
    });
  });

  it.each([1, 2, 3, 4, 5, 6])(
    "can all be accepted or rejected while they are tracked, together or separately (seed %i)",
    async (seed) => {
      const tracked = await trackAtRandom(await documentPackage(mixedDocumentBody, mixedDocumentParts), {
        seed,
        count: 100,
        flags: flagsFor(seed),
      });
      checkReviewDecisions(tracked, seed);
    },
  );

  // checkWords saves the file and renders a PDF after each command, so a command costs much more
  // here.
  it.each([1, 2])("result in the same text on the pages, in the PDF and in the saved file (seed %i)", async (seed) => {
    await checkWords(await documentPackage(mixedDocumentBody, mixedDocumentParts), { seed, count: 20 });
  });
});
