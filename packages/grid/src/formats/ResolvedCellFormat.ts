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
import { type CellFill, resolveFill } from "./CellFill.ts";
import { type ResolvedBorderLine, resolveBorderLine } from "./ResolvedBorderLine.ts";

/** The parts of a workbook that define colours. */
export type ColorSource = Pick<SpreadsheetModel, "theme" | "styleSheet">;

export type HorizontalAlignment =
  | "left"
  | "center"
  | "right"
  | "fill"
  | "justify"
  | "distributed"
  /** Centred across the following empty cells with the same alignment. */
  | "centerContinuous";

/**
 * The format of a cell as it is painted, with theme colours and conditional formats applied. Lengths are pixels at zoom
 * 1.
 */
export interface ResolvedCellFormat {
  readonly font: CellFont;
  readonly formatValue: NumberFormatter;
  /** `undefined` if the type of the value decides. */
  readonly horizontal: HorizontalAlignment | undefined;
  readonly vertical: "top" | "center" | "bottom" | "justify" | "distributed";
  readonly indent: number;
  /** In degrees, counterclockwise. */
  readonly rotation: number;
  /** Whether each character has its own line. */
  readonly isStacked: boolean;
  readonly wraps: boolean;
  readonly shrinks: boolean;
  /** Whether the text ends at the edge of its cell even if the next cell is empty. */
  readonly clips: boolean;
  /** Whether the number format is the text format, which also applies to numbers. */
  readonly isText: boolean;
  readonly fill: CellFill | undefined;
  /** `undefined` for a cell without borders. */
  readonly border: { readonly [Side in keyof (BorderSides & InnerSides)]: ResolvedBorderLine } | undefined;
}

const TEXT_COLOR = "#000000";
/** Pixels per level. */
export const INDENT_WIDTH = 9;
/** The highest level that other programs support. */
const MAX_INDENT = 250;
const STACKED = 255;

export function resolveCellFormat(
  source: ColorSource,
  format: CellFormat,
  changes: readonly FormatChange[],
  { locale, date1904 }: { readonly locale: string; readonly date1904: boolean },
): ResolvedCellFormat {
  const { horizontal, vertical = "bottom", textRotation, indent = 0, ...alignment } = format.alignment;
  const rotation = Number(textRotation ?? 0);
  const { numFmtId = -1, formatCode = "" } = changes.find(({ numFmt }) => numFmt)?.numFmt ?? format;
  const code = localFormatCode({ numFmtId, formatCode }, locale);
  const wraps =
    alignment.wrapText || horizontal === "justify" || horizontal === "distributed" || vertical === "justify";
  // The first change has the highest priority, so it is applied last.
  const laidOver = changes.toReversed();
  const font: FontNode = Object.assign({}, format.font, ...laidOver.map((change) => pickDefined(change.font ?? {})));
  const lines = laidOver.map(({ border }) => border && { ...toBorderSides(border), ...toInnerSides(border) });
  return {
    font: buildCellFont(resolveFont(source, font)),
    formatValue: numberFormatterOf(code, { locale, date1904 }),
    isText: code === "@",
    horizontal: horizontal === "general" ? undefined : (horizontal as HorizontalAlignment | undefined),
    vertical: vertical as ResolvedCellFormat["vertical"],
    indent: clamp(indent, 0, MAX_INDENT) * INDENT_WIDTH,
    rotation: rotation === STACKED ? 0 : rotation > 90 ? 90 - Math.min(rotation, 180) : Math.max(rotation, 0),
    isStacked: rotation === STACKED,
    wraps: wraps && horizontal !== "fill",
    shrinks: !wraps && (alignment.shrinkToFit ?? false),
    clips: alignment.clipText ?? false,
    fill: resolveFill(source, format.fill, changes.find((change) => change.fill)?.fill),
    border: resolveBorder(source, Object.assign({}, toBorderSides(format.border), ...lines)),
  };
}

export function resolveFont(source: ColorSource, font: FontNode): CellFontStyle {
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

function resolveBorder(source: ColorSource, sides: BorderSides): ResolvedCellFormat["border"] {
  const lines = Object.entries(sides) as [keyof BorderSides, BorderLine][];
  if (!lines.length) return undefined;
  return Object.fromEntries(lines.map(([side, line]) => [side, resolveBorderLine(source, line)]));
}
