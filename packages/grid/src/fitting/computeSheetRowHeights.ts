import { pixelsToPoints } from "@zorvy/graphics";
import { MAX_COLUMNS, type Span } from "@zorvy/ranges";
import { defaultCellFont, type RowMeasure } from "@zorvy/sheet-operations";
import type { Task } from "@zorvy/utils";
import { CellKind, type SpreadsheetModel } from "@zorvy/workbook";
import { CellFormatResolver } from "../formats/CellFormatResolver.ts";
import { fontUnitsOf, ROW_PADDING } from "../geometry/fontUnitsOf.ts";
import { defaultRowHeight, rowHeightInPixels } from "../geometry/SheetGeometry.ts";
import { neededRowHeight } from "./neededRowHeight.ts";

/**
 * In pixels. A row grows only if it needs more than this, because the height in the file was measured with the author's
 * fonts.
 */
const TOLERANCE = 3;
const SEARCHED_AT_ONCE = 500;
const MEASURED_AT_ONCE = 8;

/** Measures rows of a sheet, in one state of the workbook. */
export interface RowFitter extends RowMeasure {
  /** In pixels. `undefined` if the height in the file is sufficient or set by the user. */
  heightOf(row: number): number | undefined;
}

export function createRowFitter(model: SpreadsheetModel, sheet: number): RowFitter {
  const { sheetData, sheetFormatPr } = model.worksheet[sheet]!;
  const resolver = CellFormatResolver.of(model);
  const isFixed = sheetFormatPr?.customHeight;
  const usualHeight =
    defaultRowHeight(sheetFormatPr) || pixelsToPoints(fontUnitsOf(defaultCellFont(model.styleSheet)).rowHeight);
  const usual = rowHeightInPixels(usualHeight);
  const isGrowing: boolean[] = [];
  const isTall: boolean[] = [];
  const hasTallLetters = (style: number) => Math.round(resolver.resolve(style).font.lineHeight) + ROW_PADDING > usual;
  const canGrow = (style: number) => {
    const { wraps, rotation, isStacked } = resolver.resolve(style);
    return wraps || isStacked || rotation !== 0 || hasTallLetters(style);
  };
  return {
    usualHeight,
    // After an edit, an empty cell also needs a line of its font. When a file is opened, it doesn't.
    neededHeight: (row) => neededRowHeight(model, sheet, row, true),
    mayGrow(row, col) {
      const kind = sheetData.kindAt(row, col);
      const style = sheetData.styleAt(row, col) ?? 0;
      if (kind <= CellKind.Blank) return (isTall[style] ??= hasTallLetters(style));
      if ((isGrowing[style] ??= canGrow(style))) return true;
      if (kind === CellKind.InlineString) return true;
      return kind === CellKind.SharedString && typeof model.sst.si.at(sheetData.numberAt(row, col)) === "object";
    },
    heightOf(row) {
      const { ht, hidden, customHeight } = sheetData.rowProperties(row) ?? {};
      if (hidden || customHeight || (isFixed && ht === undefined)) return undefined;
      const needed = rowHeightInPixels(neededRowHeight(model, sheet, row));
      return needed > (ht === undefined ? usual : rowHeightInPixels(ht) + TOLERANCE) ? needed : undefined;
    },
  };
}

/** Returns the rows that are too low in the file for their contents, with the heights that they need in pixels. */
export function* computeSheetRowHeights(
  model: SpreadsheetModel,
  sheet: number,
  [first, last]: Span,
): Task<Map<number, number>> {
  const heights = new Map<number, number>();
  const { mayGrow, heightOf } = createRowFitter(model, sheet);
  for (let top = first; top <= last; top += SEARCHED_AT_ONCE) {
    const rows = new Set<number>();
    const area = [top, 0, Math.min(top + SEARCHED_AT_ONCE - 1, last), MAX_COLUMNS - 1] as const;
    const noteRow = (row: number, col: number) => {
      if (!rows.has(row) && mayGrow(row, col)) rows.add(row);
    };
    model.worksheet[sheet]!.sheetData.walk(area, noteRow, { byColumns: true });
    yield;
    let count = 0;
    for (const row of rows) {
      const height = heightOf(row);
      if (height) heights.set(row, height);
      if (++count % MEASURED_AT_ONCE === 0) yield;
    }
  }
  return heights;
}
