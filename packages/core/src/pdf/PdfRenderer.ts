/*
 * Turns laid-out pages into a PDF blob, one page at a time, and emits an event at each stage. The
 * toBlob method creates the file, has #addPages paint into it and then finishes it. The statistics
 * listen to the same events, so emitting them in another order changes what is measured. An abort
 * ends the work quietly with undefined, whereas a failure is emitted, logged and thrown.
 */
import { createPdf, type PageListener, type PdfFile, type PdfOptions } from "@zorvy/graphics";
import type { PageLayout } from "@zorvy/mapper";
import { EventEmitter, logger, observable, service } from "@zorvy/signals";
import { sleep, toVError } from "@zorvy/utils";
import type { DocumentNode } from "@zorvy/zizove";
import { paintPage } from "../painting/paintPage.ts";
import { BookmarkTargets } from "./BookmarkTargets.ts";
import { PdfRenderStats } from "./PdfRenderStats.ts";

/** The maximum time for which pages are painted without a pause for other tasks. A frame takes 16 ms. */
const SLICE_MS = 12;

export interface PdfRenderEvents {
  beforeRender: [];
  beforePageRender: [pdf: PdfFile, pageNumber: number];
  afterPageRender: [pdf: PdfFile, pageNumber: number];
  /** Also emitted after an abort. */
  afterRender: [pdf: PdfFile];
  error: [pdf: PdfFile | undefined, error: unknown];
}

/** Paints pages into PDF files and reports the progress. */
export class PdfRenderer extends EventEmitter<PdfRenderEvents> {
  /** The number of pages that the latest rendering has started. */
  @observable.ref accessor pageNumber = 0;
  readonly stats = new PdfRenderStats();

  constructor() {
    super();
    this.on("beforeRender", () => this.stats.reset());
    this.on("afterPageRender", (pdf) => this.stats.measure(pdf));
    // This last measurement includes the growth and time of finishing the file, which the
    // measurements after each page can't contain.
    this.on("afterRender", (pdf) => this.stats.measure(pdf));
  }

  /** Returns `undefined` if the signal aborted the rendering. */
  async toBlob(
    pages: readonly PageLayout[],
    options: PdfOptions,
    signal?: AbortSignal,
    onPage?: PageListener,
  ): Promise<Blob | undefined> {
    logger.info("PDF render started", "pdf");
    // Declared outside the try block so that the error event can pass the file. It is still
    // undefined if createPdf itself has failed.
    let pdf: PdfFile | undefined;
    try {
      this.pageNumber = 0;
      this.emit("beforeRender");
      pdf = await createPdf(options);
      await this.#addPages(pdf, pages, signal, onPage);
      // #addPages also returns normally after an abort, so the signal decides here whether the
      // file is finished.
      const file = signal?.aborted ? undefined : await pdf.finish();
      this.emit("afterRender", pdf);
      const { pdfContentSizeString: content, heapUsageString: heap, timeString: time } = this.stats;
      const additional = { pages: pages.length, bytes: file?.size, content, heap, time };
      logger.info(file ? "PDF render succeeded" : "PDF render aborted", "pdf", { additional });
      return file;
    } catch (error) {
      this.emit("error", pdf, error);
      logger.error(`PDF render failed: ${error}`, "pdf", { error });
      throw toVError(error);
    }
  }

  async #addPages(
    pdf: PdfFile,
    pages: readonly PageLayout[],
    signal: AbortSignal | undefined,
    onPage: PageListener | undefined,
  ): Promise<void> {
    const targets = new BookmarkTargets(pages[0]?.section.root as DocumentNode | undefined);
    let pausedAt = performance.now();
    for (const [index, page] of pages.entries()) {
      if (signal?.aborted) return;
      this.pageNumber = index + 1;
      this.emit("beforePageRender", pdf, index + 1);
      onPage?.(index + 1, pages.length);
      await pdf.addPage(page.width, page.height, (context) => paintPage(context, page));
      // The signal may have aborted while the page was being added. Its targets and its
      // afterPageRender event are then skipped.
      if (signal?.aborted) return;
      // addTarget receives no page, so the targets are passed while their page is the latest one
      // added.
      for (const { name, y } of targets.take(page)) pdf.addTarget(name, y);
      this.emit("afterPageRender", pdf, index + 1);
      // With pages of 5 ms each, the pause comes after the third one, at 15 ms. The clock restarts
      // after the sleep, so that the waiting time doesn't count.
      if (performance.now() - pausedAt < SLICE_MS) continue;
      await sleep(0);
      pausedAt = performance.now();
    }
  }
}

export const pdfRenderer = service(PdfRenderer);
