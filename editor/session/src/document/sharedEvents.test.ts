import "@zorvy/mapper/testing";
import { keepEventHistory } from "@zorvy/document-crdt";
import { mixedBody, mixedParts } from "@zorvy/document-editor/testing";
import { documentPackage } from "@zorvy/zizove/testing";
import { it } from "vitest";
import { shareDocumentAtRandom } from "../testing/shareDocumentAtRandom.ts";

keepEventHistory();

it.each([1, 2, 3])("users who keep events end with one document over a bad network (seed %i)", async (seed) => {
  await shareDocumentAtRandom(await documentPackage(mixedBody, mixedParts), seed);
});
