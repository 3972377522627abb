/*
 * Shows the pages to print beside their settings, with one button for printing and one for saving
 * a PDF. Both hand their output step to `printSnapshotService.finish`, and both are disabled while
 * the pages are loading.
 */
import { ModalFrame, Spinner } from "@zorvy/design-system";
import { documentHost } from "@zorvy/editor-shared";
import { observer } from "@zorvy/signals/react";
import { t } from "./messages.ts";
import { PageList } from "./PageList.tsx";
import { PrintParametersPanel } from "./PrintParametersPanel.tsx";
import { printSnapshotService } from "./PrintSnapshotService.ts";
import "./PrintDialog.css";

/** The print preview, with the print settings. */
export const PrintDialog = observer(() => {
  const { isLoading, isDownloadMode } = printSnapshotService;
  const print = {
    text: t("print"),
    testId: "print-pages",
    isDisabled: isLoading,
    onClick: () => printSnapshotService.finish(() => documentHost.print()),
  };
  const savePdf = {
    text: t("save_pdf"),
    testId: "print-save-pdf",
    isDisabled: isLoading,
    onClick: () => printSnapshotService.finish(() => documentHost.exportPDF()),
  };
  // The action that the dialog was opened for comes last and is highlighted: in download mode that
  // is saving a PDF, otherwise printing. The other one stays available.
  const [other, wanted] = isDownloadMode ? [print, savePdf] : [savePdf, print];
  return (
    <ModalFrame
      title={isDownloadMode ? t("title_pdf") : t("title")}
      testId="print-dialog"
      buttons={[other, { ...wanted, view: "brand" }]}
    >
      <div className="zrv-print">
        <div className="zrv-print-pages">{isLoading ? <Spinner /> : <PageList />}</div>
        <PrintParametersPanel />
      </div>
    </ModalFrame>
  );
});
