import { keepEventHistory } from "@zorvy/document-crdt";
import { mixedBody, mixedParts } from "@zorvy/document-editor/testing";
import { fontRuler } from "@zorvy/graphics";
import { FileRuler } from "@zorvy/graphics/testing";
import { shareDocumentAtRandom } from "@zorvy/session-editor/testing";
import { service } from "@zorvy/signals";
import { documentPackage } from "@zorvy/zizove/testing";

/**
 * Lets three users edit one document through a session's server over a bad network, once for each seed: sessions [crdt]
 * [COUNT] [FIRST]. Names the seeds that fail, with their edits.
 */
export default async function sessions(words: string[]): Promise<void> {
  service.override(fontRuler, FileRuler);
  if (words.includes("crdt")) keepEventHistory();
  const [count = 1000, first = 1] = words.filter((word) => word !== "crdt").map(Number);
  const source = await documentPackage(mixedBody, mixedParts);
  // What fails is told once, below.
  console.info = console.warn = console.error = () => {};
  const start = performance.now();
  let failures = 0;
  for (let seed = first; seed < first + count; seed++) {
    try {
      await shareDocumentAtRandom(source, seed);
    } catch (error) {
      failures++;
      const { message, cause } = error as Error;
      console.log(`FAILED   ${(cause as Error)?.stack}\n  ${message}`);
    }
  }
  const seconds = ((performance.now() - start) / 1000).toFixed(0);
  console.log(`${count - failures} of ${count} series end with one document, in ${seconds} s`);
  if (failures) process.exitCode = 1;
}
