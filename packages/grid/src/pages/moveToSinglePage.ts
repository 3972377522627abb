import type { Box, Point } from "@zorvy/graphics";
import type { LineOffsets } from "../geometry/LineOffsets.ts";
import type { SheetGeometry } from "../geometry/SheetGeometry.ts";
import { type PageSetup, printableSize } from "./PageSetup.ts";
import { splitIntoPageBands } from "./splitIntoPageBands.ts";

/** Returns the position at which a box is printed on a single page: its own, or the start of the next page. */
export function moveToSinglePage({ x, y, width, height }: Box, setup: PageSetup, { cs, rs }: SheetGeometry): Point {
  const { scale } = setup;
  const factor = scale === "Regular" ? 1 : typeof scale === "object" && "factor" in scale && scale.factor;
  // If the sheet is scaled to fit, the ends of the pages aren't known in advance.
  if (!factor) return { x, y };
  const page = printableSize(setup);
  return { x: keepInBand(cs, page.width / factor, x, width), y: keepInBand(rs, page.height / factor, y, height) };
}

function keepInBand(offsets: LineOffsets, pageLength: number, start: number, length: number): number {
  const bands = splitIntoPageBands(offsets, pageLength, 0, offsets.indexAt(start + length));
  const ends = bands.slice(0, -1).map(({ last }) => offsets.at(last + 1));
  return (length <= pageLength && ends.find((end) => end > start && end < start + length)) || start;
}
