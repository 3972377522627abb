/*
 * Chooses the header and footer texts that apply to a page, fills in their fields, and paints the
 * left, center and right sections of each into the margins. Each section gets its own origin on
 * the paper, so that `paintLines` only has to arrange lines around that point. A sheet without
 * header and footer settings leaves the context untouched.
 */
import type { DrawingContext } from "@zorvy/graphics";
import { numericDateLocale } from "@zorvy/i18n";
import { defaultCellFont } from "@zorvy/sheet-operations";
import { sum, unitRatios } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { paintPlacedText } from "../cells/paintPlacedText.ts";
import { resolveFont } from "../formats/ResolvedCellFormat.ts";
import { breakCellTextIntoLines } from "../text/breakCellTextIntoLines.ts";
import { buildCellFont, type CellFontStyle } from "../text/CellFont.ts";
import { type HeaderFields, type HeaderRun, readHeaderText } from "./headerText.ts";
import type { PageSetup } from "./PageSetup.ts";
import type { PrintPage } from "./PrintPage.ts";

/** Default distance from the edge of the paper, in inches. */
const DEFAULT_DISTANCE = 0.3;
const SHARES = { left: 0, center: 0.5, right: 1 } as const;

/** Paints the header and the footer of a page in its margins. */
export function paintPageHeaders(
  context: DrawingContext,
  model: SpreadsheetModel,
  page: PrintPage,
  setup: PageSetup,
  fileName: string,
): void {
  const { headerFooter, pageMargins } = model.worksheet[page.path[0]]!;
  if (!headerFooter) return;
  const { oddHeader, oddFooter, evenHeader, evenFooter, firstHeader, firstFooter } = headerFooter;
  // The first page of a sheet takes precedence over odd and even, and nothing falls back to the
  // odd texts: page 2 with `differentOddEven` and no even header gets no header.
  const [header, footer] =
    headerFooter.differentFirst && page.isFirstOfSheet
      ? [firstHeader, firstFooter]
      : headerFooter.differentOddEven && page.number % 2 === 0
        ? [evenHeader, evenFooter]
        : [oddHeader, oddFooter];
  const fields = fieldsOf(model, page, fileName);
  const font = resolveFont(model, defaultCellFont(model.styleSheet));
  // A missing `scaleWithDoc` counts as true.
  const scale = (headerFooter.scaleWithDoc ?? true) ? page.scaleFactor : 1;
  const { margins, width, height } = setup;
  const paint = (text: string, distance: number, isFooter: boolean) => {
    const sections = readHeaderText(text, fields);
    for (const side of ["left", "center", "right"] as const) {
      if (!sections[side].length) continue;
      context.save();
      // On paper 800 wide with side margins of 50, the sections are anchored at 50, 400 and 750.
      // Scaling comes after this translation, so it changes the text but not its distance from the
      // edge.
      context.translate(
        margins.left + SHARES[side] * (width - margins.left - margins.right),
        isFooter ? height - distance : distance,
      );
      context.scale(scale, scale);
      paintLines(context, sections[side], font, SHARES[side], isFooter);
      context.restore();
    }
  };
  // The default replaces only a missing distance; a stored 0 stays 0.
  const distanceOf = (inches = DEFAULT_DISTANCE) =>
    inches * unitRatios.centimetersPerInch * unitRatios.pixelsPerCentimeter;
  if (header) paint(header.v_, distanceOf(pageMargins?.header), false);
  if (footer) paint(footer.v_, distanceOf(pageMargins?.footer), true);
}

/**
 * Paints lines from the corner of the context downwards, or with `endsThere` above it. `share` is the part of each line
 * to the left of the corner.
 */
function paintLines(
  context: DrawingContext,
  runs: readonly HeaderRun[],
  under: CellFontStyle,
  share: number,
  endsThere: boolean,
): void {
  const fonts = runs.map(({ text, ...style }) => ({ text, font: buildCellFont({ ...under, ...style }) }));
  // With unlimited width, no line is wrapped for lack of room.
  const lines = breakCellTextIntoLines(fonts, Number.POSITIVE_INFINITY);
  // Two footer lines of height 20 start at -40, so the second ends at 0, exactly on the anchor.
  let top = endsThere ? -sum(lines.map(({ height }) => height)) : 0;
  const placed = lines.map((line) => {
    top += line.height;
    return { line, x: -share * line.width, baseline: top - line.descent };
  });
  const text = { lines: placed, clip: undefined, turn: undefined, overflow: undefined };
  paintPlacedText(context, text, context.pixelSize);
}

function fieldsOf({ workbook }: SpreadsheetModel, { path, number, count }: PrintPage, fileName: string): HeaderFields {
  // Read once, so that date and time belong to the same moment.
  const now = new Date();
  return {
    page: number,
    pageCount: count,
    date: now.toLocaleDateString(numericDateLocale()),
    time: now.toLocaleTimeString(numericDateLocale(), { timeStyle: "short" }),
    fileName,
    sheetName: workbook.sheets.sheet[path[0]]?.name ?? "",
  };
}
