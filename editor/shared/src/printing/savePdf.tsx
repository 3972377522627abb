import { toastStore } from "@zorvy/design-system/core";
import type { Answer, EditorWindowChannels } from "@zorvy/desktop-ipc";
import type { PageListener } from "@zorvy/graphics";
import { observable } from "@zorvy/signals";
import { observer } from "@zorvy/signals/react";
import { err, ok } from "@zorvy/utils";
import { appStore } from "../app/AppStore.ts";
import { exportService } from "./ExportService.ts";
import { t } from "./messages.ts";

/** The id of the notice, which is the same from the start to the end of an export. */
const NOTICE = "pdf-export";

/**
 * Saves the document as a PDF file through the main process, which calls `renderForExport` for the contents. Returns
 * whether that succeeded.
 */
export async function savePdf(api: Pick<EditorWindowChannels, "ExportPDF" | "ShowExportedPDF">): Promise<boolean> {
  const answer = await api.ExportPDF.ask().catch(err);
  toastStore.close(NOTICE);
  if (!answer.ok && !appStore.isStopped) exportService.showError(t("pdfFailed"));
  // The main process has already reported its own failure.
  if (!answer.ok || answer.payload === null) return false;
  const showInFolder = { text: t("showInFolder"), onClick: () => void api.ShowExportedPDF.ask().catch(() => {}) };
  toastStore.create({
    id: NOTICE,
    feedback: "success",
    title: t("pdfSaved"),
    children: answer.payload,
    actions: [showInFolder],
  });
  return true;
}

/** Renders the PDF file, and shows the progress. */
export async function renderForExport(
  render: (signal: AbortSignal, onPage: PageListener) => Promise<Blob | undefined>,
): Promise<Answer<Uint8Array>> {
  const progress = new Progress();
  const children = <ProgressText progress={progress} />;
  toastStore.create({
    id: NOTICE,
    feedback: "info",
    title: t("savingPdf"),
    children,
    hasClose: false,
    timeout: Infinity,
  });
  const pdf = await exportService.render(
    (signal) => render(signal, (page, total) => (progress.text = t("pageOf", { page, total }))),
    t("pdfFailed"),
  );
  return pdf?.size ? ok(new Uint8Array(await pdf.arrayBuffer())) : err("There is no PDF");
}

class Progress {
  @observable.ref accessor text = "";
}

/** Screen readers must not announce each page. */
const ProgressText = observer(({ progress }: { progress: Progress }) => <span aria-live="off">{progress.text}</span>);
