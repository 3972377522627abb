import { pixelsToPoints } from "@zorvy/graphics";
import { columnSpans, defaultCellFont, defaultColumnWidth, mergeIndexOf, styleAt } from "@zorvy/sheet-operations";
import { sum } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { TEXT_PADDING } from "../cells/placeText.ts";
import { CellFormatResolver } from "../formats/CellFormatResolver.ts";
import { type CellText, cellValueAt, wrapCellText } from "../formats/CellText.ts";
import type { ResolvedCellFormat } from "../formats/ResolvedCellFormat.ts";
import { fontUnitsOf, ROW_PADDING } from "../geometry/fontUnitsOf.ts";
import { columnWidthInPixels } from "../geometry/SheetGeometry.ts";

/**
 * Returns the height in points that the contents of a row need. Hidden columns and cells that are merged across rows
 * don't count. Cells that are merged across columns count as a single line, as in other programs. With `countsBlank`,
 * empty cells need a line of their font.
 */
export function neededRowHeight(model: SpreadsheetModel, sheet: number, row: number, countsBlank = false): number {
  const worksheet = model.worksheet[sheet]!;
  const resolver = CellFormatResolver.of(model);
  const { digitWidth } = fontUnitsOf(defaultCellFont(model.styleSheet));
  const widthOf = (col: number) => {
    const column = columnSpans(worksheet, [col, col])[0]?.column;
    return column?.hidden ? 0 : columnWidthInPixels(column?.width ?? defaultColumnWidth(worksheet), digitWidth);
  };
  const merges = mergeIndexOf(worksheet);
  let height = 0;
  worksheet.sheetData.walk([row, -1, row, -1], (_, col) => {
    const value = cellValueAt(model, worksheet, row, col);
    const width = widthOf(col);
    const merged = merges.at(row, col)?.range;
    const isBlank = value === undefined || value === "";
    if (!width || (merged && merged[0] < merged[2]) || (isBlank && (merged || !countsBlank))) return;
    const format = resolver.resolve(styleAt(worksheet, row, col));
    // Most cells need exactly one line of their font, whatever their value.
    const isOneLine = !format.wraps && !format.rotation && !format.isStacked;
    if (isBlank || (typeof value !== "object" && (isOneLine || merged))) {
      height = Math.max(height, format.font.lineHeight);
      return;
    }
    const text = resolver.textOf(format, value);
    height = Math.max(height, merged ? text.line.height : heightOf(format, text, width));
  });
  return height && pixelsToPoints(Math.round(height) + ROW_PADDING);
}

/** In pixels. The height of several lines is rounded up, but not that of a single line, as for rows without text. */
function heightOf(format: ResolvedCellFormat, text: CellText, width: number): number {
  const { line, runs } = text;
  if (format.isStacked) return Math.ceil(sum(runs.map((run) => [...run.text].length * run.font.lineHeight)));
  if (format.rotation) {
    const angle = (Math.abs(format.rotation) * Math.PI) / 180;
    return Math.ceil(line.width * Math.sin(angle) + line.height * Math.cos(angle));
  }
  if (!format.wraps || text.number) return line.height;
  const space = Math.max(width - 1 - 2 * TEXT_PADDING - format.indent, 1);
  const lines = wrapCellText(text, space);
  const height = sum(lines.map((each) => each.height));
  return lines.length > 1 ? Math.ceil(height) : height;
}
