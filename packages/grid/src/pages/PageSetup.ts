import type { Size } from "@zorvy/graphics";

/** How much of a sheet a page has to take, by shrinking it. */
export type PrintScale = "Regular" | "AllColsOnPage" | "AllRowsOnPage" | "WholeSheetOnPage";

/** The paper that sheets are printed on. All lengths are pixels, 96 to an inch. */
export interface PageSetup extends Size {
  readonly margins: { readonly left: number; readonly top: number; readonly right: number; readonly bottom: number };
  readonly scale: PrintScale;
  readonly showsGridLines: boolean;
}

/** What is left of a page between its margins. */
export function printableSize({ width, height, margins }: PageSetup): Size {
  return {
    width: Math.max(width - margins.left - margins.right, 1),
    height: Math.max(height - margins.top - margins.bottom, 1),
  };
}
