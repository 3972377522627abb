import type { Action } from "../actions/Action.ts";
import { desktopService } from "../desktop/DesktopService.ts";
import { exportService } from "../desktop/ExportService.ts";
import type { Feature } from "../Feature.ts";
import { t } from "./messages.ts";
import { printExecutor } from "./PrintExecutor.ts";

const exportPdf: Action = {
  name: "exportPdf",
  label: t("export_pdf"),
  icon: "exportPdf",
  isEnabled: () => exportService.pendingExportsCount === 0,
  run: () => desktopService.exportPDF(),
};

const print: Action = {
  name: "print",
  label: t("print"),
  icon: "print",
  keys: ["Mod+KeyP"],
  worksAnywhere: true,
  tallyoPath: { Menu: ["File", "Print", "Click", "Menu"], Toolbar: ["File", "Print", "Click", "Toolbar"] },
  isEnabled: () => printExecutor.printingCount === 0,
  run: () => desktopService.print(),
};

/** Puts the document on paper, or its pages into a PDF file. */
export const printFeature: Feature = {
  actions: [exportPdf, print],
  menus: { file: [{ order: 30, entries: [exportPdf, print] }] },
  toolbar: [{ order: 0, entries: [print] }],
};
