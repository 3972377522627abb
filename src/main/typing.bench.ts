/*
 * Measures how long keys, bold and undo take in long files, and how much memory typing adds. Each
 * group of figures comes from one session: the first benchmark that runs opens a generated file,
 * places the caret, does the work and closes the window, and the others of its group read their
 * figure from the same result. The same table is measured near its start and in its middle, which
 * shows whether the position of the caret matters.
 */
import type { Benchmark } from "../../scripts/build/benchmark.ts";
import {
  DrivenApplication,
  DrivenDocument,
  makeLongDocument,
  packBody,
  pressTypicalKey,
  recordKeyTimes,
  timeTyping,
} from "./testing/index.ts";
import { KEY_COUNT } from "./testing/timeTyping.ts";

/**
 * Returns a table like those in tenders: merged cells over a dozen rows each, rows that repeat the margins of the
 * table, and numbered paragraphs with notes.
 */
function makeLongTable(): Uint8Array {
  // The number 1 refers to the numbering that is defined in the package below. Without that
  // definition the paragraphs would have no numbers.
  const item = '<w:pPr><w:numPr><w:ilvl w:val="0"/><w:numId w:val="1"/></w:numPr></w:pPr>';
  const cell = (text: string, merge = "", pPr = "", note = "") =>
    `<w:tc><w:tcPr>${merge}</w:tcPr><w:p>${pPr}<w:r><w:t>${text}</w:t></w:r>${note}</w:p></w:tc>`;
  const margins =
    '<w:tblPrEx><w:tblCellMar><w:top w:w="0" w:type="dxa"/><w:bottom w:w="0" w:type="dxa"/></w:tblCellMar></w:tblPrEx>';
  // Every twelfth row starts a merged cell and the rows after it continue it: row 24 has the text
  // "Раздел 2", and rows 25 to 35 belong to its cell. The last group has only the eight rows from
  // 4992 on.
  const rows = Array.from({ length: 5000 }, (_, row) => {
    const group = row % 12 ? cell("", "<w:vMerge/>") : cell(`Раздел ${row / 12}`, '<w:vMerge w:val="restart"/>');
    // Row 0 refers to note 1 and row 4950 to note 100, so the references match the hundred notes
    // created below.
    const note = row % 50 ? "" : `<w:r><w:footnoteReference w:id="${row / 50 + 1}"/></w:r>`;
    return `<w:tr>${margins}${group}${cell(`Статья ${row}`, "", item, note)}${cell("12,50")}</w:tr>`;
  });
  const notes = Array.from({ length: 100 }, (_, at) => `<w:footnote w:id="${at + 1}"><w:p/></w:footnote>`).join("");
  return packBody(
    `<w:tbl><w:tblGrid>${'<w:gridCol w:w="3000"/>'.repeat(3)}</w:tblGrid>${rows.join("")}</w:tbl><w:p/>`,
    {
      numbering: `<w:abstractNum w:abstractNumId="0"><w:lvl w:ilvl="0"><w:numFmt w:val="decimal"/><w:lvlText w:val="%1."/></w:lvl></w:abstractNum>
        <w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num>`,
      footnotes: notes,
    },
  );
}

/** Opens a file in a window, places the caret at a position given as a fraction of its length, and runs `work`. */
async function workInFile<Result>(
  file: Uint8Array,
  share: number,
  work: (window: DrivenDocument) => Promise<Result>,
): Promise<Result> {
  const application = await DrivenApplication.start();
  const window = await DrivenDocument.of(await application.openFile(`${crypto.randomUUID()}.docx`, file));
  // In a pane with a content height of 100,000 pixels, a share of 0.5 scrolls to 50,300. The click
  // below then places the caret in what is visible there, so the order of these steps matters.
  await window.evaluate(
    `{ const pane = document.querySelector("article"); pane.scrollTop = pane.scrollHeight * ${share} + 300; }`,
  );
  await window.selection();
  await window.click("article");
  await recordKeyTimes(window);
  const result = await work(window);
  await window.close();
  return result;
}

async function timeBold(window: DrivenDocument) {
  // The clock stops after the page has reported its painting. The selection is requested later, so
  // that this request doesn't count.
  const time = async (...keys: string[]) => {
    const start = performance.now();
    await window.press(...keys);
    await window.evaluate("painted");
    const taken = performance.now() - start;
    await window.selection();
    return taken;
  };
  // The properties are evaluated in this order, so the undo finds the bold text of the first
  // measurement.
  return { bold: await time("Mod+KeyA", "Mod+KeyB"), undo: await time("Mod+KeyZ") };
}

/** Returns the memory of the renderer's scripts in megabytes. */
export async function scriptMegabytes(window: DrivenDocument): Promise<number> {
  const session = await window.session();
  await window.selection();
  // Garbage would otherwise count as used memory, and the figure would depend on when the engine
  // last collected it.
  await session.ask("HeapProfiler.collectGarbage");
  return (await session.ask("Runtime.getHeapUsage")).usedSize / 2 ** 20;
}

async function weighTyping(window: DrivenDocument) {
  const before = await scriptMegabytes(window);
  for (let count = 0; count < KEY_COUNT * 10; count++) await pressTypicalKey(window, count);
  // Both readings follow a garbage collection, so the difference is what typing keeps: 80 before
  // and 95 after give 15.
  return { megabytes: (await scriptMegabytes(window)) - before };
}

/**
 * Creates benchmarks for several figures that are measured in the same window. By default, the caret is in the middle
 * of the file.
 */
export function windowBenchmarks<Key extends string>(
  makeFile: () => Uint8Array,
  work: (window: DrivenDocument) => Promise<Record<Key, number>>,
  figures: Record<Key, Pick<Benchmark, "name" | "limit" | "unit">>,
  share = 0.5,
): Benchmark[] {
  // All benchmarks of one call share this promise. It stays undefined until one of them runs, so
  // creating the list opens no window.
  let session: Promise<Record<Key, number>> | undefined;
  return (Object.keys(figures) as Key[]).map((key) => ({
    ...figures[key],
    rounds: 1,
    // The promise is stored at once, not its result, so a second figure waits for the same session
    // instead of opening another window. A failed session fails for each figure of the group. More
    // rounds would only read the same number again.
    run: async () => (await (session ??= workInFile(makeFile(), share, work)))[key],
  }));
}

/**
 * The names of these properties must be those of the figures that the work returns, because they
 * select the number for each benchmark.
 */
export const typingBenchmarksIn = (where: string) => ({
  median: { name: `from key to frame in ${where}: the median`, limit: 16 },
  slow: { name: `from key to frame in ${where}: the 99th percentile`, limit: 50 },
});

export default [
  ...windowBenchmarks(makeLongDocument, timeTyping, typingBenchmarksIn("260 pages")),
  ...windowBenchmarks(makeLongTable, timeTyping, typingBenchmarksIn("the first of 5,000 numbered rows"), 0),
  ...windowBenchmarks(makeLongTable, timeTyping, typingBenchmarksIn("5,000 numbered rows")),
  ...windowBenchmarks(makeLongDocument, timeBold, {
    bold: { name: "select all and bold in 260 pages", limit: 2000 },
    undo: { name: "the undo of bold in 260 pages", limit: 2000 },
  }),
  ...windowBenchmarks(makeLongDocument, weighTyping, {
    megabytes: { name: "the memory that 10,000 keys add", limit: 30, unit: "MB" },
  }),
] satisfies Benchmark[];
