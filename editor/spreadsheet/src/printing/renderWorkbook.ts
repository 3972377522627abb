import type { PageListener } from "@zorvy/graphics";
import { renderPrintPages } from "@zorvy/grid";
import { VError } from "@zorvy/utils";
import { calculationStore } from "../calculation/CalculationStore.ts";
import { formulaBarStore } from "../cellEditor/FormulaBarStore.ts";
import { type PrintLayout, printSnapshotService } from "./PrintSnapshotService.ts";

/** Creates a PDF file of the pages in the print preview, which may come from another window as `layout`. */
export async function renderWorkbook(
  title: string,
  signal?: AbortSignal,
  layout?: PrintLayout,
  onPage?: PageListener,
): Promise<Blob | undefined> {
  await prepareToPrint();
  if (layout && !printSnapshotService.restoreLayout(layout)) {
    throw new VError("The workbook lacks a sheet that is to be printed");
  }
  const { workbook, pages } = printSnapshotService;
  return renderPrintPages(workbook, pages, { title }, signal, onPage);
}

/** Resolves when fonts, the edited text and all calculated values are ready for printing. */
export async function prepareToPrint(): Promise<void> {
  await printSnapshotService.loadFonts();
  await calculationStore.finish();
  formulaBarStore.completeEdit();
  await calculationStore.finish();
}
