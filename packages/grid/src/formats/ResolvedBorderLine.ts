import type { Rule } from "@zorvy/graphics";
import { type BorderLine, hexOfColor } from "@zorvy/sheet-operations";
import type { ColorSource } from "./ResolvedCellFormat.ts";

/** A border line with its resolved style and colour. */
export interface ResolvedBorderLine extends Rule {
  /** If two cells have different borders on the same edge, the one with the higher rank is painted. */
  readonly rank: number;
}

/** How each border style of a file is drawn, and its width. The order defines the rank. */
const styles: Readonly<Record<string, readonly [kind: string, width: number]>> = {
  hair: ["dotted", 1],
  dotted: ["shortDashes", 1],
  dashDotDot: ["dotDotDash", 1],
  dashDot: ["dotDash", 1],
  dashed: ["dashed", 1],
  thin: ["single", 1],
  mediumDashDotDot: ["dotDotDash", 2],
  slantDashDot: ["dotDash", 2],
  mediumDashDot: ["dotDash", 2],
  mediumDashed: ["dashed", 2],
  medium: ["single", 2],
  double: ["double", 1],
  thick: ["single", 3],
};
const ranks = Object.keys(styles);
const DEFAULT_BORDER_COLOR = "#000000";

export function resolveBorderLine(source: ColorSource, { style, color }: BorderLine): ResolvedBorderLine {
  const [kind, width] = styles[style] ?? styles.thin!;
  const hex = hexOfColor(source, color);
  return { kind, width, color: hex ? `#${hex}` : DEFAULT_BORDER_COLOR, rank: ranks.indexOf(style) };
}
