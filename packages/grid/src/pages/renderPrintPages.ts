/*
 * Paints pages one after another into a PDF, in the order given. For each page it checks for an
 * abort, reports progress, waits for the drawings and only then adds the page, because painting
 * needs them. Between pages it gives way to other tasks once a time slice is used up.
 */
import { createPdf, type PageListener, type PdfOptions } from "@zorvy/graphics";
import { logger } from "@zorvy/signals";
import { sleep, VError, withTimeout } from "@zorvy/utils";
import type { PrintedWorkbook } from "./PrintedWorkbook.ts";
import type { PrintPage } from "./PrintPage.ts";

/** How long pages may be painted before other tasks run. A frame has 16 ms. */
const SLICE_MS = 12;
/** How long a page waits for its charts and pictures. */
const DRAWINGS_LIMIT_MS = 60_000;

/** Renders pages into a PDF file. Returns `undefined` if `signal` is aborted. */
export async function renderPrintPages(
  workbook: PrintedWorkbook,
  pages: readonly PrintPage[],
  options: PdfOptions,
  signal?: AbortSignal,
  onPage?: PageListener,
): Promise<Blob | undefined> {
  const start = performance.now();
  const pdf = await createPdf(options);
  let pausedAt = start;
  for (const [index, page] of pages.entries()) {
    if (signal?.aborted) return undefined;
    onPage?.(index + 1, pages.length);
    const begun = performance.now();
    // Built only when called, so that the elapsed time covers the whole wait of this page.
    const failure = () => createTimeoutError(index + 1, begun);
    const drawings = await withTimeout(workbook.drawingsOn(page), DRAWINGS_LIMIT_MS, failure);
    const { width, height } = workbook.setupOf(page);
    await pdf.addPage(width, height, (context) => workbook.paint(context, page, drawings));
    // The slice spans pages: if each takes 5 ms, the pause comes after the third, at 15 ms.
    if (performance.now() - pausedAt < SLICE_MS) continue;
    await sleep(0);
    pausedAt = performance.now();
  }
  // Reached only after the loop has added all pages.
  const file = await pdf.finish();
  const time = Math.round(performance.now() - start);
  logger.info("The pages of a workbook are in a PDF file", "pdf", {
    additional: { pages: pages.length, bytes: file.size, time },
  });
  return file;
}

/**
 * `start` is when this page began, not the whole rendering.
 */
function createTimeoutError(pageNumber: number, start: number): VError {
  const elapsedMs = Math.round(performance.now() - start);
  const additional = { pageNumber, timeoutMs: DRAWINGS_LIMIT_MS, elapsedMs, pending: "drawings" };
  return new VError("Could not render PDF page {pageNumber} in {timeoutMs}ms. Pending: {pending}", { additional });
}
