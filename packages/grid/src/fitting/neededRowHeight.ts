import { pixelsToPoints } from "@zorvy/graphics";
import { columnRuns, defaultCellFont, defaultColumnWidth, mergeIndexOf, styleAt } from "@zorvy/sheet-operations";
import { sum } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { TEXT_PADDING } from "../cells/placeText.ts";
import { fontUnitsOf, ROW_PADDING } from "../geometry/fontUnitsOf.ts";
import { columnWidthInPixels } from "../geometry/SheetGeometry.ts";
import type { CellLook } from "../looks/CellLook.ts";
import { CellLooks } from "../looks/CellLooks.ts";
import { brokenLines, type CellText, cellValueAt } from "../looks/CellText.ts";

/**
 * Returns the height in points that the contents of a row need. Hidden columns and cells that are merged across rows
 * don't count. Cells that are merged across columns count as a single line, as in other programs. With `countsBlank`,
 * empty cells need a line of their font.
 */
export function neededRowHeight(model: SpreadsheetModel, sheet: number, row: number, countsBlank = false): number {
  const worksheet = model.worksheet[sheet]!;
  const looks = CellLooks.of(model);
  const { digitWidth } = fontUnitsOf(defaultCellFont(model.styleSheet));
  const widthOf = (col: number) => {
    const column = columnRuns(worksheet, [col, col])[0]?.column;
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
    const look = looks.get(styleAt(worksheet, row, col));
    // Most cells need exactly one line of their font, whatever their value.
    const isOneLine = !look.wraps && !look.rotation && !look.isStacked;
    if (isBlank || (typeof value !== "object" && (isOneLine || merged))) {
      height = Math.max(height, look.font.lineHeight);
      return;
    }
    const text = looks.textOf(look, value);
    height = Math.max(height, merged ? text.line.height : heightOf(look, text, width));
  });
  return height && pixelsToPoints(Math.round(height) + ROW_PADDING);
}

/** In pixels. The height of several lines is rounded up, but not that of a single line, as for rows without text. */
function heightOf(look: CellLook, text: CellText, width: number): number {
  const { line, runs } = text;
  if (look.isStacked) return Math.ceil(sum(runs.map((run) => [...run.text].length * run.font.lineHeight)));
  if (look.rotation) {
    const angle = (Math.abs(look.rotation) * Math.PI) / 180;
    return Math.ceil(line.width * Math.sin(angle) + line.height * Math.cos(angle));
  }
  if (!look.wraps || text.number) return line.height;
  const room = Math.max(width - 1 - 2 * TEXT_PADDING - look.indent, 1);
  const lines = brokenLines(text, room);
  const height = sum(lines.map((each) => each.height));
  return lines.length > 1 ? Math.ceil(height) : height;
}
