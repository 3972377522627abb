import { containsRange, isSingleCell, limitRangeToGrid, type Range, type RangePath, rangeOf } from "@zorvy/ranges";
import type { SpreadsheetModel, WorksheetNode } from "@zorvy/workbook";
import { mergeIndexOf } from "../areas/mergeIndexOf.ts";
import { type BorderSides, bordersOf, EDGES, styleWithBorders } from "../borders/borderSides.ts";
import { buildBorderLayout } from "../borders/buildBorderLayout.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { unfilteredRows } from "../lines/filteredRows.ts";
import { styleAt } from "../styles/cellFormat.ts";
import { restyleRange } from "../styles/updateStyles.ts";
import type { PasteLayout } from "./PasteLayout.ts";

/**
 * Returns the merged ranges that are copied with the source: those that begin in it, or above it in filtered-out rows.
 */
export function collectMergedCellsToCopy(worksheet: WorksheetNode, layout: PasteLayout, isCut: boolean): Range[] {
  const index = mergeIndexOf(worksheet);
  const [[top], [left]] = [layout.rows.source.span, layout.cols.source.span];
  const beginsInside = ([row, col]: Range) =>
    col >= left && (row >= top || (!isCut && unfilteredRows(worksheet, [row, top - 1]).length === 0));
  return [...new Set(layout.sources.flatMap((range) => index.search(range)))]
    .map(({ range }) => range)
    .filter(beginsInside);
}

/**
 * If a single cell or merged range is copied into a merged range, returns that range, which stays merged and receives
 * the content.
 */
export function findReceivingMerge(model: SpreadsheetModel, srcPath: RangePath, dstPath: RangePath): Range | undefined {
  const around = (path: RangePath) => {
    const [top, left] = limitRangeToGrid(rangeOf(path));
    return mergeIndexOf(model.worksheet[path[0]]!).at(top, left)?.range ?? ([top, left, top, left] as const);
  };
  const [source, target] = [around(srcPath), around(dstPath)];
  const isOfOne = containsRange(source, rangeOf(srcPath)) && containsRange(target, rangeOf(dstPath));
  return isOfOne && !isSingleCell(target) ? target : undefined;
}

/** Returns the borders around a cell, or around its merged range. */
export function outerBordersAt(context: InstructionContext, sheet: number, row: number, col: number): BorderSides {
  const worksheet = context.worksheet(sheet);
  const [top, left, bottom, right] = mergeIndexOf(worksheet).at(row, col)?.range ?? [row, col, row, col];
  const at = (row: number, col: number) => bordersOf(context, styleAt(worksheet, row, col));
  return { ...at(top, left), bottom: at(bottom, left).bottom, right: at(top, right).right };
}

/** A merged cell of a pasted table, with its borders. */
export interface PastedMerge {
  readonly range: Range;
  readonly borderStyle: BorderSides;
}

/** Applies the style of each entry's first cell to its whole range, and its borders to the outer edges. */
export function applyPastedTableBorders(
  context: InstructionContext,
  sheet: number,
  entries: readonly PastedMerge[],
): void {
  for (const { range, borderStyle } of entries) {
    const style = styleAt(context.worksheet(sheet), range[0], range[1]);
    for (const area of buildBorderLayout(range)) {
      const inner = Object.fromEntries(EDGES.filter((edge) => !area.isOn[edge]).map((edge) => [edge, undefined]));
      restyleRange(context, [sheet, ...area.range], () =>
        styleWithBorders(context, style, { ...borderStyle, ...inner }),
      );
    }
  }
}
