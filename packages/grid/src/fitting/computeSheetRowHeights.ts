import { pixelsToPoints } from "@zorvy/graphics";
import { MAX_COLUMNS, type Span } from "@zorvy/ranges";
import { defaultCellFont, type RowMeasure } from "@zorvy/sheet-operations";
import type { Task } from "@zorvy/utils";
import { CellKind, type SpreadsheetModel } from "@zorvy/workbook";
import { fontUnitsOf, ROW_PADDING } from "../geometry/fontUnitsOf.ts";
import { defaultRowHeight, rowHeightInPixels } from "../geometry/SheetGeometry.ts";
import { CellLooks } from "../looks/CellLooks.ts";
import { neededRowHeight } from "./neededRowHeight.ts";

/** A height in a file was measured in the author's fonts. So few pixels more are no reason to change it. */
const TOLERANCE = 3;
const SEARCHED_AT_ONCE = 500;
const MEASURED_AT_ONCE = 8;

/** Tells how high rows are that need more than they have by their file. It holds for this state of the workbook. */
export interface RowFitter extends RowMeasure {
  /** In pixels. Nothing for a row that has what it needs, or whose height the user has chosen. */
  heightOf(row: number): number | undefined;
}

export function rowFitter(model: SpreadsheetModel, sheet: number): RowFitter {
  const { sheetData, sheetFormatPr } = model.worksheet[sheet]!;
  const looks = CellLooks.of(model);
  const isFixed = sheetFormatPr?.customHeight;
  const usualHeight =
    defaultRowHeight(sheetFormatPr) || pixelsToPoints(fontUnitsOf(defaultCellFont(model.styleSheet)).rowHeight);
  const usual = rowHeightInPixels(usualHeight);
  const isGrowing: boolean[] = [];
  const isTall: boolean[] = [];
  const hasTallLetters = (style: number) => Math.round(looks.get(style).font.lineHeight) + ROW_PADDING > usual;
  const canGrow = (style: number) => {
    const { wraps, rotation, isStacked } = looks.get(style);
    return wraps || isStacked || rotation !== 0 || hasTallLetters(style);
  };
  return {
    usualHeight,
    // A blank cell gets its line with a change, before anything is typed there. Files may say otherwise.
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

/** The heights in pixels of those of some rows that need more than they have by their file. */
export function* computeSheetRowHeights(
  model: SpreadsheetModel,
  sheet: number,
  [first, last]: Span,
): Task<Map<number, number>> {
  const heights = new Map<number, number>();
  const { mayGrow, heightOf } = rowFitter(model, sheet);
  for (let top = first; top <= last; top += SEARCHED_AT_ONCE) {
    const rows = new Set<number>();
    const area = [top, 0, Math.min(top + SEARCHED_AT_ONCE - 1, last), MAX_COLUMNS - 1] as const;
    const look = (row: number, col: number) => {
      if (!rows.has(row) && mayGrow(row, col)) rows.add(row);
    };
    model.worksheet[sheet]!.sheetData.walk(area, look, { byColumns: true });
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
