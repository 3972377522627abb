import type { Size } from "@zorvy/graphics";

/** How much of a sheet a page has to take, by shrinking it. */
export type PrintScale = "Regular" | "AllColsOnPage" | "AllRowsOnPage" | "WholeSheetOnPage";

/** A scale that only a file can ask for: a share of the sheet's size, or a number of pages, of which 0 means any. */
export type OwnScale = { readonly factor: number } | { readonly pagesAcross: number; readonly pagesDown: number };

export interface PageMargins {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
}

/** The paper that a sheet is printed on. All lengths are pixels, 96 to an inch. */
export interface PageSetup extends Size {
  readonly margins: PageMargins;
  readonly scale: PrintScale | OwnScale;
  readonly showsGridLines: boolean;
}

/** What is left of a page between its margins. */
export function printableSize({ width, height, margins }: PageSetup): Size {
  return {
    width: Math.max(width - margins.left - margins.right, 1),
    height: Math.max(height - margins.top - margins.bottom, 1),
  };
}
