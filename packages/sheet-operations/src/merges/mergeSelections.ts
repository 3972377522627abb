import { extractFormulaPaths, mapFormulaReferences, replaceReferenceRange } from "@zorvy/formulas";
import { formulaTextAt, hasContent, referenceTransformOf } from "@zorvy/instructions";
import {
  boundingRange,
  type CellPath,
  cellText,
  containsCell,
  containsRange,
  isSingleCell,
  limitRangeToGrid,
  MAX_ROWS,
  markWholeRowsAndColumns,
  type Range,
  RangeIndex,
  type RangePath,
  type RangeTransform,
  rangeOf,
  subtractRanges,
  toA1Text,
} from "@zorvy/ranges";
import { isEqual, ok, type Result } from "@zorvy/utils";
import { CellKind, CellStore, type Cells, type WorksheetNode } from "@zorvy/workbook";
import { findArrayFormulas } from "../areas/findArrayFormulas.ts";
import { mergeIndexOf } from "../areas/mergeIndexOf.ts";
import { intersectsTable } from "../areas/tablesAndPivotTablesOf.ts";
import { moveCommentsToMergeOrigin } from "../comments/commentsInRange.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { refuse } from "../context/refuse.ts";
import { writeCells } from "../context/writeCells.ts";
import { adjustReferences } from "../following/adjustReferences.ts";
import { rewriteEachFormula } from "../following/rewriteCellFormulas.ts";
import { styleWithAlignment } from "../formats/setAlignment.ts";
import { unfilteredRows } from "../lines/filteredRows.ts";
import { moveHyperlinksToMergeOrigin } from "../links/hyperlinks.ts";
import { styleAt } from "../styles/cellFormat.ts";
import { LOOKUP_FUNCTIONS } from "../tables/isTotal.ts";
import { mergeDataValidations } from "../validations/dataValidations.ts";
import { emptyCells } from "../values/emptyCells.ts";
import { styleMergedRange } from "./styleMergedRange.ts";
import { removeMerges } from "./unmergeCells.ts";

export interface MergeOptions {
  readonly alignCenter?: boolean;
  /** Whether each row is merged separately, and centred. */
  readonly across?: boolean;
}

/**
 * Merges each selection, including merged ranges that it intersects. The first cell keeps the first value. If other
 * values are lost, the result contains the original cell of the first value, so that the application can ask the user
 * before it commits the bundle.
 */
export function mergeSelections(
  context: InstructionContext,
  sheet: number,
  selections: readonly Range[],
  { alignCenter = false, across = false }: MergeOptions = {},
): Result<CellPath[], "selections-overlap" | "merge-in-table" | "part-of-array"> {
  const areas = selections.map((selection) => withMerges(context.worksheet(sheet), selection));
  const index = new RangeIndex(areas.map((area, at) => [area, at]));
  if (areas.some((area) => index.search(area).length > 1)) return refuse("selections-overlap");
  const ranges = areas
    .flatMap((area) => (across ? rowsOf(context.worksheet(sheet), area) : [area]))
    .filter((range) => !isSingleCell(range));
  if (!ranges.length) return ok([]);
  if (areas.some((area) => intersectsTable(context, [sheet, ...area]))) return refuse("merge-in-table");
  const arrays = areas.flatMap((area) => findArrayFormulas(context.model, [sheet, ...area]));
  if (arrays.some(({ range }) => !isSingleCell(range))) return refuse("part-of-array");

  for (const range of ranges) removeMerges(context, [sheet, ...range]);
  const values = ranges.map((range) => firstValues(context.worksheet(sheet).sheetData, range));
  followMovedValues(context, sheet, ranges, values);
  const keptOfSeveral: CellPath[] = [];
  for (const [at, range] of ranges.entries()) {
    const [root, second] = values[at]!;
    if (root && second) keptOfSeveral.push([sheet, root[0], root[1]]);
    buildMerge(context, sheet, range, root, alignCenter || across);
    moveHyperlinksToMergeOrigin(context, [sheet, ...range], root);
    moveCommentsToMergeOrigin(context, [sheet, ...range], root);
    if (!across) mergeDataValidations(context, [sheet, ...range], root);
  }
  return ok(keptOfSeveral);
}

function buildMerge(
  context: InstructionContext,
  sheet: number,
  range: Range,
  root: Range | undefined,
  alignCenter: boolean,
): void {
  const [top, left] = range;
  const [row, col] = root ?? range;
  const { sheetData } = context.worksheet(sheet);
  // A value that is already in the first cell isn't written again, because that would overwrite simultaneous changes of
  // other users.
  const stays = row === top && col === left;
  const cell = stays ? undefined : sheetData.cell(row, col);
  const text = cell?.f && readBeside(formulaTextAt(sheetData, row, col) ?? "", limitRangeToGrid(range));
  const f = cell?.f && { ...(cell.f.t !== "shared" && cell.f), v_: text! };
  const style = styleAt(context.worksheet(sheet), row, col);

  const emptied = stays ? subtractRanges([limitRangeToGrid(range)], [[top, left, top, left]]) : [range];
  for (const part of emptied) emptyCells(context, [sheet, ...part]);
  styleMergedRange(
    context,
    sheet,
    range,
    alignCenter ? styleWithAlignment(context, style, { horizontal: "center" }) : style,
  );
  if (cell) {
    const cells = new CellStore();
    const s = styleAt(context.worksheet(sheet), top, left);
    cells.setCell(top, left, { ...cell, s, f: f?.ref ? { ...f, ref: cellText(top, left) } : f });
    writeCells(context, sheet, cells);
  }
  context.append(["worksheet", sheet, "mergeCells", "mergeCell"], { ref: toA1Text(range) });
}

/**
 * Removes the merged cells from the references of a formula that moves into the first cell, where it would refer to
 * itself. All other merged cells are empty.
 */
function readBeside(formula: string, merged: Range): string {
  const [top, left, bottom, right] = merged;
  return mapFormulaReferences(formula, (reference) => {
    if (reference.kind !== "range" || reference.reference !== undefined) return reference;
    const path = limitRangeToGrid(reference.path);
    if (!containsCell(path, top, left)) return reference;
    const [rest, ...others] = subtractRanges([path], [merged]);
    return others.length ? reference : replaceReferenceRange(reference, rest ?? [bottom, right, bottom, right]);
  });
}

/**
 * Updates references to values that move to the first cell of a merged range. References to ranges are moved if all
 * their cells are merged in the same way, and a total of a single range is extended to the first cell. Extending
 * several ranges could make their sizes differ.
 */
function followMovedValues(
  context: InstructionContext,
  sheet: number,
  ranges: readonly Range[],
  values: readonly (readonly Range[])[],
): void {
  const moves = ranges.flatMap(([top, left], at): [Range, readonly [down: number, right: number]][] => {
    const [root] = values[at]!;
    return root && (root[0] !== top || root[1] !== left) ? [[root, [top - root[0], left - root[1]]]] : [];
  });
  if (!moves.length) return;
  const moved = new RangeIndex(moves.map((move) => [move[0], move]));
  const { sheetData } = context.worksheet(sheet);
  const movesIn = (path: RangePath) => (path[0] === sheet ? moved.search(rangeOf(path)) : []);
  const follow: RangeTransform = (path) => {
    const [first, ...others] = movesIn(path);
    if (!first || others.some(([, way]) => !isEqual(way, first[1]))) return path;
    const range = limitRangeToGrid(rangeOf(path));
    return subtractRanges([range], ranges).length ? path : [sheet, ...shifted(range, first[1])];
  };
  const grow: RangeTransform = (path) => {
    const targets = movesIn(path).map(([root, way]) => shifted(root, way));
    const range = limitRangeToGrid(rangeOf(path));
    const grown = boundingRange([range, ...targets])!;
    const hasOthers = subtractRanges([grown], [range]).some((part) => hasContent(sheetData, part));
    return !targets.length || hasOthers ? path : [sheet, ...markWholeRowsAndColumns(grown)];
  };
  adjustReferences(context, referenceTransformOf(context.model, follow));
  const taken = referenceTransformOf(context.model, grow);
  rewriteEachFormula(context, { reference: (old, [home]) => taken(old, home) }, sumsUpOneList);
}

function shifted([top, left, bottom, right]: Range, [down, along]: readonly [down: number, right: number]): Range {
  return [top + down, left + along, bottom + down, right + along];
}

function sumsUpOneList(formula: string): boolean {
  const ranges = extractFormulaPaths(formula).filter((reference) => reference.kind === "range" && !reference.isCell);
  return ranges.length === 1 && !LOOKUP_FUNCTIONS.test(formula);
}

function withMerges(worksheet: WorksheetNode, selection: Range): Range {
  const merges = mergeIndexOf(worksheet).search(selection);
  const grown = boundingRange([selection, ...merges.map(({ range }) => range)])!;
  return containsRange(selection, grown) ? grown : withMerges(worksheet, grown);
}

/** Returns the visible rows of a range. If whole columns are merged row by row, they end with the used range. */
function rowsOf(worksheet: WorksheetNode, [top, left, bottom, right]: Range): Range[] {
  const last = bottom === MAX_ROWS - 1 ? Math.max(top, worksheet.sheetData.usedArea?.[2] ?? top) : bottom;
  return unfilteredRows(worksheet, [top, last]).flatMap(([first, end]) =>
    Array.from({ length: end - first + 1 }, (_, at): Range => [first + at, left, first + at, right]),
  );
}

/** Returns the first two cells with a value or a formula, in reading order. */
function firstValues(cells: Cells, range: Range): Range[] {
  const found: Range[] = [];
  cells.walk(range, (row, col) => {
    if (cells.kindAt(row, col) !== CellKind.Blank || cells.formulaAt(row, col)) found.push([row, col, row, col]);
    return found.length === 2;
  });
  return found;
}
