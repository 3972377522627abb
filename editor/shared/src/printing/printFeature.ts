import type { Action } from "../actions/Action.ts";
import type { Feature } from "../Feature.ts";
import { exportService } from "./ExportService.ts";
import { t } from "./messages.ts";
import { printExecutor } from "./PrintExecutor.ts";

/** The functions of an editor for printing and exporting. They may open a dialog with settings first. */
export interface Printable {
  print(): unknown;
  exportPDF(): unknown;
}

/** Printing the document, and exporting it as a PDF file. */
export function printFeature(printable: Printable): Feature {
  const exportPdf: Action = {
    name: "exportPdf",
    label: t("export_pdf"),
    icon: "exportPdf",
    isEnabled: () => exportService.pendingExportsCount === 0,
    run: () => printable.exportPDF(),
  };
  const print: Action = {
    name: "print",
    label: t("print"),
    icon: "print",
    keys: ["Mod+KeyP"],
    worksAnywhere: true,
    tallyoPath: { Menu: ["File", "Print", "Click", "Menu"], Toolbar: ["File", "Print", "Click", "Toolbar"] },
    isEnabled: () => printExecutor.printingCount === 0,
    run: () => printable.print(),
  };
  return {
    actions: [exportPdf, print],
    menus: {
      file: [
        { order: 20, entries: [exportPdf] },
        { order: 30, entries: [print] },
      ],
    },
    toolbar: [{ order: 0, entries: [print] }],
  };
}
