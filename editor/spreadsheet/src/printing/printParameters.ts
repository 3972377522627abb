import { papers } from "@zorvy/editor-shared";
import type { PageSetup, PrintScale } from "@zorvy/grid";
import { unitRatios } from "@zorvy/utils";

/** How the user wants a workbook printed. */
export interface PrintParameters {
  readonly printArea: "this_sheet" | "all_sheets";
  readonly paperSize: keyof typeof paperSizes;
  readonly orientation: "portrait" | "landscape";
  readonly pageMargins: keyof typeof marginPresets;
  readonly scale: PrintScale;
  readonly isGridLinesVisible: boolean;
}

export const paperSizes = {
  a3: papers.A3,
  a4: papers.A4,
  a5: papers.A5,
  b5: papers.B5,
  letter: papers.Letter,
  legal: papers.Legal,
};

const margins = (aside: number, above: number) => {
  const [x, y] = [aside * unitRatios.pixelsPerMillimeter, above * unitRatios.pixelsPerMillimeter];
  return { left: x, right: x, top: y, bottom: y };
};

export const marginPresets = {
  narrow: margins(6.4, 12.7),
  regular: margins(17.8, 19.1),
  wide: margins(25.4, 25.4),
};

export const usualParameters: PrintParameters = {
  printArea: "this_sheet",
  paperSize: "a4",
  orientation: "landscape",
  pageMargins: "regular",
  scale: "Regular",
  isGridLinesVisible: false,
};

export function toPageSetup(parameters: PrintParameters): PageSetup {
  const { w, h } = paperSizes[parameters.paperSize];
  const [width, height] = parameters.orientation === "landscape" ? [h, w] : [w, h];
  const { scale, pageMargins, isGridLinesVisible: showsGridLines } = parameters;
  return { width, height, margins: marginPresets[pageMargins], scale, showsGridLines };
}
