import { fromA1Text, limitRangeToGrid, type Range, RangeIndex } from "@zorvy/ranges";
import { derived, type WorksheetNode } from "@zorvy/workbook";

/** A merged range. */
export interface Merge {
  readonly ref: string;
  /** Without -1. Its first cell, the root, holds what the range shows. */
  readonly range: Range;
  /** Its place in the sheet's list. */
  readonly index: number;
}

const buildMergedCellsIndex = derived((list: WorksheetNode["mergeCells"]["mergeCell"]) => {
  const merges = list.flatMap(({ ref = "" }, index): Merge[] => {
    const range = fromA1Text(ref);
    return range ? [{ ref, range: limitRangeToGrid(range), index }] : [];
  });
  return new RangeIndex(merges.map((merge) => [merge.range, merge]));
});

/** The merged ranges of a sheet, by the cells that they cover. */
export function mergeIndexOf({ mergeCells }: WorksheetNode): RangeIndex<Merge> {
  return buildMergedCellsIndex(mergeCells.mergeCell);
}
