export { cellText, columnName, fromA1Text, toA1Text } from "./a1Text.ts";
export { containsSpan, lastLine, lengthOf, otherAxis, ShiftAxis, type Span, spanOf, withSpan } from "./axes.ts";
export { iterateNeighbourTiles, type ProcessedArea } from "./iterateNeighbourTiles.ts";
export {
  type CellPath,
  containsCell,
  containsRange,
  intersectRanges,
  isOneCell,
  isWholeColumns,
  isWholeRows,
  limitRangeToGrid,
  MAX_COLUMNS,
  MAX_ROWS,
  openRange,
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
  subtractRanges,
  toSqref,
  uniteRanges,
} from "./rangeLists.ts";
export {
  type CellShift,
  type Move,
  movingArea,
  type RangeTransform,
  rangeTransformForCellShift,
  reverseShift,
  ShiftKind,
  tearsRange,
  transformForDeletedRows,
  transformRangeForCellShift,
  transformRangeForCut,
  transformRangeForLineMove,
} from "./transformRange.ts";
