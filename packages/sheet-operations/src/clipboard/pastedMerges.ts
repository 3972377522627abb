import { containsRange, isOneCell, limitRangeToGrid, type Range, type RangePath, rangeOf } from "@zorvy/ranges";
import type { SpreadsheetModel, WorksheetNode } from "@zorvy/workbook";
import { mergeIndexOf } from "../areas/mergeIndexOf.ts";
import { type BorderSides, bordersOf, EDGES, styleWithBorders } from "../borders/borderSides.ts";
import { buildBorderLayout } from "../borders/buildBorderLayout.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { unfilteredRows } from "../lines/filteredRows.ts";
import { styleAt } from "../styles/cellFormat.ts";
import { restyleRange } from "../styles/updateStyles.ts";
import type { PasteLayout } from "./PasteLayout.ts";

/** The merged ranges that go with the source: those that begin in it, or above it in rows that a filter hides. */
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
 * Where one cell, or one merged range, is copied into a merged range: that range, which stays and takes the content.
 */
export function receivingMerge(model: SpreadsheetModel, srcPath: RangePath, dstPath: RangePath): Range | undefined {
  const around = (path: RangePath) => {
    const [top, left] = limitRangeToGrid(rangeOf(path));
    return mergeIndexOf(model.worksheet[path[0]]!).at(top, left)?.range ?? ([top, left, top, left] as const);
  };
  const [source, target] = [around(srcPath), around(dstPath)];
  const isOfOne = containsRange(source, rangeOf(srcPath)) && containsRange(target, rangeOf(dstPath));
  return isOfOne && !isOneCell(target) ? target : undefined;
}

/** The lines around a cell, or around the merged range that it is in. */
export function outlineAt(context: InstructionContext, sheet: number, row: number, col: number): BorderSides {
  const worksheet = context.worksheet(sheet);
  const [top, left, bottom, right] = mergeIndexOf(worksheet).at(row, col)?.range ?? [row, col, row, col];
  const at = (row: number, col: number) => bordersOf(context, styleAt(worksheet, row, col));
  return { ...at(top, left), bottom: at(bottom, left).bottom, right: at(top, right).right };
}

/** A cell of a pasted table that spans a rectangle, with the lines around it. */
export interface PastedTableEntry {
  readonly range: Range;
  readonly borderStyle: BorderSides;
}

/** Gives the cells of each entry the style of its first one, with those of its lines that run along their own sides. */
export function applyPastedTableBorders(
  context: InstructionContext,
  sheet: number,
  entries: readonly PastedTableEntry[],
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
