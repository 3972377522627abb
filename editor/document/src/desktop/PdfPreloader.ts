import { preloadPdf } from "@zorvy/core";
import { printExecutor } from "@zorvy/editor-shared";
import { viewport } from "@zorvy/graphics";
import { Initable, reaction, service } from "@zorvy/signals";
import { startTimer } from "@zorvy/utils";
import { documentView } from "../view/DocumentView.ts";

/**
 * How long typing and scrolling must pause before the PDF writer is loaded. Loading blocks the renderer for several
 * frames.
 */
const IDLE_MS = 5_000;

/** Loads the PDF writer after the pages and their scroll position have been unchanged for a while. */
export class PdfPreloader extends Initable {
  override init(): void {
    super.init();
    let stopWaiting = () => {};
    const preloadWhenIdle = () => {
      stopWatching();
      requestIdleCallback(preloadPdf);
    };
    const stopWatching = reaction(
      () => [documentView.builder?.pages, viewport.viewport.y, printExecutor.printingCount],
      () => {
        stopWaiting();
        // Printing creates its PDF in another renderer, but needs this one to respond.
        if (!printExecutor.printingCount) stopWaiting = startTimer(preloadWhenIdle, IDLE_MS);
      },
      { fireImmediately: true },
    );
    this.onDestroy(() => stopWaiting());
  }
}

export const pdfPreloader = service(PdfPreloader);
