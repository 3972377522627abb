import type { Action } from "../actions/Action.ts";
import type { Feature } from "../Feature.ts";
import { exportService } from "./ExportService.ts";
import { t } from "./messages.ts";
import { printExecutor } from "./PrintExecutor.ts";

/** What an editor does when the user wants its document on paper or in a PDF file. It may ask for the details first. */
export interface Printable {
  print(): unknown;
  exportPDF(): unknown;
}

/** Puts the document on paper, or its pages into a PDF file. */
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
