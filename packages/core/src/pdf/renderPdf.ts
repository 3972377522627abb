import { createPdf, type PageLayout, type PdfOptions } from "@zorvy/mapper";
import { logger } from "@zorvy/signals";
import { sleep, toVError } from "@zorvy/utils";
import type { DocumentNode } from "@zorvy/zizove";
import { paintPage } from "../painting/paintPage.ts";
import { BookmarkTargets } from "./BookmarkTargets.ts";

/** How long pages may follow each other before something else gets its turn. A frame has 16 ms. */
const SLICE_MS = 12;

/**
 * Paints laid-out pages into a PDF file, which waits for their fonts and pictures. Answers nothing when the signal has
 * aborted it.
 */
export async function renderPdf(
  pages: readonly PageLayout[],
  options: PdfOptions,
  signal?: AbortSignal,
): Promise<Blob | undefined> {
  logger.info("PDF render started", "pdf");
  const start = performance.now();
  try {
    const pdf = await createPdf(options);
    const targets = new BookmarkTargets(pages[0]?.section.root as DocumentNode | undefined);
    let pausedAt = start;
    for (const page of pages) {
      if (signal?.aborted) break;
      await pdf.addPage(page.width, page.height, (context) => paintPage(context, page));
      for (const { name, y } of targets.take(page)) pdf.addTarget(name, y);
      if (performance.now() - pausedAt < SLICE_MS) continue;
      await sleep(0);
      pausedAt = performance.now();
    }
    if (signal?.aborted) {
      logger.info("PDF render aborted", "pdf");
      return undefined;
    }
    const file = await pdf.finish();
    const additional = { pages: pages.length, bytes: file.size, ms: Math.round(performance.now() - start) };
    logger.info("PDF render succeeded", "pdf", { additional });
    return file;
  } catch (error) {
    logger.error(`PDF render failed: ${error}`, "pdf", { error });
    throw toVError(error);
  }
}
