import { toastStore } from "@zorvy/design-system/core";
import { logger, observable, service } from "@zorvy/signals";
import { VError } from "@zorvy/utils";
import { t } from "./messages.ts";
import { printThroughFrame } from "./printThroughFrame.ts";

/** How the application around a page prints for it. Each settles when its job is over. */
export interface PrintJobHooks {
  /** Prints the PDF at an address. */
  print(address: string): Promise<void>;
  /** Prints the page's document without a PDF of the page's own. */
  prepare?(signal?: AbortSignal): Promise<void>;
}

/** Runs the prints of a page, one at a time. */
export class PrintExecutor {
  /** Without them the browser prints. */
  hooks: PrintJobHooks | undefined;
  @observable.ref accessor printingCount = 0;

  /** Does nothing while another print runs. `render` is only called where the hooks don't see to the PDF themselves. */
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
