import { keepCommandHistory, keepEventHistory } from "@zorvy/document-crdt";
import { mixedBody, mixedParts } from "@zorvy/document-editor/testing";
import { fontRuler } from "@zorvy/graphics";
import { FileRuler } from "@zorvy/graphics/testing";
import { pairsDocument, shareDocumentAtRandom, shareWorkbookAtRandom } from "@zorvy/session-editor/testing/at-random";
import { service } from "@zorvy/signals";
import { openWorkbook } from "@zorvy/workbook/testing";
import { documentPackage } from "@zorvy/zizove/testing";

async function documents(): Promise<(seed: number) => Promise<void>> {
  service.override(fontRuler, FileRuler);
  const source = await documentPackage(mixedBody, mixedParts);
  const written = await pairsDocument();
  return async (seed) => {
    await shareDocumentAtRandom(source, { seed });
    await shareDocumentAtRandom(written, { seed, isWriting: true });
  };
}

/** By what is edited, what begins a series of random edits. */
const KINDS: Readonly<Record<string, () => Promise<(seed: number) => Promise<void>>>> = {
  commands() {
    keepCommandHistory();
    return documents();
  },
  events() {
    keepEventHistory();
    return documents();
  },
  async sheets() {
    const model = await openWorkbook({ sheets: { A: "<sheetData/>", B: "<sheetData/>" } });
    return (seed) => shareWorkbookAtRandom(model, seed);
  },
};

/**
 * Lets three users edit one document through a server, over a bad network: shares KIND [COUNT] [SEED]. Text documents are kept as
 * "commands" or as "events". In half of their series, no word may be lost or come back.
 */
export default async function shares([kind = "", ...words]: string[]): Promise<void> {
  const begin = KINDS[kind];
  if (!begin) throw new Error(`usage: npm run corpus -- shares ${Object.keys(KINDS).join("|")} [COUNT] [SEED]`);
  const [count = 1000, first = 0] = words.map(Number);
  const share = await begin();
  let failed = 0;
  // Every lost message is logged.
  console.info = console.warn = console.error = () => {};
  for (let seed = first; seed < first + count; seed++) {
    try {
      await share(seed);
    } catch (error) {
      failed++;
      const { message, cause } = error as Error;
      console.log(`FAILED   ${message}\n${(cause as Error)?.stack?.split("\n").slice(0, 5).join("\n")}`);
    }
  }
  console.log(`${count - failed} series end with one document, ${failed} don't`);
  if (failed) process.exitCode = 1;
}
