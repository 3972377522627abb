import { enableCommandHistory, enableEventHistory } from "@zorvy/document-crdt";
import { mixedDocumentBody, mixedDocumentParts } from "@zorvy/document-editor/testing";
import { fontRuler } from "@zorvy/graphics";
import { FileRuler } from "@zorvy/graphics/testing";
import {
  editTablesAtRandom,
  pairsDocument,
  SharedText,
  shareDocumentAtRandom,
  shareWorkbookAtRandom,
} from "@zorvy/session-editor/testing/at-random";
import { generatedWorkbooks } from "@zorvy/sheet-operations/testing";
import { service } from "@zorvy/signals";
import { openWorkbook } from "@zorvy/workbook/testing";
import { documentPackage } from "@zorvy/zizove/testing";
import { runInProcesses } from "./common/runInProcesses.ts";

type Share = (seed: number) => Promise<void>;

async function documents(keepHistory: () => void): Promise<Share> {
  keepHistory();
  service.override(fontRuler, FileRuler);
  const source = await documentPackage(mixedDocumentBody, mixedDocumentParts);
  return (seed) => shareDocumentAtRandom(source, { seed });
}

async function tables(keepHistory: () => void): Promise<Share> {
  keepHistory();
  service.override(fontRuler, FileRuler);
  const text = new SharedText(await pairsDocument());
  return (seed) => editTablesAtRandom(text, seed);
}

/** Functions that prepare a series of random edits, by the kind of content. */
const KINDS: Readonly<Record<string, () => Promise<Share>>> = {
  commands: () => documents(enableCommandHistory),
  events: () => documents(enableEventHistory),
  "command-tables": () => tables(enableCommandHistory),
  "event-tables": () => tables(enableEventHistory),
  async sheets() {
    const model = await openWorkbook({ sheets: { A: "<sheetData/>", B: "<sheetData/>" } });
    return (seed) => shareWorkbookAtRandom(model, seed);
  },
  async "sheet-tables"() {
    const model = await openWorkbook(generatedWorkbooks["generated-budget.xlsx"]!());
    return (seed) => shareWorkbookAtRandom(model, seed);
  },
};

/**
 * Simulates three users who edit one document through a server over a bad network: shares KIND [COUNT] [SEED]. Text
 * documents are stored as "commands" or as "events". With "command-tables" and "event-tables", users change rows and
 * columns and receive each other's changes late, and all rows must keep the same length. Workbooks are empty at first
 * with "sheets", and have a table, a filter and names with "sheet-tables". If a series fails, only the edits that are
 * necessary for the failure are reported.
 */
export default async function simulateSharedEditing([kind = "", ...numbers]: string[]): Promise<void> {
  const begin = KINDS[kind];
  if (!begin) throw new Error(`usage: npm run corpus -- shares ${Object.keys(KINDS).join("|")} [COUNT] [SEED]`);
  const [total = 1000, start = 0] = numbers.map(Number);
  await runInProcesses(total, (first, count) => runSeries(begin, start + first, count));
}

async function runSeries(begin: () => Promise<Share>, first: number, count: number): Promise<void> {
  const share = await begin();
  let failed = 0;
  let complaint: Error | undefined;
  // Every lost message is logged. If a history is restarted, no text is lost, but the user can't undo earlier changes.
  console.info = console.warn = () => {};
  console.error = (text, ...details) => {
    if (`${text}`.startsWith("[command]")) complaint ??= details.find((detail) => detail instanceof Error);
  };
  // An edit may fail when no code is awaiting it.
  process.on("unhandledRejection", (error) => {
    complaint ??= error as Error;
  });
  for (let seed = first; seed < first + count; seed++) {
    try {
      complaint = undefined;
      await share(seed);
      if (complaint) throw new Error(`seed ${seed}`, { cause: complaint });
    } catch (error) {
      failed++;
      const { message, cause } = error as Error;
      console.log(`FAILED   ${message}\n${(cause as Error)?.stack?.split("\n").slice(0, 5).join("\n")}`);
    }
  }
  console.log(`From ${first} on, ${count - failed} series end with one document, ${failed} don't`);
  if (failed) process.exitCode = 1;
}
