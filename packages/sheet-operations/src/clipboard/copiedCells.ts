import { extractFormulaPaths, shiftFormulaRelative } from "@zorvy/formulas";
import { formulaTextAt } from "@zorvy/instructions";
import { type CellPath, cellText, type Range, RangeIndex, rangeOf, toA1Text } from "@zorvy/ranges";
import { CellKind, type CellNode, CellStore, type Cells, type WorksheetNode } from "@zorvy/workbook";
import { type ArrayFormula, findArrayFormulas } from "../areas/findArrayFormulas.ts";
import { tableNameAt } from "../areas/tablesAndPivotTablesOf.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { findOrAdd } from "../styles/findOrAdd.ts";
import type { PasteLayout } from "./PasteLayout.ts";

type Place = readonly [row: number, col: number];

/** Returns the text of a formula for the cell where it is pasted. */
export type FormulaAdjuster = (text: string, from: Place, to: CellPath) => string;

/** Creates the cell for a target position. */
type CellMaker = (place: Place) => CellNode;

/**
 * Returns the cells of the source that aren't empty, at their target positions. Formulas of a copy are adjusted and
 * have no result yet. If hidden rows between a cell and those that it reads are left out, the value is copied instead.
 * Formulas of a cut are only adjusted by its instruction.
 */
export function copiedCells(
  context: InstructionContext,
  layout: PasteLayout,
  source: Cells,
  isCut: boolean,
  adjustFormula: FormulaAdjuster = (text, from, [, ...to]) => shiftFormulaRelative(text, from, to),
): CellStore {
  const arrays = new RangeIndex(findArrayFormulas(context.model, layout.srcPath).map((array) => [array.range, array]));
  const hasArrays = arrays.intersects(rangeOf(layout.srcPath));

  const makerOf = (from: Place): CellMaker => {
    const { spillRoot, ...cell } = source.cell(...from)!;
    const array = hasArrays ? arrays.at(...from) : undefined;
    if (cell.f) return formulaMaker(cell, from, array);
    if (!array || !layout.holds(array.root)) return () => cell;
    // Calculation fills the other cells of a copied array.
    if (!isCut && array.isDynamic) return () => ({ s: cell.s });
    if (!spillRoot) return () => cell;
    return ([row, col]) => ({
      ...cell,
      spillRoot: cellText(array.root[0] + row - from[0], array.root[1] + col - from[1]),
    });
  };

  /** Whether a formula that reads the current row of its table can still do so at the target. */
  const isInSameTable = (text: string, from: Place, to: Place): boolean =>
    !text.includes("#This Row") ||
    (layout.srcSheet === layout.dstSheet &&
      tableNameAt(context, [layout.srcSheet, ...from]) === tableNameAt(context, [layout.dstSheet, ...to]));

  const formulaMaker = (cell: CellNode, from: Place, array: ArrayFormula | undefined): CellMaker => {
    const { t, si, ref, ...single } = cell.f!;
    const text = formulaTextAt(source, ...from)!;
    if (isCut || single.validation_ === false)
      return () => (t === "shared" ? { ...cell, f: { ...single, v_: text } } : cell);
    // The formula of a data table can't be copied.
    if (t === "dataTable" || !text) return () => ({ ...cell, f: undefined });
    const { s, cm, ph, potentialImplicitIntersection } = cell;
    const { aiSpill, inputSignature, ...formula } = single;
    const format = { s, cm, ph, potentialImplicitIntersection };
    // An AI response costs a request, so it is copied to a cell with the same formula.
    const keepsAnswer = (copied: string) => cell.ai && copied === text && layout.srcSheet === layout.dstSheet;
    const maySuffer = layout.hasGaps && !array && source.kindAt(...from) > CellKind.Blank;
    return (place) => {
      if (maySuffer && !(readsAlike(layout, text, from[0], place[0]) && isInSameTable(text, from, place)))
        return { ...toValueCell(context, source, ...from), s };
      const copied = adjustFormula(text, from, [layout.dstSheet, ...place]);
      return {
        ...(keepsAnswer(copied) ? cell : format),
        ...(cell.aiUuid && { aiUuid: context.host.newId() }),
        f: {
          ...(keepsAnswer(copied) ? single : formula),
          v_: copied,
          ...(array && { t, ref: toA1Text(filledRange(layout, array, place)) }),
        },
      };
    };
  };

  const cells = new CellStore();
  let [lastCol, cols] = [-1, [] as number[]];
  const copy = (row: number, col: number) => {
    if (source.isFormatOnlyAt(row, col)) return;
    if (col !== lastCol) [lastCol, cols] = [col, layout.cols.targetsOf(col)];
    const [make, rows] = [makerOf([row, col]), layout.rows.targetsOf(row)];
    for (const across of cols) for (const down of rows) cells.setCell(down, across, make([down, across]));
  };
  for (const range of layout.sources) source.walk(range, copy, { byColumns: true });
  return cells;
}

/**
 * Returns the displayed value of a cell, without its formula. Text becomes a shared string. Returns `undefined` for an
 * empty cell.
 */
export function toValueCell(context: InstructionContext, cells: Cells, row: number, col: number): CellNode | undefined {
  const kind = cells.kindAt(row, col);
  if (kind <= CellKind.Blank) return undefined;
  const { t, v, is } = cells.cell(row, col)!;
  // An invalid formula is shown as it was typed, so its value is text and not an error.
  const isText = kind === CellKind.Text || cells.formulaAt(row, col)?.validation_ === false;
  return isText ? { t: "s", v: { v_: `${findOrAdd(context, "si", v?.v_ ?? "")}` } } : { t, v, is };
}

/** Whether the cells that a formula refers to are at the same distance from its copy as from the original. */
function readsAlike({ rows, srcSheet, dstSheet }: PasteLayout, text: string, row: number, to: number): boolean {
  const { source, target } = rows;
  const [first, last] = source.span;
  const place = target.countBefore(to) - source.countBefore(row);
  const isTogether = (from: number, end: number) => {
    const [start, stop] = [Math.max(from, first), Math.min(end, last)];
    const lands = (line: number) => {
      const index = place + source.countBefore(line);
      return index >= 0 && index < target.count && target.at(index) - to === line - row;
    };
    return source.has([start, stop]) && lands(start) && lands(stop);
  };
  return extractFormulaPaths(text).every((reference) => {
    if (reference.kind !== "range") return true;
    const { path, absMap } = reference;
    // "$A$1" still refers to the same cell on its sheet.
    const isFixed = absMap.every(Boolean) && (srcSheet === dstSheet || reference.reference !== undefined);
    const lines = [path[0], path[2]].filter((line) => line >= 0);
    const isRelative = !absMap[0] || !absMap[2];
    if (!lines.length || isFixed || (!isRelative && lines.every((line) => line < first || line > last))) return true;
    // Absolute references, and those to other sheets, must also be where a copy without gaps would have them.
    const standsStill = absMap[0] || absMap[2] || reference.reference !== undefined;
    const others = standsStill ? [row, first] : [row];
    return isTogether(Math.min(...lines, ...others), Math.max(...lines, ...others));
  });
}

/**
 * Returns the range of a copied array. It keeps its fixed range if it is pasted completely and without gaps. Otherwise
 * it is a single cell.
 */
function filledRange(layout: PasteLayout, { range, isDynamic }: ArrayFormula, [row, col]: Place): Range {
  const moved: Range = [row, col, row + range[2] - range[0], col + range[3] - range[1]];
  const isWhole = !isDynamic && layout.holds(range) && layout.fills(moved);
  return isWhole ? moved : [row, col, row, col];
}

/**
 * Returns the cells of a sheet for copying. If the first cell of a merged range is filtered out, its content is moved
 * to the first copied cell.
 */
export function withMergedContents({ sheetData }: WorksheetNode, layout: PasteLayout, merges: readonly Range[]): Cells {
  const cells = CellStore.fork(sheetData);
  for (const [top, left] of merges) {
    const row = layout.rows.source.at(layout.rows.source.countBefore(top));
    const root = row > top && sheetData.cell(top, left);
    if (!root || sheetData.kindAt(row, left) > CellKind.Blank) continue;
    const text = formulaTextAt(sheetData, top, left);
    cells.setCell(row, left, {
      ...root,
      f: text ? { v_: shiftFormulaRelative(text, [top, left], [row, left]) } : undefined,
    });
  }
  return cells;
}
