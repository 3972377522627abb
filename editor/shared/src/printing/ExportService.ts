import { toastStore } from "@zorvy/design-system/core";
import { logger, observable, reaction, service } from "@zorvy/signals";
import { startTimer } from "@zorvy/utils";
import { appStore } from "../app/AppStore.ts";
import { t } from "./messages.ts";

/** The browser has taken a file over long before this time has passed. */
const KEEP_FILE_MS = 60_000;

/** Runs the exports of a page, and hands their files to the user. */
export class ExportService {
  @observable.ref accessor pendingExportsCount = 0;

  /** Returns whether a file was handed over. */
  async execute(fileName: string, render: (signal: AbortSignal) => Promise<Blob | undefined>): Promise<boolean> {
    const file = await this.render(render);
    if (file) download(file, fileName);
    return file !== undefined;
  }

  /**
   * Returns the file that is made, or nothing after a failure, of which the user is told. `render` is aborted when the
   * page can't go on, which is no failure.
   */
  async render(
    render: (signal: AbortSignal) => Promise<Blob | undefined>,
    failure = t("downloadFailed"),
  ): Promise<Blob | undefined> {
    const abort = new AbortController();
    const aborted = new Promise<undefined>((resolve) =>
      abort.signal.addEventListener("abort", () => resolve(undefined)),
    );
    const stopWatching = reaction(
      () => appStore.isStopped,
      (isStopped) => isStopped && abort.abort(),
      { fireImmediately: true },
    );
    this.pendingExportsCount++;
    try {
      return await Promise.race([aborted, render(abort.signal)]);
    } catch (error) {
      logger.error("Unable to export the document", "desktop", { error });
      this.showError(failure);
      return undefined;
    } finally {
      stopWatching();
      this.pendingExportsCount--;
    }
  }

  /** Tells the user of a failure, once. */
  showError(title: string): void {
    toastStore.create({ id: "export-failed", feedback: "danger", title, children: t("tryAgain") });
  }
}

export const exportService = service(ExportService);

function download(file: Blob, name: string): void {
  const href = URL.createObjectURL(file);
  Object.assign(document.createElement("a"), { href, download: name }).click();
  startTimer(() => URL.revokeObjectURL(href), KEEP_FILE_MS);
}
