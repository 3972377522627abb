/*
 * Times how long F9 takes to renew a table of contents in a long document, from the key press
 * until the last entry shows the expected page number. Both variants share one procedure: the
 * first leaves the headings alone, the second also changes the text of the last one. A run starts
 * its own application and writes its book into that application's folder.
 */
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { unwrap } from "@zorvy/utils";
import type { Benchmark } from "../../scripts/build/benchmark.ts";
import { DrivenApplication, DrivenDocument, packBody, waitFor } from "./testing/index.ts";

const paragraph = (text: string, properties = "") =>
  `<w:p><w:pPr>${properties}</w:pPr><w:r><w:t>${text}</w:t></w:r></w:p>`;
const words = paragraph("Стороны договорились о нижеследующем. ".repeat(12));
/**
 * Heading levels repeat in threes: index 0 gets Heading1, index 2 gets Heading3, index 3 gets
 * Heading1 again.
 */
const chapters = Array.from(
  { length: 200 },
  (_, index) => paragraph(`Глава ${index + 1}`, `<w:pStyle w:val="Heading${1 + (index % 3)}"/>`) + words.repeat(9),
);

/** Returns the page number in the last entry after the pages have been laid out and painted. */
async function lastEntry(window: DrivenDocument): Promise<number> {
  // The caret mark could split the entry, so it is removed first. Without a match the result is
  // NaN, which equals no number, so the caller keeps waiting.
  return Number(/Глава 200!?\t(\d+)/.exec((await window.text()).replace("|", ""))?.[1]);
}

function update(name: string, addition: string): Benchmark {
  return {
    name: `contents of 200 entries on 260 pages: ${name}`,
    limit: 2000,
    rounds: 3,
    async run() {
      const application = await DrivenApplication.start();
      const path = join(application.folder, "book.docx");
      writeFileSync(
        path,
        packBody(paragraph("Начало") + paragraph("Вступление", "<w:pageBreakBefore/>") + chapters.join("")),
      );
      const window = await DrivenDocument.of(unwrap(await application.open(path), (reason) => new Error(reason)));
      await window.select("|Начало");
      await window.choose("insert", "insertContents");
      await window.select("Глава 200|¶");
      await window.type(addition);
      // Read before the extra page is inserted, because the expected number is derived from this
      // position.
      const { pageIndex } = await window.selection();
      await window.select("Вступление|");
      // The new paragraph also starts a new page.
      await window.press("Enter");
      // The tab singles out the entry in the contents, as the heading itself has none.
      await window.select("Гла|ва 1\t");
      const start = performance.now();
      await window.press("F9");
      // One is added to turn the index into a page number and one for the new page: index 259 was
      // page 260 and becomes 261.
      await waitFor("the new page number", async () => (await lastEntry(window)) === pageIndex + 2);
      const time = performance.now() - start;
      await window.close();
      return time;
    },
  };
}

export default [update("new page numbers", ""), update("all entries anew", "!")] satisfies Benchmark[];
