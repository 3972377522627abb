/*
 * Translates between the page setup of a worksheet, the settings offered in the print dialog and
 * the page setup used for layout. printParametersOf reduces a sheet to named settings, with
 * "AsInFile" where no name fits. Callers put the user's choices on top, and toPageSetup turns the
 * result into sizes, going back to the sheet for the values behind "AsInFile". toPageSetupChange
 * goes the other way and yields what must be stored in the sheet. Margins are in pixels here but
 * in inches in the sheet.
 */
import { papers } from "@zorvy/editor-shared";
import { type PageMargins, type PageSetup, type PrintScale, readPrintScale } from "@zorvy/grid";
import type { PageSetupChange } from "@zorvy/sheet-operations";
import { unitRatios } from "@zorvy/utils";
import type { WorksheetNode } from "@zorvy/workbook";

/** The print settings. "AsInFile" is for settings of a file that can't be chosen here. */
export interface PrintParameters {
  /**
   * Has no counterpart in a sheet: printParametersOf leaves the default, and toPageSetupChange
   * ignores it.
   */
  readonly printArea: "selection" | "this_sheet" | "all_sheets";
  readonly paperSize: keyof typeof paperSizes;
  readonly orientation: "portrait" | "landscape";
  readonly pageMargins: keyof typeof marginPresets | "AsInFile";
  readonly scale: PrintScale | "AsInFile";
  readonly isGridLinesVisible: boolean;
}

/**
 * Portrait dimensions; toPageSetup swaps them for landscape. A size added here also needs an entry
 * in PAPER_CODES, or else codeOf gives NaN for it.
 */
export const paperSizes = {
  a3: papers.A3,
  a4: papers.A4,
  a5: papers.A5,
  b5: papers.B5,
  letter: papers.Letter,
  legal: papers.Legal,
};

/** The paper sizes by their codes in the file format. */
const PAPER_CODES: Readonly<Record<number, keyof typeof paperSizes>> = {
  1: "letter",
  5: "legal",
  8: "a3",
  9: "a4",
  11: "a5",
  13: "b5",
};

const margins = (aside: number, above: number) => {
  const [x, y] = [aside * unitRatios.pixelsPerMillimeter, above * unitRatios.pixelsPerMillimeter];
  return { left: x, right: x, top: y, bottom: y };
};

/**
 * The arguments are millimetres, close to simple fractions of an inch: "regular" is about 0.70 by
 * 0.75 inches, "wide" exactly 1 inch.
 */
export const marginPresets = {
  narrow: margins(6.4, 12.7),
  regular: margins(17.8, 19.1),
  wide: margins(25.4, 25.4),
};

/** Half a millimetre, which is invisible. */
const MARGIN_TOLERANCE = unitRatios.pixelsPerMillimeter / 2;

const usualParameters: PrintParameters = {
  printArea: "this_sheet",
  paperSize: "a4",
  orientation: "landscape",
  pageMargins: "regular",
  scale: "Regular",
  isGridLinesVisible: false,
};

/** Returns the print settings of a sheet, with defaults for those that the file doesn't contain. */
export function printParametersOf(worksheet: WorksheetNode | undefined): PrintParameters {
  if (!worksheet) return usualParameters;
  const { pageSetup, printOptions } = worksheet;
  // Either one of the PrintScale names or, for a percentage in the file, an object such as {
  // factor: 0.7 }, which becomes "AsInFile" below.
  const scale = readPrintScale(worksheet);
  return {
    ...usualParameters,
    paperSize: PAPER_CODES[pageSetup?.paperSize ?? 0] ?? usualParameters.paperSize,
    // Without an `orientation` attribute, an existing page setup means portrait.
    orientation: pageSetup && pageSetup.orientation !== "landscape" ? "portrait" : "landscape",
    pageMargins: presetOf(fileMarginsOf(worksheet)),
    scale: typeof scale === "string" ? scale : "AsInFile",
    isGridLinesVisible: printOptions?.gridLines ?? usualParameters.isGridLinesVisible,
  };
}

/**
 * "AsInFile" says only that no named setting fits, so the actual margins and scale are read from
 * the sheet again. It must therefore be the sheet that the parameters came from. Without a sheet,
 * the regular margins and scale apply.
 */
export function toPageSetup(parameters: PrintParameters, worksheet: WorksheetNode | undefined): PageSetup {
  const { w, h } = paperSizes[parameters.paperSize];
  const [width, height] = parameters.orientation === "landscape" ? [h, w] : [w, h];
  const { scale, pageMargins, isGridLinesVisible: showsGridLines } = parameters;
  return {
    width,
    height,
    margins: pageMargins === "AsInFile" ? fileMarginsOf(worksheet) : marginPresets[pageMargins],
    scale: scale !== "AsInFile" ? scale : worksheet ? readPrintScale(worksheet) : "Regular",
    showsGridLines,
  };
}

/** The number of pages that a sheet is fitted to; 0 means any number. */
const FITTED_PAGES: Readonly<Record<PrintScale, { across: number; down: number }>> = {
  Regular: { across: 0, down: 0 },
  AllColsOnPage: { across: 1, down: 0 },
  AllRowsOnPage: { across: 0, down: 1 },
  WholeSheetOnPage: { across: 1, down: 1 },
};

/** Returns the changes that store the user's settings in a sheet, or `undefined` if it already has them. */
export function toPageSetupChange(
  choices: Partial<PrintParameters>,
  worksheet: WorksheetNode,
): PageSetupChange | undefined {
  const [own, { pageSetup }] = [printParametersOf(worksheet), worksheet];
  // Gives undefined both for a setting that the user hasn't touched and for one that equals the
  // sheet's own.
  const chosen = <Key extends keyof PrintParameters>(key: Key) =>
    choices[key] === own[key] ? undefined : choices[key];
  const [scale, margins, hasGridLines] = [chosen("scale"), chosen("pageMargins"), chosen("isGridLinesVisible")];
  const [paperSize, orientation] = [chosen("paperSize"), chosen("orientation")];
  // Compares with undefined instead of testing truthiness, because false is a real choice: it
  // turns off the grid lines of a sheet that has them.
  if ([scale, margins, hasGridLines, paperSize, orientation].every((value) => value === undefined)) return undefined;
  const codeOf = (paper: PrintParameters["paperSize"]) =>
    Number(Object.keys(PAPER_CODES).find((code) => PAPER_CODES[Number(code)] === paper));
  // Orientation is completed like the paper. A sheet without a page setup counts as landscape, but
  // once one exists, a missing orientation means portrait; storing only a new scale would thus
  // turn the page.
  return {
    // Other programs have their own default paper, so the paper of the preview is always stored.
    ...((paperSize || !pageSetup?.paperSize) && { paperSize: codeOf(paperSize ?? own.paperSize) }),
    ...((orientation || !pageSetup?.orientation) && { orientation: orientation ?? own.orientation }),
    ...(margins && margins !== "AsInFile" && { margins: inInches(marginPresets[margins]) }),
    ...(scale && scale !== "AsInFile" && { pages: FITTED_PAGES[scale] }),
    ...(hasGridLines !== undefined && { hasGridLines }),
  };
}

/** Converts margins from pixels to inches, rounded to hundredths. */
function inInches({ left, right, top, bottom }: PageMargins): PageMargins {
  // For example, 17.8 mm are 0.7008 inches and become 0.70. Rounding shifts a margin by at most
  // 0.005 inches, about 0.13 mm, so presetOf still recognizes the preset afterwards.
  const toInches = (pixels: number) =>
    Number((pixels / unitRatios.pixelsPerCentimeter / unitRatios.centimetersPerInch).toFixed(2));
  return { left: toInches(left), right: toInches(right), top: toInches(top), bottom: toInches(bottom) };
}

/**
 * Each side falls back to the regular preset separately, so a sheet without margins is recognized
 * as "regular".
 */
function fileMarginsOf(worksheet: WorksheetNode | undefined): PageMargins {
  const { pageMargins } = worksheet ?? {};
  const { regular } = marginPresets;
  const inPixels = (inches: number | undefined, usual: number) =>
    inches === undefined ? usual : inches * unitRatios.centimetersPerInch * unitRatios.pixelsPerCentimeter;
  return {
    left: inPixels(pageMargins?.left, regular.left),
    right: inPixels(pageMargins?.right, regular.right),
    top: inPixels(pageMargins?.top, regular.top),
    bottom: inPixels(pageMargins?.bottom, regular.bottom),
  };
}

/**
 * A preset matches only if all four sides are within the tolerance. The presets are several
 * millimetres apart, so no more than one can match and their order doesn't matter.
 */
function presetOf(own: PageMargins): PrintParameters["pageMargins"] {
  const sides = ["left", "top", "right", "bottom"] as const;
  const presets = Object.keys(marginPresets) as (keyof typeof marginPresets)[];
  const isSame = (preset: PageMargins) => sides.every((side) => Math.abs(preset[side] - own[side]) <= MARGIN_TOLERANCE);
  return presets.find((name) => isSame(marginPresets[name])) ?? "AsInFile";
}
