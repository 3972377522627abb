import type { TabPiece, TextPiece } from "@zorvy/mapper";
import { parseColor } from "@zorvy/utils";

/** The colours of revisions. */
export const insertedColor = "#0B7A3B";
export const deletedColor = "#D02B20";

/** Text without a colour of its own is white on backgrounds with a lower brightness than this (from 0 to 255). */
const MAX_DARK_BRIGHTNESS = 76;

/**
 * Returns the colour of a piece's text. `backdrop` is the colour behind the piece, or `undefined` for the colour of the
 * paper.
 */
export function textColor({ node, formatting }: TextPiece | TabPiece, backdrop: string | undefined): string {
  if (node?.effectiveDel) return deletedColor;
  if (node?.effectiveIns) return insertedColor;
  const behind = formatting.shd?.value ?? backdrop;
  return formatting.hasAutoColor && behind && isDark(behind) ? "#FFFFFF" : formatting.color;
}

function isDark(color: string): boolean {
  const [red, green, blue] = parseColor(color);
  return 0.299 * red + 0.587 * green + 0.114 * blue < MAX_DARK_BRIGHTNESS;
}
