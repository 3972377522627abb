import { type Properties, SheetOp } from "@zorvy/instructions";
import { countLeading, isEqual } from "@zorvy/utils";
import type { ColumnNode, WorksheetNode } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";

/** Rows or columns that follow each other, with both ends in it. */
export type Run = readonly [first: number, last: number];

/** Columns that share a record, or have none. */
export interface ColumnRun {
  readonly first: number;
  readonly last: number;
  readonly column: ColumnNode | undefined;
}

/** The record that a column has, alone or with its neighbours. */
export function columnAt({ cols }: WorksheetNode, col: number): ColumnNode | undefined {
  const column = cols.col[countLeading(cols.col, ({ min = 0 }) => min <= col + 1) - 1];
  return column && (column.max ?? 0) > col ? column : undefined;
}

/** All columns from the first to the last, in order. */
export function columnRuns({ cols }: WorksheetNode, [first, last]: Run): ColumnRun[] {
  const runs: ColumnRun[] = [];
  let next = first;
  const reach = (end: number, column?: ColumnNode) => {
    if (end < next || next > last) return;
    runs.push({ first: next, last: Math.min(end, last), column });
    next = end + 1;
  };
  for (const column of cols.col) {
    reach((column.min ?? 0) - 2);
    reach((column.max ?? 0) - 1, column);
  }
  reach(last);
  return runs;
}

/** The width of a column that has none of its own, in digits of the default font as all widths are. */
export function defaultColumnWidth({ sheetFormatPr }: WorksheetNode): number {
  // So many digits of 7 pixels with their margins, rounded up to 8 pixels and then down to a 256th of a digit.
  const pixels = Math.ceil(((sheetFormatPr?.baseColWidth ?? 8) * 7 + 5) / 8) * 8;
  return sheetFormatPr?.defaultColWidth ?? Math.trunc((pixels / 7) * 256) / 256;
}

/** Adds lines behind runs that are in order. */
export function extendRuns(runs: Run[], first: number, last = first): void {
  const before = runs.at(-1);
  if (before && first <= before[1] + 1) runs[runs.length - 1] = [before[0], Math.max(last, before[1])];
  else runs.push([first, last]);
}

/** What is left of a run without others, which are in order. */
export function runsWithout([first, last]: Run, removed: readonly Run[]): Run[] {
  const runs: Run[] = [];
  let next = first;
  for (const [start, end] of removed) {
    if (start > next && next <= last) runs.push([next, Math.min(start - 1, last)]);
    next = Math.max(next, end + 1);
  }
  return next <= last ? [...runs, [next, last]] : runs;
}

/** Sets on each column or row what `propsOf` returns for it, with one instruction for neighbours that get the same. */
export function updateLines(
  context: InstructionContext,
  t: typeof SheetOp.UpdateColumns | typeof SheetOp.UpdateRows,
  sheet: number,
  [first, last]: Run,
  propsOf: (line: number) => Properties | undefined,
): void {
  let start = first;
  let props: Properties | undefined;
  for (let line = first; line <= last + 1; line++) {
    const next = line > last ? undefined : propsOf(line);
    if (isEqual(next, props)) continue;
    if (props)
      context.add({
        t,
        path: t === SheetOp.UpdateColumns ? [sheet, -1, start, -1, line - 1] : [sheet, start, -1, line - 1, -1],
        props,
      });
    [start, props] = [line, next];
  }
}
