/*
 * Turns the page setup of a sheet into a named scale, a factor or numbers of pages.
 */
import type { WorksheetNode } from "@zorvy/workbook";
import type { CustomScale, PrintScale } from "./PageSetup.ts";

/** Returns the print scale that the file sets for a sheet. */
export function readPrintScale({ sheetPr, pageSetup }: WorksheetNode): PrintScale | CustomScale {
  const { scale = 100, fitToWidth: pagesAcross = 1, fitToHeight: pagesDown = 1 } = pageSetup ?? {};
  // Without `fitToPage` the page counts are ignored, and a scale of 85 gives the factor 0.85.
  if (!sheetPr?.pageSetUpPr?.fitToPage) return scale === 100 ? "Regular" : { factor: scale / 100 };
  if (pagesAcross > 1 || pagesDown > 1) return { pagesAcross, pagesDown };
  if (pagesAcross) return pagesDown ? "WholeSheetOnPage" : "AllColsOnPage";
  return pagesDown ? "AllRowsOnPage" : "Regular";
}
