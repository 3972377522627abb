import { toastStore } from "@zorvy/design-system/core";
import type { Answer, EditorWindowChannels } from "@zorvy/desktop-ipc";
import type { PageListener } from "@zorvy/graphics";
import { observable } from "@zorvy/signals";
import { observer } from "@zorvy/signals/react";
import { err, ok } from "@zorvy/utils";
import { appStore } from "../app/AppStore.ts";
import { exportService } from "./ExportService.ts";
import { t } from "./messages.ts";

/** One notice tells of an export from its beginning to its end. */
const NOTICE = "pdf-export";

/**
 * Lets the main process save the document as a PDF file, for which it asks `renderForExport`. Returns whether there is
 * one now.
 */
export async function savePdf(api: Pick<EditorWindowChannels, "ExportPDF" | "ShowExportedPDF">): Promise<boolean> {
  const answer = await api.ExportPDF.ask().catch(err);
  toastStore.close(NOTICE);
  if (!answer.ok && !appStore.isStopped) exportService.showError(t("pdfFailed"));
  // The main process has told of what went wrong there.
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

/** Makes the file, and shows how far that is. */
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

/** Nobody wants each page to be read aloud. */
const ProgressText = observer(({ progress }: { progress: Progress }) => <span aria-live="off">{progress.text}</span>);
