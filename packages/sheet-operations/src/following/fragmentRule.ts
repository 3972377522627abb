import { extractFormulaPaths, LOST_REFERENCE, shiftRuleFormula } from "@zorvy/formulas";
import { SheetOp } from "@zorvy/instructions";
import {
  boundingRange,
  intersectRanges,
  lastRowOrColumn,
  limitRangeToGrid,
  mergeRanges,
  type Range,
  type RangePath,
  rangeOf,
  ShiftAxis,
  type Span,
  spanLength,
  spanOf,
  withSpan,
} from "@zorvy/ranges";
import { groupBy, sum } from "@zorvy/utils";
import { adjustFormulaText, type CellMovement, type CellMovementChange } from "./ReferenceChange.ts";

/** Formulas that apply to all cells of some ranges, relative to the top left cell of all these ranges. */
export interface Fragment {
  readonly sheet: number;
  readonly ranges: readonly Range[];
  readonly formulas: readonly string[];
}

/** Cells that a change affects in the same way, at their new position, with their formulas relative to `cell`. */
interface Piece {
  readonly path: RangePath;
  readonly cell: readonly [row: number, col: number];
  readonly formulas: readonly string[];
}

/**
 * A rule that covers more cells isn't split for a few cells with other formulas, unless these refer to deleted cells.
 */
const MAX_CELLS = 1500;
/**
 * If a formula of a rule refers to deleted rows or columns by a relative reference, each cell of the rule refers to
 * another one of them and needs its own formula. The rule is only divided at this many deleted rows or columns.
 */
const MAX_LINES = 64;

/**
 * Adjusts a rule after cells have moved, so that each of its cells keeps its formulas. Returns an empty array, the rule
 * itself, or several fragments. The first fragment of a sheet is the largest without references to deleted cells. With
 * `staysWhole`, each sheet only gets one.
 */
export function fragmentRule(rule: Fragment, change: CellMovementChange, staysWhole: boolean): Fragment[] {
  const { sheet, ranges, formulas } = rule;
  const { cells } = change;
  const neighbour = neighbourOfInserted(ranges, cells);
  if (!cells.bounds.some((bound) => bound[0] === sheet) && !formulas.join().includes("!")) return [rule];
  const [top, left, bottom, right] = boundingRange(ranges)!;
  const pieces: Piece[] = [];
  let isChanged = false;
  for (const old of cutUp(rule, [top, left], cells)) {
    const [, row, col] = old;
    const [path, corner] = [cells.place(old), cells.place([sheet, row, col, row, col])];
    isChanged ||= path !== old;
    if (!path || !corner) continue;
    const before = formulas.map((formula) => shiftRuleFormula(formula, [top, left], [row, col]));
    const after = before.map((formula) => adjustFormulaText(change, formula, [sheet], path[0]));
    const paths = [path, ...insertedBeside(path, neighbour, cells)];
    isChanged ||= paths.length > 1 || after.some((formula, index) => formula !== before[index]);
    for (const path of paths) pieces.push({ path, cell: [corner[1], corner[2]], formulas: after });
  }
  if (!isChanged) return [rule];

  const isBroken = ([piece]: Piece[]) => piece!.formulas.join().includes(LOST_REFERENCE);
  const sizeOf = (group: Piece[]) => sum(group.map(({ path }) => cellCount(rangeOf(path))));
  const keyOf = ({ path, cell, formulas }: Piece) =>
    [path[0], ...formulas.map((formula) => shiftRuleFormula(formula, cell, [0, 0]))].join("\0");
  const groups = [...groupBy(pieces, keyOf).values()];
  groups.sort((a, b) => Number(isBroken(a)) - Number(isBroken(b)) || sizeOf(b) - sizeOf(a));
  const isLarge = cellCount([top, left, bottom, right]) > MAX_CELLS;
  const joined = groupBy(groups, (group) => (staysWhole || (isLarge && !isBroken(group)) ? group[0]!.path[0] : group));
  return [...joined.values()].map((group) => toFragment(group.flat()));
}

/** Joins pieces to a fragment with the formulas of the first one. */
function toFragment(pieces: readonly Piece[]): Fragment {
  const { path, cell, formulas } = pieces[0]!;
  const ranges = mergeRanges(pieces.map((piece) => rangeOf(piece.path)));
  const [top, left] = boundingRange(ranges)!;
  return { sheet: path[0], ranges, formulas: formulas.map((formula) => shiftRuleFormula(formula, cell, [top, left])) };
}

/**
 * Divides the ranges of a rule where a change separates neighbouring cells, or separates the cells that their formulas
 * refer to.
 */
function cutUp({ sheet, ranges, formulas }: Fragment, anchor: Piece["cell"], cells: CellMovement): RangePath[] {
  const references = formulas
    .flatMap((formula) => extractFormulaPaths(formula))
    .filter((reference) => reference.kind === "range");
  let paths = ranges.map((range): RangePath => [sheet, ...limitRangeToGrid(range)]);
  for (const [index, axis] of [ShiftAxis.Y, ShiftAxis.X].entries()) {
    const count = lastRowOrColumn(axis) + 1;
    const distances = references.flatMap(({ path, absMap }) =>
      [index, index + 2].filter((at) => path[at]! >= 0 && !absMap[at]).map((at) => path[at]! - anchor[index]!),
    );
    const edges = edgesOf(cells, axis, distances.some(Boolean));
    const lines = [...new Set([0, ...distances])].flatMap((distance) =>
      edges.map((edge) => (edge - distance + count) % count),
    );
    const sorted = [...new Set(lines)].sort((a, b) => a - b);
    paths = paths.flatMap((path) => spansBetween(spanOf(path, axis), sorted).map((span) => withSpan(path, axis, span)));
  }
  return paths;
}

/** Returns the first row or column of each span in which all cells move in the same way. */
function edgesOf({ bounds, shift }: CellMovement, axis: ShiftAxis, withDeletedLines: boolean): number[] {
  return bounds.flatMap((bound) => {
    const [start, end] = spanOf(bound, axis);
    if (end - start === lastRowOrColumn(axis)) return [];
    if (shift?.md !== axis) return [start, end + 1];
    if (shift.t === SheetOp.InsertCells) return [start];
    const length = withDeletedLines ? Math.min(end - start + 1, MAX_LINES) : 1;
    return [...Array.from({ length }, (_, offset) => start + offset), end + 1];
  });
}

function spansBetween([start, end]: Span, lines: readonly number[]): Span[] {
  const starts = [start, ...lines.filter((line) => line > start && line <= end)];
  return starts.map((first, index) => [first, (starts[index + 1] ?? end + 1) - 1]);
}

/**
 * Returns the row or column whose rules are extended to inserted cells. This is the one before them, or the one after
 * them if the rule begins there, for example directly below a header row.
 */
function neighbourOfInserted(ranges: readonly Range[], { pattern, next }: CellMovement): RangePath | undefined {
  const reachesPattern = pattern && ranges.some((range) => intersectRanges(range, rangeOf(pattern)));
  return reachesPattern ? pattern : (next ?? pattern);
}

/** Returns the inserted cells to which a rule extends from the cells of `path`. */
function insertedBeside(path: RangePath, neighbour: RangePath | undefined, { shift }: CellMovement): RangePath[] {
  const common = neighbour?.[0] === path[0] && intersectRanges(rangeOf(path), rangeOf(neighbour));
  return common && shift ? [withSpan([path[0], ...common], shift.md, spanOf(shift.path, shift.md))] : [];
}

function cellCount(range: Range): number {
  const [top, left, bottom, right] = limitRangeToGrid(range);
  return spanLength([top, bottom]) * spanLength([left, right]);
}
