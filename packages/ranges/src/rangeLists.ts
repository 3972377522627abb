import { groupBy, runToEnd, type Task } from "@zorvy/utils";
import { fromA1Text, toA1Text } from "./a1Text.ts";
import {
  intersectRanges,
  limitRangeToGrid,
  markWholeRowsAndColumns,
  type Range,
  type RangePath,
  rangeOf,
} from "./Range.ts";
import { RangeIndex } from "./RangeIndex.ts";

/**
 * Returns the cells of several ranges as rectangles that don't overlap, with neighbours merged, sorted by their top
 * left corners.
 */
export function mergeRanges(ranges: readonly Range[]): Range[] {
  return runToEnd(uniteRangesDeferred(ranges, Infinity));
}

/** Pauses after every `step` steps. */
function* uniteRangesDeferred(ranges: readonly Range[], step: number): Task<Range[]> {
  const taken = new RangeIndex<Range>();
  const pieces: Range[] = [];
  // Merging first reduces thousands of adjacent ranges, such as merged cells, to a few.
  const joined = yield* joinNeighbours(ranges.map(limitRangeToGrid), step);
  for (const [index, range] of joined.sort(compareRanges).entries()) {
    if (index % step === step - 1) yield;
    for (const piece of taken.search(range).reduce(cutOut, [range])) {
      taken.add(piece, piece);
      pieces.push(piece);
    }
  }
  return (yield* joinNeighbours(pieces, step)).sort(compareRanges).map(markWholeRowsAndColumns);
}

/** Merges the ranges of each sheet, like `mergeRanges`, in the order in which the sheets first occur. */
export function groupPathsBySheet(paths: readonly RangePath[]): RangePath[] {
  return runToEnd(groupPathsBySheetDeferred(paths, Infinity));
}

/** Like `groupPathsBySheet`, but pauses after every `step` steps, for lists that would block a page. */
export function* groupPathsBySheetDeferred(paths: readonly RangePath[], step = 1000): Task<RangePath[]> {
  const united: RangePath[] = [];
  for (const [sheet, group] of groupBy(paths, ([sheet]) => sheet)) {
    for (const range of yield* uniteRangesDeferred(group.map(rangeOf), step)) united.push([sheet, ...range]);
  }
  return united;
}

/** Returns the cells of `ranges` that aren't in `removed`. An unaffected range stays the same object. */
export function subtractRanges(ranges: readonly Range[], removed: readonly Range[]): Range[] {
  const index = new RangeIndex(removed.map((range) => [range, range]));
  return ranges.flatMap((range) => {
    const holes = index.search(range);
    return holes.length ? holes.reduce(cutOut, [limitRangeToGrid(range)]).map(markWholeRowsAndColumns) : [range];
  });
}

/** Returns the smallest range that contains all `ranges`, without -1, or `undefined` if there are none. */
export function boundingRange(ranges: readonly Range[]): Range | undefined {
  return ranges.length ? ranges.map(limitRangeToGrid).reduce(span) : undefined;
}

/**
 * Parses a list of ranges in the form of files, "A1:B2 D4". Ignores invalid ranges, and gives whole rows and columns
 * -1.
 */
export function fromSqref(sqref: string | readonly string[] = []): Range[] {
  const texts = typeof sqref === "string" ? sqref.split(/\s+/) : sqref;
  return texts.flatMap((text) => [fromA1Text(text)].filter((range) => !!range).map(markWholeRowsAndColumns));
}

/** Formats ranges for a file's list. Files need both corners of whole rows and columns, too. */
export function toSqref(ranges: readonly Range[]): string[] {
  return ranges.map((range) => toA1Text(limitRangeToGrid(range)));
}

function compareRanges(a: Range, b: Range): number {
  return a[0] - b[0] || a[1] - b[1] || a[2] - b[2] || a[3] - b[3];
}

function span(a: Range, b: Range): Range {
  return [Math.min(a[0], b[0]), Math.min(a[1], b[1]), Math.max(a[2], b[2]), Math.max(a[3], b[3])];
}

/** Splits each piece into the parts above, left, right and below the hole. */
function cutOut(pieces: Range[], hole: Range): Range[] {
  return pieces.flatMap((piece) => {
    const common = intersectRanges(piece, hole);
    if (!common) return [piece];
    const [top, left, bottom, right] = piece;
    const around: Range[] = [
      [top, left, common[0] - 1, right],
      [common[0], left, common[2], common[1] - 1],
      [common[0], common[3] + 1, common[2], right],
      [common[2] + 1, left, bottom, right],
    ];
    return around.filter((rest) => rest[0] <= rest[2] && rest[1] <= rest[3]);
  });
}

function* joinNeighbours(pieces: Range[], step: number): Task<Range[]> {
  const joined = yield* joinAlong(yield* joinAlong(pieces, 1, step), 0, step);
  return joined.length < pieces.length ? yield* joinNeighbours(joined, step) : joined;
}

/** Merges pieces that share a whole side: neighbours below each other (0) or next to each other (1). */
function* joinAlong(pieces: Range[], axis: 0 | 1, step: number): Task<Range[]> {
  const [end, sideStart, sideEnd] = axis ? ([3, 0, 2] as const) : ([2, 1, 3] as const);
  const compareSides = (a: Range, b: Range) => a[sideStart] - b[sideStart] || a[sideEnd] - b[sideEnd];
  const joined: Range[] = [];
  const sorted = pieces.toSorted((a, b) => compareSides(a, b) || a[axis] - b[axis]);
  for (const [index, piece] of sorted.entries()) {
    if (index % step === step - 1) yield;
    const last = joined.at(-1);
    if (last && !compareSides(last, piece) && last[end] + 1 === piece[axis])
      joined[joined.length - 1] = span(last, piece);
    else joined.push(piece);
  }
  return joined;
}
