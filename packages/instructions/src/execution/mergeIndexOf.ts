import { fromA1Text, limitRangeToGrid, type Range, RangeIndex } from "@zorvy/ranges";
import { memoizeByObject, type WorksheetNode } from "@zorvy/workbook";

/** A merged range. */
export interface MergedRange {
  readonly ref: string;
  /** Without -1 for whole rows and columns. Its first cell contains the value of the merged range. */
  readonly range: Range;
  /** Its index in the sheet's list. */
  readonly index: number;
}

const buildMergedCellsIndex = memoizeByObject((list: WorksheetNode["mergeCells"]["mergeCell"]) => {
  const merges = list.flatMap(({ ref = "" }, index): MergedRange[] => {
    const range = fromA1Text(ref);
    return range ? [{ ref, range: limitRangeToGrid(range), index }] : [];
  });
  return new RangeIndex(merges.map((merge) => [merge.range, merge]));
});

/** Returns an index of a sheet's merged ranges by their cells. */
export function mergeIndexOf({ mergeCells }: WorksheetNode): RangeIndex<MergedRange> {
  return buildMergedCellsIndex(mergeCells.mergeCell);
}
