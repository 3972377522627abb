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
import { areEquivalentItems, FALLBACK_FONT, findOrAdd } from "./findOrAdd.ts";
import { formatCodeOf } from "./numberFormats.ts";

export type ColorNode = PartNode<"s:CT_Color">;
export type AlignmentNode = PartNode<"s:CT_CellAlignment">;
export type BorderNode = PartNode<"s:CT_Border">;

/** The format of a cell. A style is an index in the list of cell formats. */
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

/** The changes that a conditional format or a drop-down list applies to the format of a cell. */
export type FormatChange = PartNode<"s:CT_Dxf">;

/** The parts of a cell format to replace. */
export interface StyleChange {
  readonly font?: number;
  readonly fill?: number;
  readonly border?: number;
  readonly numFmt?: number;
  readonly alignment?: NodeRecord<AlignmentNode>;
  /** Whether the cell is locked, and its formula hidden, on a protected sheet. */
  readonly protection?: NodeRecord<PartNode<"s:CT_CellProtection">>;
  /** Whether an apostrophe marks the value as text. */
  readonly quotePrefix?: boolean;
}

/**
 * Returns the style of a cell. A cell without an entry has the style of its row, or else of its column. An entry
 * without a style has 0.
 */
export function styleAt(worksheet: WorksheetNode, row: number, col: number): number {
  const { sheetData } = worksheet;
  if (sheetData.kindAt(row, col) === CellKind.None) return inheritedStyleAt(worksheet, row, col);
  return sheetData.styleAt(row, col) ?? 0;
}

/** Returns the format of a cell, which doesn't need an entry in the file. */
export function cellFormatAt(model: SpreadsheetModel, [sheet, row, col]: CellPath): CellFormat {
  return cellFormatOf(model.styleSheet, styleAt(model.worksheet[sheet]!, row, col));
}

/**
 * Resolves a style. Many files omit the flags that say which parts of a format apply, so only `false` matters: this
 * part comes from the named style. Number formats always apply, as in other programs, because some programs always
 * write `false`. Invalid indexes result in the default.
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

/** The font of the default style, whose name depends on the language of the program that created the file. */
export const defaultCellFont = memoizeByObject(({ cellStyles, cellStyleXfs, fonts }: StyleSheetNode): FontNode => {
  const { cellStyle } = cellStyles;
  const style = cellStyle.find(({ builtinId }) => builtinId === 0) ?? cellStyle.find(({ name }) => name === "Normal");
  return { ...FALLBACK_FONT, ...(fonts.font[cellStyleXfs.xf[style?.xfId ?? -1]?.fontId ?? 0] ?? fonts.font[0]) };
});

/** Returns the style with some parts replaced. */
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
    ...(alignment && !areEquivalentItems(alignment, was.alignment) && { alignment, applyAlignment: true }),
    ...(protection && { protection, applyProtection: true }),
  };
  return findOrAdd(context, "xf", xf, style);
}

/** Returns an equal style that defines each part itself and no longer depends on a named style. */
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
