import type { Size } from "@zorvy/graphics";
import type { PrintScale } from "./PageSetup.ts";

/** How large an area is printed. It is shrunk to fit, and never enlarged. */
export function getPrintScaleFactor(scale: PrintScale, area: Size, page: Size): number {
  const byWidth = page.width / (area.width || page.width);
  const byHeight = page.height / (area.height || page.height);
  const factors = {
    Regular: 1,
    AllColsOnPage: byWidth,
    AllRowsOnPage: byHeight,
    WholeSheetOnPage: Math.min(byWidth, byHeight),
  };
  return Math.min(factors[scale], 1);
}
