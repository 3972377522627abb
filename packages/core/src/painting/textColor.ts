import type { TabPiece, TextPiece } from "@zorvy/mapper";
import { parseColor } from "@zorvy/utils";

/** What tracked changes are shown in. */
export const insertedColor = "#0B7A3B";
export const deletedColor = "#D02B20";

/** Backgrounds that are less bright than this, of 255, get white text where the text leaves its colour open. */
const DARK = 76;

/** The colour of a piece's letters. `backdrop` is what lies behind it, where that isn't the paper. */
export function textColor({ node, look }: TextPiece | TabPiece, backdrop: string | undefined): string {
  if (node?.effectiveDel) return deletedColor;
  if (node?.effectiveIns) return insertedColor;
  const behind = look.shd?.value ?? backdrop;
  return look.hasAutoColor && behind && isDark(behind) ? "#FFFFFF" : look.color;
}

function isDark(color: string): boolean {
  const [red, green, blue] = parseColor(color);
  return 0.299 * red + 0.587 * green + 0.114 * blue < DARK;
}
