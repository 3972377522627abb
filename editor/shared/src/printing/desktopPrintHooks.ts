import { type EditorWindowChannels, initialState } from "@zorvy/desktop-ipc";
import { logger } from "@zorvy/signals";
import type { PrintJobHooks } from "./PrintExecutor.ts";
import { showPreparingNotice } from "./showPreparingNotice.ts";

type Api = Pick<EditorWindowChannels, "PrintAvailability" | "PrintDocument" | "PrintPDF" | "CancelPrint">;

/** Whether this is the hidden window that renders a document for printing. */
export function isPrintPreparationRenderer(): boolean {
  return initialState().printPreparation === true;
}

/**
 * Prints through the main process, which reports its own failures to the user. If there is no printer, offers `savePdf`
 * instead.
 */
export function desktopPrintHooks(api: Api, savePdf: () => Promise<unknown>): PrintJobHooks {
  return {
    async prepare(signal) {
      if (isPrintPreparationRenderer()) return;
      const available = await api.PrintAvailability.ask();
      if (signal?.aborted) return;
      if (!available.ok || !available.payload) {
        return (await import("./showPrintUnavailable.tsx")).showPrintUnavailable(savePdf);
      }
      const cancel = () => void cancelPrint(api);
      signal?.addEventListener("abort", cancel);
      const endNotice = showPreparingNotice();
      await api.PrintDocument.ask().finally(() => {
        endNotice();
        signal?.removeEventListener("abort", cancel);
      });
    },

    async print(address) {
      const response = await fetch(address);
      await api.PrintPDF.ask(new Uint8Array(await response.arrayBuffer()));
    },
  };
}

async function cancelPrint(api: Api): Promise<void> {
  try {
    if (!(await api.CancelPrint.ask()).ok) logger.warn("Unable to cancel print job", "desktop");
  } catch (error) {
    logger.warn("Print cancellation transport failed", "desktop", { error });
  }
}
