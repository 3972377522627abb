import type { CellPath } from "@zorvy/ranges";
import {
  CellKind,
  type FontNode,
  inheritedStyleAt,
  memoizeByObject,
  type NodeRecord,
  type PartNode,
  type SpreadsheetModel,
  type StyleSheetNode,
  type WorksheetNode,
  type XfNode,
} from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { FALLBACK_FONT, findOrAdd, isSameItem } from "./findOrAdd.ts";
import { formatCodeOf } from "./numberFormats.ts";

export type ColorNode = PartNode<"s:CT_Color">;
export type AlignmentNode = PartNode<"s:CT_CellAlignment">;
export type BorderNode = PartNode<"s:CT_Border">;

/** All that a style, which is an index into the cell formats, says of a cell. */
export interface CellFormat {
  readonly fontId: number;
  readonly font: FontNode;
  readonly fillId: number;
  readonly fill: PartNode<"s:CT_Fill">;
  readonly borderId: number;
  readonly border: BorderNode;
  readonly numFmtId: number;
  readonly formatCode: string;
  readonly alignment: AlignmentNode;
}

/** What a conditional format, or the list of values that a cell takes one of, changes of how the cell looks. */
export type FormatChange = PartNode<"s:CT_Dxf">;

/** The parts of a cell format to exchange. */
export interface StyleChange {
  readonly font?: number;
  readonly fill?: number;
  readonly border?: number;
  readonly numFmt?: number;
  readonly alignment?: NodeRecord<AlignmentNode>;
  /** Whether the cell can be changed, and its formula be seen, on a protected sheet. */
  readonly protection?: NodeRecord<PartNode<"s:CT_CellProtection">>;
  /** Whether an apostrophe has made the value a text. */
  readonly quotePrefix?: boolean;
}

/**
 * The style of a cell. One that doesn't exist has its row's, else its column's; one that does has 0 unless it names
 * another.
 */
export function styleAt(worksheet: WorksheetNode, row: number, col: number): number {
  const { sheetData } = worksheet;
  if (sheetData.kindAt(row, col) === CellKind.None) return inheritedStyleAt(worksheet, row, col);
  return sheetData.styleAt(row, col) ?? 0;
}

/** The format of a place, whether it has a cell or not. */
export function cellFormatAt(model: SpreadsheetModel, [sheet, row, col]: CellPath): CellFormat {
  return cellFormatOf(model.styleSheet, styleAt(model.worksheet[sheet]!, row, col));
}

/**
 * Many files leave out the flags that say which parts of a format apply, so only a flag that is false counts: such a
 * part comes from the named style. A number format counts wherever a cell names it, as in other programs: some write
 * that flag as false in all formats. An index past its list reads as the default.
 */
export function cellFormatOf(styleSheet: StyleSheetNode, style: number): CellFormat {
  const xf = xfOf(styleSheet, style);
  const from = (flag: boolean | undefined) => (flag === false ? (styleSheet.cellStyleXfs.xf[xf.xfId ?? 0] ?? {}) : xf);
  const { fontId = 0 } = xf;
  const { fillId = 0 } = from(xf.applyFill);
  const { borderId = 0 } = from(xf.applyBorder);
  const { numFmtId = from(xf.applyNumberFormat).numFmtId ?? 0 } = xf;
  return {
    fontId,
    font: styleSheet.fonts.font[fontId] ?? defaultCellFont(styleSheet),
    fillId,
    fill: styleSheet.fills.fill[fillId] ?? {},
    borderId,
    border: styleSheet.borders.border[borderId] ?? {},
    numFmtId,
    formatCode: formatCodeOf(styleSheet, numFmtId),
    alignment: from(xf.applyAlignment).alignment ?? {},
  };
}

/** The font of the default style, whose name depends on the language of the program that made the file. */
export const defaultCellFont = memoizeByObject(({ cellStyles, cellStyleXfs, fonts }: StyleSheetNode): FontNode => {
  const { cellStyle } = cellStyles;
  const style = cellStyle.find(({ builtinId }) => builtinId === 0) ?? cellStyle.find(({ name }) => name === "Normal");
  return { ...FALLBACK_FONT, ...(fonts.font[cellStyleXfs.xf[style?.xfId ?? -1]?.fontId ?? 0] ?? fonts.font[0]) };
});

/** The style that differs from another one in these parts. */
export function findOrAddCellXf(context: InstructionContext, style: number, change: StyleChange): number {
  const { styleSheet } = context.model;
  const was = cellFormatOf(styleSheet, style);
  const { font = was.fontId, fill = was.fillId, border = was.borderId, numFmt = was.numFmtId } = change;
  const { quotePrefix: wasQuoted, ...own } = xfOf(styleSheet, style);
  const { alignment, protection, quotePrefix = wasQuoted } = change;
  const xf = {
    ...own,
    ...(quotePrefix && { quotePrefix }),
    ...(font !== was.fontId && { fontId: font, applyFont: true }),
    ...(fill !== was.fillId && { fillId: fill, applyFill: true }),
    ...(border !== was.borderId && { borderId: border, applyBorder: true }),
    ...(numFmt !== was.numFmtId && { numFmtId: numFmt, applyNumberFormat: true }),
    ...(alignment && !isSameItem(alignment, was.alignment) && { alignment, applyAlignment: true }),
    ...(protection && { protection, applyProtection: true }),
  };
  return findOrAdd(context, "xf", xf, style);
}

/** The style that looks the same and names each part by itself, so that nothing comes from a named style any more. */
export function completeCellXf(context: InstructionContext, style: number): number {
  const { styleSheet } = context.model;
  const { fontId, fillId, borderId, numFmtId, alignment } = cellFormatOf(styleSheet, style);
  const parts = { fontId, fillId, borderId, numFmtId, alignment };
  const flags = { applyFont: true, applyFill: true, applyBorder: true, applyNumberFormat: true, applyAlignment: true };
  return findOrAdd(context, "xf", { ...xfOf(styleSheet, style), ...parts, ...flags }, style);
}

function xfOf({ cellXfs }: StyleSheetNode, style: number): XfNode {
  return cellXfs.xf[style] ?? cellXfs.xf[0] ?? {};
}
