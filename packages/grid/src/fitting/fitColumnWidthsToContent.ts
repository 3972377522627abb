import { MAX_ROWS, type Span } from "@zorvy/ranges";
import {
  columnSpans,
  defaultCellFont,
  defaultColumnWidth,
  type InstructionContext,
  listViewOf,
  mergeIndexOf,
  setColumnWidth,
  styleAt,
  validationIndexOf,
} from "@zorvy/sheet-operations";
import { LIST_BUTTON_WIDTHS } from "../cells/placeListButton.ts";
import { CHIP_MARGINS, TEXT_PADDING } from "../cells/placeText.ts";
import { CellFormatResolver } from "../formats/CellFormatResolver.ts";
import { cellValueAt, wrapCellText } from "../formats/CellText.ts";
import { fontUnitsOf } from "../geometry/fontUnitsOf.ts";
import { columnWidthInPixels } from "../geometry/SheetGeometry.ts";

/** Padding on both sides, and the grid line. */
export const CELL_MARGINS = 2 * TEXT_PADDING + 1;
/** Additional width, because other programs measure text as slightly wider and would wrap the last character. */
export const SPARE_WIDTH = 2;
/** Additional width of a cell with a drop-down list. */
const LIST_MARGINS = { ...LIST_BUTTON_WIDTHS, chip: CHIP_MARGINS + LIST_BUTTON_WIDTHS.chip, text: 0 } as const;

/**
 * Makes columns as wide as their widest text, ignoring hidden rows and columns, and cells that are merged across
 * columns. A column without text keeps its width.
 */
export function fitColumnWidthsToContent(context: InstructionContext, sheet: number, [first, last]: Span): void {
  const { digitWidth } = fontUnitsOf(defaultCellFont(context.model.styleSheet));
  const worksheet = context.worksheet(sheet);
  const end = Math.min(last, worksheet.sheetData.usedArea?.[3] ?? -1);
  for (let col = first; col <= end; col++) {
    const { column } = columnSpans(worksheet, [col, col])[0]!;
    if (column?.hidden) continue;
    const width = columnWidthInPixels(column?.width ?? defaultColumnWidth(worksheet), digitWidth);
    const widest = widestText(context, sheet, col, width - CELL_MARGINS - SPARE_WIDTH);
    const fitted = Math.ceil(widest) + CELL_MARGINS + SPARE_WIDTH;
    if (widest > 0 && fitted !== width)
      setColumnWidth(context, sheet, [col, col], fitted / digitWidth, { isFitted: true });
  }
}

/** Returns the width of the widest text in pixels. Wrapped text is measured at the current width. */
function widestText(context: InstructionContext, sheet: number, col: number, space: number): number {
  const { model } = context;
  const worksheet = context.worksheet(sheet);
  const { sheetData } = worksheet;
  const resolver = CellFormatResolver.of(model);
  const merges = mergeIndexOf(worksheet);
  const hasMerges = merges.intersects([0, col, MAX_ROWS - 1, col]);
  const validations = validationIndexOf(worksheet);
  const hasValidations = validations.intersects([0, col, MAX_ROWS - 1, col]);
  const hidden = new Set<number>();
  sheetData.walkRows(0, MAX_ROWS - 1, (row, properties) => {
    if (properties.hidden) hidden.add(row);
  });
  let widest = 0;
  sheetData.walk([0, col, MAX_ROWS - 1, col], (row) => {
    const value = cellValueAt(model, worksheet, row, col);
    const merged = hasMerges ? merges.at(row, col) : undefined;
    if (value === undefined || value === "" || hidden.has(row) || (merged && merged.range[1] !== merged.range[3]))
      return;
    const format = resolver.resolve(styleAt(worksheet, row, col));
    const listView = listViewOf(hasValidations ? validations.search([row, col, row, col])[0]?.node : undefined);
    const margins = format.indent + (listView ? LIST_MARGINS[listView] : 0);
    // No character is wider than the font size, so most text of a long column needn't be measured.
    if (typeof value === "string" && value.length * format.font.size + margins <= widest) return;
    const text = resolver.textOf(format, value);
    const lines = format.wraps && !text.number ? wrapCellText(text, Math.max(space - margins, 1)) : [text.line];
    for (const line of lines) widest = Math.max(widest, line.width + margins);
  });
  return widest;
}
