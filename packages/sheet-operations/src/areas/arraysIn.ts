import { containsRange, fromA1Text, intersectRanges, type Range, type RangePath, rangeOf } from "@zorvy/ranges";
import { derived, type FormulaNode, type SpreadsheetModel } from "@zorvy/workbook";
import { isDynamicArrayMark } from "./dynamicArrayMetadata.ts";

/** A formula that fills a range: an array formula or a data table. */
export interface ArrayFormula {
  /** The cell that holds the formula. */
  readonly root: Range;
  readonly range: Range;
  /** It takes as many cells as its result needs. The others have a fixed range, which only changes as a whole. */
  readonly isDynamic: boolean;
}

const filledRange = derived(({ ref = "" }: FormulaNode) => fromA1Text(ref));

/** The arrays that meet a range. */
export function arraysIn(model: SpreadsheetModel, path: RangePath): ArrayFormula[] {
  const cells = model.worksheet[path[0]]?.sheetData;
  const area = rangeOf(path);
  const arrays: ArrayFormula[] = [];
  cells?.walkArrayFormulas((row, col, formula) => {
    const root: Range = [row, col, row, col];
    const range = filledRange(formula) ?? root;
    if (!intersectRanges(range, area)) return;
    arrays.push({ root, range, isDynamic: isDynamicArrayMark(model, cells.cell(row, col)!.cm) });
  });
  return arrays;
}

/** Whether a range holds some of the cells of an array with a fixed range, but not all. */
export function splitsArray(model: SpreadsheetModel, path: RangePath): boolean {
  return arraysIn(model, path).some(({ range, isDynamic }) => !isDynamic && !containsRange(rangeOf(path), range));
}
