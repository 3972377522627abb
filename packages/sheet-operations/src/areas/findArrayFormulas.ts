import { containsRange, fromA1Text, type Range, RangeIndex, type RangePath, rangeOf } from "@zorvy/ranges";
import { type Cells, type FormulaNode, memoizeByObject, type SpreadsheetModel } from "@zorvy/workbook";
import { isDynamicArrayMark } from "./dynamicArrayMetadata.ts";

/** A formula that fills a range: an array formula or a data table. */
export interface ArrayFormula {
  /** The cell that contains the formula. */
  readonly root: Range;
  readonly range: Range;
  /**
   * Whether the formula spills into as many cells as its result needs. Other arrays have a fixed range, which can only
   * be changed as a whole.
   */
  readonly isDynamic: boolean;
}

const filledRange = memoizeByObject(({ ref = "" }: FormulaNode) => fromA1Text(ref));

/** Memoized, so that looking up many single cells doesn't visit all arrays each time. */
const indexArrays = memoizeByObject((cells: Cells) => {
  const arrays: [Range, Omit<ArrayFormula, "isDynamic">][] = [];
  cells.walkArrayFormulas((row, col, formula) => {
    const root: Range = [row, col, row, col];
    const range = filledRange(formula) ?? root;
    arrays.push([range, { root, range }]);
  });
  return new RangeIndex(arrays);
});

/** Returns the arrays that intersect a range. */
export function findArrayFormulas(model: SpreadsheetModel, path: RangePath): ArrayFormula[] {
  const cells = model.worksheet[path[0]]?.sheetData;
  if (!cells) return [];
  return indexArrays(cells)
    .search(rangeOf(path))
    .map((array) => ({ ...array, isDynamic: isDynamicArrayMark(model, cells.cell(array.root[0], array.root[1])!.cm) }));
}

/** Whether a range contains some of the cells of an array with a fixed range, but not all. */
export function coversPartOfArray(model: SpreadsheetModel, path: RangePath): boolean {
  return findArrayFormulas(model, path).some(
    ({ range, isDynamic }) => !isDynamic && !containsRange(rangeOf(path), range),
  );
}
