import { type EditInstruction, mapContent, SheetOp, shiftsWholeRowsOrColumns } from "@zorvy/instructions";
import {
  type CellShift,
  containsSpan,
  fromSqref,
  lastRowOrColumn,
  rangeOf,
  ShiftAxis,
  spanLength,
  spanOf,
  toSqref,
  transformRangeForCellShift,
} from "@zorvy/ranges";

// Trails of `mapFields` with row and column numbers outside the cells of a sheet.

const LINES = {
  [ShiftAxis.Y]: /((from|to|clientData)\.|:)row$|\.(Row|rowBreaks\.brk\.id)$/,
  [ShiftAxis.X]: /((from|to|clientData)\.|:)col(umn)?$|\.(Column|colBreaks\.brk\.id)$/,
};
const RANGES = /(^|\.)(ref|sqref|(inputCells|cellWatch|singleXmlCell|cellSmartTags)\.r|activeCell)$/;
/** Ranges that include the name of their sheet, and don't belong to the element's own sheet. */
const SOURCES = /\.(worksheetSource|dataRef|rangeSet)\.ref$/;
/** The corners of a shape: columns, rows and offsets of the first and last cell. */
const CORNERS = /\.(clientData\.anchor|Anchor)$/;

/** Moves an element with its cells. Returns `undefined` if these were deleted. */
export function shiftElement(target: EditInstruction, shift: CellShift): EditInstruction | undefined {
  let isGone = false;
  const lineAfter = (line: number) => {
    if (!shiftsWholeRowsOrColumns(shift)) return line;
    const [first, last] = spanOf(shift.path, shift.md);
    if (line < first) return line;
    const count = spanLength([first, last]);
    return shift.t === SheetOp.InsertCells
      ? Math.min(line + count, lastRowOrColumn(shift.md))
      : Math.max(line - count, first);
  };
  const moved = mapContent(target, (_, value, trail) => {
    if (CORNERS.test(trail) && typeof value === "string") {
      const offset = shift.md === ShiftAxis.X ? 0 : 2;
      return value
        .split(",")
        .map((number, at) => (at % 4 === offset ? lineAfter(Number(number)) : Number(number)))
        .join(", ");
    }
    if (LINES[shift.md].test(trail) && /number|string/.test(typeof value)) {
      const line = Number(value);
      isGone ||=
        shift.t === SheetOp.DeleteCells &&
        /\.(clientData\.(row|column)|Row|Column)$/.test(trail) &&
        shiftsWholeRowsOrColumns(shift) &&
        containsSpan(spanOf(shift.path, shift.md), [line, line]);
      return typeof value === "string" ? `${lineAfter(line)}` : lineAfter(line);
    }
    const isList = Array.isArray(value) && value.every((ref) => typeof ref === "string");
    if (!(isList || typeof value === "string") || !RANGES.test(trail) || SOURCES.test(trail)) return value;
    const paths = fromSqref(value).map((range) => transformRangeForCellShift([shift.path[0], ...range], shift));
    const texts = toSqref(paths.flatMap((path) => (path ? [rangeOf(path)] : [])));
    isGone ||= paths.length > 0 && !texts.length;
    return isList ? texts : texts.join(" ");
  });
  return isGone ? undefined : moved;
}
