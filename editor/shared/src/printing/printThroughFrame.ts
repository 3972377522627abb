import { logger } from "@zorvy/signals";
import { startTimer, VError, withResolvers } from "@zorvy/utils";

const FRAME_ID = "print-frame";
/** In milliseconds: how long the frame is kept, because not every browser reports the end of printing. */
const KEEP_FRAME_MS = 300_000;

/**
 * Prints a PDF through the browser in a hidden frame. Resolves when the print dialog has opened; after that the job
 * can't be aborted. `onDone` is called once, when the address is no longer needed.
 */
export function printThroughFrame(address: string, onDone: () => void, signal?: AbortSignal): Promise<void> {
  const opened = withResolvers<void>();
  const frame = createPrintFrame();
  let stopTimer = () => {};
  let isFinished = false;

  const stopWaiting = () => {
    signal?.removeEventListener("abort", abort);
    frame.onload = frame.onerror = null;
  };
  const finish = () => {
    if (isFinished) return;
    isFinished = true;
    stopTimer();
    stopWaiting();
    frame.remove();
    onDone();
  };
  const fail = (reason: unknown) => {
    finish();
    opened.reject(reason);
  };
  const abort = () => fail(signal?.reason);

  signal?.addEventListener("abort", abort);
  frame.onerror = () => fail(new VError("Failed to load print content"));
  frame.onload = () => {
    stopWaiting();
    try {
      if (!frame.contentWindow) throw new VError("iframe.contentWindow is not available");
      hearAfterPrint(frame.contentWindow, finish);
      stopTimer = startTimer(finish, KEEP_FRAME_MS);
      frame.contentWindow.print();
      opened.resolve();
    } catch (error) {
      fail(error);
    }
  };
  frame.src = address;
  document.body.append(frame);
  return opened.promise;
}

/** Creates the frame, and removes one from an earlier job. */
function createPrintFrame(): HTMLIFrameElement {
  document.getElementById(FRAME_ID)?.remove();
  const frame = document.createElement("iframe");
  frame.id = frame.dataset.qa = FRAME_ID;
  frame.style.cssText = "position: absolute; top: 0; visibility: hidden";
  return frame;
}

function hearAfterPrint(content: Window, listener: () => void): void {
  try {
    content.addEventListener("afterprint", listener, { once: true });
  } catch (error) {
    // Some browsers show PDF files as cross-origin documents.
    logger.warn("Failed to add event listener to iframe contentWindow", "service", { error });
  }
}
