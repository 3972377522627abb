export { cellText, columnName, fromA1Text, toA1Text } from "./a1Text.ts";
export {
  containsSpan,
  lastRowOrColumn,
  otherAxis,
  ShiftAxis,
  type Span,
  spanLength,
  spanOf,
  withSpan,
} from "./axes.ts";
export { iterateNeighbourTiles, type ProcessedArea } from "./iterateNeighbourTiles.ts";
export {
  type CellPath,
  containsCell,
  containsRange,
  intersectRanges,
  isSingleCell,
  isWholeColumns,
  isWholeRows,
  limitRangeToGrid,
  MAX_COLUMNS,
  MAX_ROWS,
  markWholeRowsAndColumns,
  type Range,
  type RangePath,
  rangeOf,
  WHOLE_SHEET,
} from "./Range.ts";
export { RangeIndex } from "./RangeIndex.ts";
export {
  boundingRange,
  fromSqref,
  groupPathsBySheet,
  groupPathsBySheetDeferred,
  mergeRanges,
  subtractRanges,
  toSqref,
} from "./rangeLists.ts";
export {
  type CellShift,
  type Move,
  type RangeTransform,
  rangeTransformForCellShift,
  reverseShift,
  ShiftKind,
  shiftedRange,
  splitsRange,
  transformForDeletedRows,
  transformRangeForCellShift,
  transformRangeForCut,
  transformRangeForLineMove,
} from "./transformRange.ts";
