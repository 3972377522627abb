import { getFillColorNode } from "@zorvy/sheet-operations";
import type { PartNode, ThemeNode } from "@zorvy/workbook";
import { resolveDrawingColor } from "./resolveDrawingColor.ts";

export type ShapeProperties = PartNode<"a:CT_ShapeProperties">;
type Fill = Pick<ShapeProperties, "noFill" | "solidFill" | "gradFill" | "pattFill">;

export const TRANSPARENT = "#00000000";

/** Width of a line whose width is 0 in the file. */
const HAIRLINE = 0.75;

/** The fill and border of a rectangular element. The caller chooses defaults for missing fields. */
export interface ChartElementStyle {
  readonly backgroundColor?: string;
  readonly borderColor?: string;
  /** In pixels; 0 if the file says that there is no border. */
  readonly borderWidth?: number;
  readonly borderStyle?: "solid" | "dashed" | "dotted";
}

export function getChartElementStyle(spPr: ShapeProperties | undefined, theme: ThemeNode): ChartElementStyle {
  const { ln } = spPr ?? {};
  const dash = ln?.prstDash?.val;
  return {
    backgroundColor: getFillColor(spPr, theme),
    borderColor: getFillColor(ln, theme),
    borderWidth: ln?.noFill ? 0 : ln?.w === 0 ? HAIRLINE : ln?.w,
    borderStyle:
      dash === undefined ? undefined : /dash/i.test(dash) ? "dashed" : /dot/i.test(dash) ? "dotted" : "solid",
  };
}

/** Returns a single colour for any kind of fill: for a gradient, the one in its middle. */
export function getFillColor(fill: Fill | undefined, theme: ThemeNode): string | undefined {
  if (!fill) return undefined;
  if (fill.noFill) return TRANSPARENT;
  return resolveDrawingColor(getFillColorNode(fill), theme);
}
