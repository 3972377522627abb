import { preloadPdf } from "@zorvy/core";
import { printExecutor } from "@zorvy/editor-shared";
import { viewport } from "@zorvy/graphics";
import { Initable, reaction, service } from "@zorvy/signals";
import { startTimer } from "@zorvy/utils";
import { documentView } from "../view/DocumentView.ts";

/** The writer holds the page for several frames while it loads, which nobody should feel who is typing or scrolling. */
const QUIET_MS = 5_000;

/** Loads what an export needs, once the pages have stayed as and where they are for a while. */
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
        // A print has a page of its own for its PDF, and needs this one to answer.
        if (!printExecutor.printingCount) stopWaiting = startTimer(preloadWhenIdle, QUIET_MS);
      },
      { fireImmediately: true },
    );
    this.onDestroy(() => stopWaiting());
  }
}

export const pdfPreloader = service(PdfPreloader);
