/*
 * Checks PDF creation from laid-out pages to the bytes of the file, along with the renderer's
 * events and the arithmetic of its statistics. Files are read as text and searched for PDF syntax.
 * The readFont option is the lever for disturbing a rendering midway, by an abort or a rejection.
 */
import { readFontFile } from "@zorvy/graphics/testing";
import { layOut, paragraph, run, section } from "@zorvy/mapper/testing";
import { expect, test, vi } from "vitest";
import { PdfRenderer } from "./PdfRenderer.ts";
import { PdfRenderStats } from "./PdfRenderStats.ts";
import { renderPdf } from "./renderPdf.ts";

test("a PDF has each page at its size, isn't created after an abort, and fails if a font is missing", async () => {
  // Each unit of width adds 6 points and each line adds 15: 10 by 10 gives 60 + 60.75 by 150 + 60,
  // and 40 by 2 gives 240 + 60.75 by 30 + 60.
  const { pages } = await layOut(paragraph("a", section(10, 10)) + paragraph("b") + section(40, 2));
  const file = await renderPdf(pages, { readFont: readFontFile });
  expect((await file!.text()).match(/(?<=MediaBox ).*/g)).toEqual(["[0 0 120.75 210]", "[0 0 300.75 90]"]);

  const abort = new AbortController();
  // The font still loads successfully, so the undefined result comes from the abort and not from
  // an error.
  const readFont: typeof readFontFile = (font) => readFontFile(font).finally(() => abort.abort());
  expect(await renderPdf(pages, { readFont }, abort.signal)).toBeUndefined();

  await expect(renderPdf(pages, { readFont: () => Promise.reject(new Error("No font")) })).rejects.toThrow("No font");
});

test("a link to a bookmark opens its paragraph on a later page", async () => {
  const link = `<w:hyperlink w:anchor="глава">${run("a")}</w:hyperlink>`;
  // The bookmark lies between two paragraphs, so its target is the next one, "d". That is the
  // second line of the second page, whose top is 45 points above the bottom of a page 90 points
  // high.
  const bookmark = '<w:bookmarkStart w:id="1" w:name="глава"/><w:bookmarkEnd w:id="1"/>';
  const { pages } = await layOut(
    paragraph(link) + paragraph("b") + paragraph("c") + bookmark + paragraph("d") + section(10, 2),
  );
  const text = await (await renderPdf(pages, { readFont: readFontFile }))!.text();
  const [, name] = /\/GoTo\s+\/D \((.*)\)/.exec(text)!;
  // The greedy match skips to the last entry of the page list.
  const [, lastPage] = /\/Kids \[.* (\d+ 0 R)\]/.exec(text)!;
  expect(text).toContain(`(${name}) [${lastPage} /XYZ 0 45 0]`);
});

// The second column names the event that triggers the abort. The values "" and "font" match no
// event, and "font" selects the failing reader instead.
test.each([
  ["succeeds", "", "beforeRender beforePageRender1 afterPageRender1 beforePageRender2 afterPageRender2 afterRender", 2],
  ["is aborted", "afterPageRender", "beforeRender beforePageRender1 afterPageRender1 afterRender", 1],
  ["fails", "font", "beforeRender beforePageRender1 error", 1],
])("a rendering that %s reports its progress", async (_, endsAt, expected, pageNumber) => {
  const { pages } = await layOut(paragraph("a\fb") + section(10, 2));
  const [renderer, abort, told] = [new PdfRenderer(), new AbortController(), [] as string[]];
  for (const name of ["beforeRender", "beforePageRender", "afterPageRender", "afterRender", "error"] as const) {
    renderer.on(name, (...args) => {
      told.push(name + args.filter((value) => typeof value === "number").join());
      if (name === endsAt) abort.abort();
    });
  }
  const readFont = endsAt === "font" ? () => Promise.reject(new Error("No font")) : readFontFile;
  // The failing case rejects here, but its events are what the test compares.
  await renderer.toBlob(pages, { readFont }, abort.signal).catch(() => {});
  expect([told.join(" "), renderer.pageNumber]).toEqual([expected, pageNumber]);
});

test("the statistics add up the growth of the heap if it is known", () => {
  const stats = new PdfRenderStats();
  const megabytes = (count: number) => count * 2 ** 20;
  const memory = { usedJSHeapSize: megabytes(10) };
  vi.stubGlobal("performance", { memory });
  stats.reset();
  // From 10, the heap grows by 4, shrinks to 8 and grows by 3, which makes 7. The decrease adds
  // nothing but becomes the new starting point.
  for (const usage of [14, 8, 11]) {
    memory.usedJSHeapSize = megabytes(usage);
    stats.measure({ contentSize: megabytes(2.6) });
  }
  vi.unstubAllGlobals();
  expect([stats.pdfContentSizeString, stats.heapUsageString]).toEqual(["3 Mb", "7 Mb"]);
  stats.measure({ contentSize: 0 });
  expect(stats.heapUsageString).toBe("N/A");
});
