import { type NumberFormatter, numberFormatterOf } from "@zorvy/formulas";
import {
  type BorderLine,
  type BorderSides,
  type CellFormat,
  type FormatChange,
  hexOfColor,
  type InnerSides,
  localFormatCode,
  toBorderSides,
  toInnerSides,
} from "@zorvy/sheet-operations";
import { clamp, pickDefined } from "@zorvy/utils";
import type { FontNode, SpreadsheetModel } from "@zorvy/workbook";
import { buildCellFont, type CellFont, type CellFontStyle } from "../text/CellFont.ts";
import { type CellFill, readFill } from "./CellFill.ts";
import { type LineLook, readLine } from "./LineLook.ts";

/** The parts of a workbook that colours come from. */
export type ColorSource = Pick<SpreadsheetModel, "theme" | "styleSheet">;

export type HorizontalAlignment =
  | "left"
  | "center"
  | "right"
  | "fill"
  | "justify"
  | "distributed"
  /** Across the empty cells behind it that are aligned so too. */
  | "centerContinuous";

/** How a cell is painted, whatever it holds. All lengths are pixels at zoom 1. */
export interface CellLook {
  readonly font: CellFont;
  readonly format: NumberFormatter;
  /** Nothing where the kind of the value decides. */
  readonly horizontal: HorizontalAlignment | undefined;
  readonly vertical: "top" | "center" | "bottom" | "justify" | "distributed";
  readonly indent: number;
  /** In degrees, and against the clock. */
  readonly rotation: number;
  /** Each letter has a line of its own. */
  readonly isStacked: boolean;
  readonly wraps: boolean;
  readonly shrinks: boolean;
  /** The text ends at the edge of its cell though the next one be empty. */
  readonly clips: boolean;
  /** The format is the one for texts, so numbers are texts too. */
  readonly isText: boolean;
  readonly fill: CellFill | undefined;
  /** Nothing for a cell without any lines. */
  readonly border: { readonly [Side in keyof (BorderSides & InnerSides)]: LineLook } | undefined;
}

const TEXT_COLOR = "#000000";
/** Of one level. */
export const INDENT_WIDTH = 9;
/** Files may name more levels than other programs take. */
const MOST_INDENT = 250;
const STACKED = 255;

export function buildCellLook(
  source: ColorSource,
  format: CellFormat,
  changes: readonly FormatChange[],
  { locale, date1904 }: { readonly locale: string; readonly date1904: boolean },
): CellLook {
  const { horizontal, vertical = "bottom", textRotation, indent = 0, ...alignment } = format.alignment;
  const rotation = Number(textRotation ?? 0);
  const { numFmtId = -1, formatCode = "" } = changes.find(({ numFmt }) => numFmt)?.numFmt ?? format;
  const code = localFormatCode({ numFmtId, formatCode }, locale);
  const wraps =
    alignment.wrapText || horizontal === "justify" || horizontal === "distributed" || vertical === "justify";
  // The first change counts, so it's laid over the others.
  const laidOver = changes.toReversed();
  const font: FontNode = Object.assign({}, format.font, ...laidOver.map((change) => pickDefined(change.font ?? {})));
  const lines = laidOver.map(({ border }) => border && { ...toBorderSides(border), ...toInnerSides(border) });
  return {
    font: buildCellFont(readFont(source, font)),
    format: numberFormatterOf(code, { locale, date1904 }),
    isText: code === "@",
    horizontal: horizontal === "general" ? undefined : (horizontal as HorizontalAlignment | undefined),
    vertical: vertical as CellLook["vertical"],
    indent: clamp(indent, 0, MOST_INDENT) * INDENT_WIDTH,
    rotation: rotation === STACKED ? 0 : rotation > 90 ? 90 - Math.min(rotation, 180) : Math.max(rotation, 0),
    isStacked: rotation === STACKED,
    wraps: wraps && horizontal !== "fill",
    shrinks: !wraps && (alignment.shrinkToFit ?? false),
    clips: alignment.clipText ?? false,
    fill: readFill(source, format.fill, changes.find((change) => change.fill)?.fill),
    border: readBorder(source, Object.assign({}, toBorderSides(format.border), ...lines)),
  };
}

export function readFont(source: ColorSource, font: FontNode): CellFontStyle {
  const { name = "Calibri", sz = 11, b = false, i = false, strike = false, u = "none", vertAlign, color } = font;
  const hex = hexOfColor(source, color);
  return {
    fontFamily: name,
    fontSize: sz,
    color: hex ? `#${hex}` : TEXT_COLOR,
    isBold: b,
    isItalic: i,
    isStruck: strike,
    underline: u === "none" ? u : u.startsWith("double") ? "double" : "single",
    vertAlign: vertAlign === "superscript" || vertAlign === "subscript" ? vertAlign : "baseline",
  };
}

function readBorder(source: ColorSource, sides: BorderSides): CellLook["border"] {
  const lines = Object.entries(sides) as [keyof BorderSides, BorderLine][];
  if (!lines.length) return undefined;
  return Object.fromEntries(lines.map(([side, line]) => [side, readLine(source, line)]));
}
