/*
 * Builds the bar with the page number, the PDF export and the zoom controls. `StatusBar` itself
 * reads no state: its three parts are observers that read the document view, the export service
 * and the zoom store, so a change renders only the part that uses it. Clicks go straight to the
 * services and stores, without local state.
 */
import { desktopService, exportService } from "@zorvy/editor-shared";
import { createMessages } from "@zorvy/i18n";
import { observer } from "@zorvy/signals/react";
import { documentView } from "../view/DocumentView.ts";
import { zoomStore } from "../view/ZoomStore.ts";

const { t } = createMessages({
  page: {
    ru: "Страница {page} из {count}",
    en: "Page {page} of {count}",
    tr: "Sayfa {page} / {count}",
    kk: "Бет {page} / {count}",
  },
  export_pdf: { ru: "Экспорт в PDF", en: "Export to PDF", tr: "PDF olarak dışa aktar", kk: "PDF-ке экспорттау" },
  zoom_out: { ru: "Уменьшить", en: "Zoom out", tr: "Uzaklaştır", kk: "Кішірейту" },
  zoom_in: { ru: "Увеличить", en: "Zoom in", tr: "Yakınlaştır", kk: "Үлкейту" },
  zoom_reset: { ru: "Исходный размер", en: "Actual size", tr: "Gerçek boyut", kk: "Нақты өлшем" },
  fit_width: { ru: "По ширине", en: "Fit width", tr: "Genişliğe sığdır", kk: "Ені бойынша" },
});

/** The line below the pages: where the user is, and what can be done with the view. */
export function StatusBar() {
  return (
    // A click leaves the focus with the pages.
    <footer className="zrv-status-bar" onMouseDownCapture={(event) => event.preventDefault()}>
      <PageNumber />
      <ExportButton />
      <Zoom />
    </footer>
  );
}

const PageNumber = observer(() => {
  const { pages } = documentView;
  const count = pages?.column.pages.length;
  // On the first page, `activePage` is 0 and the text says 1. Before there are pages, the count is
  // undefined and the text stays empty.
  return <span className="zrv-page-number">{count ? t("page", { page: pages.activePage + 1, count }) : ""}</span>;
});

/**
 * Disabled while any export is pending, so a second click can't start another one.
 */
const ExportButton = observer(() => (
  <button
    type="button"
    data-testid="export-pdf"
    disabled={exportService.pendingExportsCount > 0}
    onClick={() => void desktopService.exportPDF()}
  >
    {t("export_pdf")}
  </button>
));

/**
 * The buttons with signs move one step down or up, and the percentage doubles as the reset to 1. A
 * zoom of 1.254 is shown as 125%; only the label is rounded, not the stored zoom.
 */
const Zoom = observer(() => (
  <>
    <button type="button" aria-pressed={zoomStore.autoZoom} onClick={() => zoomStore.setAutoZoom(!zoomStore.autoZoom)}>
      {t("fit_width")}
    </button>
    <button type="button" title={t("zoom_out")} aria-label={t("zoom_out")} onClick={() => zoomStore.step(-1)}>
      −
    </button>
    <button type="button" className="zrv-zoom" title={t("zoom_reset")} onClick={() => zoomStore.setZoom(1)}>
      {Math.round(zoomStore.zoom * 100)}%
    </button>
    <button type="button" title={t("zoom_in")} aria-label={t("zoom_in")} onClick={() => zoomStore.step(1)}>
      +
    </button>
  </>
));
