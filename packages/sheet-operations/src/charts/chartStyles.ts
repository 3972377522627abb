import type { NodeRecord, PartNode, SpreadsheetModel } from "@zorvy/workbook";
import { defaultCellFont } from "../styles/cellFormat.ts";
import { hexOfColor } from "../styles/colors.ts";

const FIRST_ACCENT = 4;
const ACCENTS = 6;
/** The tint of the accent colours in each round. */
const TINTS = [0, -0.4, 0.4, -0.2, 0.2];
const TEXT_COLOR = "595959";
/** The font size of all text except titles. */
export const LABEL_FONT_SIZE = 9;

/**
 * Returns the colour of a series or slice: an accent colour of the theme, and after these their darker and lighter
 * variants.
 */
export function paletteColor(model: SpreadsheetModel, position: number): string {
  const tint = TINTS[Math.floor(position / ACCENTS) % TINTS.length];
  return hexOfColor(model, { theme: FIRST_ACCENT + (position % ACCENTS), tint }) ?? TEXT_COLOR;
}

export function createSolidFill(color: string, opacity?: number) {
  return { solidFill: { srgbClr: { val: color, ...(opacity && { alpha: { val: opacity } }) } } };
}

/** `width` is in pixels. */
export function createOutline(color: string, width = 1) {
  return { ln: { w: width, ...createSolidFill(color) } };
}

export function buildChartTitle(model: SpreadsheetModel, text: string): NodeRecord<PartNode<"c:CT_Title">> {
  const rPr = fontOf(model, 14);
  const p = text.split("\n").map((line) => ({ runs: [{ t_: "a_r" as const, rPr, t: { v_: line } }] }));
  return { tx: { rich: { p } }, txPr: createTextProperties(model, 14) };
}

export function buildChartLegend(model: SpreadsheetModel): NodeRecord<PartNode<"c:CT_Legend">> {
  return { legendPos: { val: "b" }, txPr: createTextProperties(model, LABEL_FONT_SIZE) };
}

/** Returns the font of all text in an element. */
export function createTextProperties(model: SpreadsheetModel, points: number) {
  return { p: [{ pPr: { defRPr: fontOf(model, points) } }] };
}

function fontOf({ styleSheet }: SpreadsheetModel, points: number) {
  const typeface = defaultCellFont(styleSheet)?.name;
  return {
    sz: points * 100,
    b: false,
    i: false,
    u: "none",
    ...createSolidFill(TEXT_COLOR),
    ...(typeface && { latin: { typeface } }),
  };
}
