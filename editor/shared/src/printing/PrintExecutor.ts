import { toastStore } from "@zorvy/design-system/core";
import { logger, observable, service } from "@zorvy/signals";
import { VError } from "@zorvy/utils";
import { t } from "./messages.ts";
import { printThroughFrame } from "./printThroughFrame.ts";

/** The printing functions of the application. Both resolve when the job has finished. */
export interface PrintJobHooks {
  /** Prints the PDF at an address. */
  print(address: string): Promise<void>;
  /** Prints the document without a PDF created by this renderer. */
  prepare?(signal?: AbortSignal): Promise<void>;
}

/** Runs print jobs one at a time. */
export class PrintExecutor {
  /** Without hooks, the browser prints. */
  hooks: PrintJobHooks | undefined;
  @observable.ref accessor printingCount = 0;

  /**
   * Prints the document. Does nothing while another job is running. `render` is only called if the hooks don't create
   * the PDF themselves.
   */
  async execute(render: () => Promise<Blob | undefined>, signal?: AbortSignal): Promise<void> {
    if (this.printingCount) return;
    this.printingCount = 1;
    try {
      if (this.hooks?.prepare) await this.hooks.prepare(signal);
      else await this.#printPdf(await render(), signal);
    } catch (error) {
      if (signal?.aborted) return;
      logger.error("Unable to print", "desktop", { error });
      toastStore.create({ id: "print-failed", feedback: "danger", title: t("printFailed"), children: t("tryAgain") });
    } finally {
      this.printingCount = 0;
    }
  }

  async #printPdf(pdf: Blob | undefined, signal?: AbortSignal): Promise<void> {
    signal?.throwIfAborted();
    if (!pdf) throw new VError("There is no PDF to print");
    const address = URL.createObjectURL(pdf);
    const release = () => URL.revokeObjectURL(address);
    await (this.hooks ? this.hooks.print(address).finally(release) : printThroughFrame(address, release, signal));
  }
}

export const printExecutor = service(PrintExecutor);
