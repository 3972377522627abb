import type { Size } from "@zorvy/graphics";

/** What has to fit on a page. The sheet is scaled down if necessary. */
export type PrintScale = "Regular" | "AllColsOnPage" | "AllRowsOnPage" | "WholeSheetOnPage";

/** A scale that only files can contain: a factor, or a number of pages. 0 pages means any number. */
export type CustomScale = { readonly factor: number } | { readonly pagesAcross: number; readonly pagesDown: number };

export interface PageMargins {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
}

/** The paper of a sheet. All lengths are pixels, 96 per inch. */
export interface PageSetup extends Size {
  readonly margins: PageMargins;
  readonly scale: PrintScale | CustomScale;
  readonly showsGridLines: boolean;
}

/** Returns the size of a page without its margins. */
export function printableSize({ width, height, margins }: PageSetup): Size {
  return {
    width: Math.max(width - margins.left - margins.right, 1),
    height: Math.max(height - margins.top - margins.bottom, 1),
  };
}
