import { toastStore } from "@zorvy/design-system/core";
import { logger, observable, reaction, service } from "@zorvy/signals";
import { startTimer } from "@zorvy/utils";
import { appStore } from "../app/AppStore.ts";
import { t } from "./messages.ts";

/** In milliseconds: long enough for the browser to have saved the file. */
const KEEP_FILE_MS = 60_000;

/** Runs the exports of the document, and downloads their files. */
export class ExportService {
  @observable.ref accessor pendingExportsCount = 0;

  /** Returns whether a file was downloaded. */
  async execute(fileName: string, render: (signal: AbortSignal) => Promise<Blob | undefined>): Promise<boolean> {
    const file = await this.render(render);
    if (file) download(file, fileName);
    return file !== undefined;
  }

  /**
   * Returns the rendered file, or `undefined` after a failure, which is shown to the user. `render` is aborted without
   * a notice if the editor can't continue.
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

  /** Shows a notice about a failure. Several failures share one notice. */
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
