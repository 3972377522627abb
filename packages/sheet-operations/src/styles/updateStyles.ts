import { SheetOp } from "@zorvy/instructions";
import {
  containsCell,
  containsRange,
  groupPathsBySheet,
  limitRangeToGrid,
  MAX_COLUMNS,
  MAX_ROWS,
  type Range,
  type RangePath,
  rangeOf,
  type Span,
} from "@zorvy/ranges";
import { sum, VError } from "@zorvy/utils";
import { CellKind, CellStore, inheritedStyleAt, rowStyleOf } from "@zorvy/workbook";
import { mergeIndexOf } from "../areas/mergeIndexOf.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { type ColumnSpan, columnSpans, defaultColumnWidth } from "../lines/columns.ts";
import { formattableRows } from "../lines/filteredRows.ts";
import { appendSpan, subtractSpans } from "../lines/spans.ts";

/** Returns the style that replaces another one. Can add formats to the workbook. */
export type StyleTransform = (style: number) => number;

/**
 * Columns of a row whose missing cells have to be created, because their style differs from that of the row and the
 * column.
 */
type Gap = readonly [row: number, first: number, last: number, style: number];

const keep: StyleTransform = (style) => style;

/** More cells would exceed the memory of the renderer, and the user would lose unsaved work. */
const MAX_NEW_CELLS = 10_000_000;

const ALL_ROWS: Span = [0, MAX_ROWS - 1];
const ALL_COLUMNS: Span = [0, MAX_COLUMNS - 1];

/**
 * Changes the styles of cells, whole rows and columns, or a whole sheet, except for filtered-out rows. Merged ranges
 * change with their first cell. `transform` is called once for each style.
 */
export function updateStyles(
  context: InstructionContext,
  paths: readonly RangePath[],
  transform: StyleTransform,
): void {
  const restyle = memoizeTransform(transform);
  for (const path of groupPathsBySheet(paths.flatMap((path) => withMerges(context, path))))
    restyleRange(context, path, restyle);
}

/**
 * Whether a range covers most of its columns or rows. Then it is cheaper to change the whole columns or rows, and keep
 * the other cells as they are.
 */
export function coversMostOfLines([top, left, bottom, right]: Range): { isTall: boolean; isWide: boolean } {
  return { isTall: bottom - top >= MAX_ROWS / 2, isWide: right - left >= MAX_COLUMNS / 2 };
}

/** Changes the styles of exactly one range, or of the given `rows` in it. */
export function restyleRange(
  context: InstructionContext,
  path: RangePath,
  transform: StyleTransform,
  rows?: readonly Span[],
): void {
  const [sheet] = path;
  const [top, left, bottom, right] = limitRangeToGrid(rangeOf(path));
  const spans = rows ?? formattableRows(context.worksheet(sheet), [top, bottom]);
  const restyle = memoizeTransform(transform);
  const { isTall, isWide } = coversMostOfLines([top, left, bottom, right]);
  const selection = { rows: spans, columns: [left, right], isTall, isWide } as const;
  const { gaps, areChanged } = restyleLines(context, sheet, selection, restyle);

  const count = sum(gaps.map(([, first, last]) => last - first + 1));
  if (count > MAX_NEW_CELLS) throw new VError("Too many cells to format: {count}", { additional: { count } });

  const area: Range = [isTall ? -1 : top, isWide ? -1 : left, isTall ? -1 : bottom, isWide ? -1 : right];
  const worksheet = context.worksheet(sheet);
  const before = worksheet.sheetData.slice(limitRangeToGrid(area));
  const cells = CellStore.fork(before);
  // Always adds the instruction if rows or columns have changed, so that cells that another user adds to them at the
  // same time get the style, too.
  let isChanged = areChanged;
  const give = (row: number, col: number, style: number) => {
    isChanged = true;
    if (before.isFormatOnlyAt(row, col) && style === inheritedStyleAt(worksheet, row, col))
      cells.setCell(row, col, undefined);
    else cells.setStyle(row, col, style);
  };
  const restyleCell = (row: number, col: number) => {
    const was = before.styleAt(row, col) ?? 0;
    const style = restyle(was);
    if (style !== was) give(row, col, style);
  };
  // Some programs show a cell without a style in that of its row or column, so a cell that doesn't change needs an
  // explicit style.
  const keepCell = (row: number, col: number) => {
    if (before.styleAt(row, col) === undefined && inheritedStyleAt(worksheet, row, col)) give(row, col, 0);
  };

  // Removing cells is much faster from the end of a block.
  for (const [first, last] of spans)
    before.walk([first, left, last, right], restyleCell, { byColumns: true, backwards: true });
  for (const [first, last] of isTall ? subtractSpans(ALL_ROWS, spans) : [])
    before.walk([first, -1, last, -1], keepCell);
  for (const [first, last] of isWide ? subtractSpans(ALL_COLUMNS, [[left, right]]) : [])
    before.walk([-1, first, -1, last], keepCell);
  for (const [row, first, last, style] of gaps) {
    for (let col = first; col <= last; col++) if (before.kindAt(row, col) === CellKind.None) give(row, col, style);
  }
  if (isChanged) context.add({ t: SheetOp.UpdateCells, path: [sheet, ...area], rows: cells });
}

/** Sets the style of columns. Also sets their width, because other programs hide columns without a width. */
function setColumnStyle(context: InstructionContext, sheet: number, span: ColumnSpan, style: number): void {
  const usual = defaultColumnWidth(context.worksheet(sheet));
  const { min, max, style: was, width = usual, ...others } = span.column ?? {};
  const isNeeded = style > 0 || width !== usual || Object.keys(others).length > 0;
  const props = Object.entries({ style: style || null, width: isNeeded ? width : null });
  context.add({ t: SheetOp.UpdateColumns, path: [sheet, -1, span.first, -1, span.last], props });
}

interface Selection {
  readonly rows: readonly Span[];
  readonly columns: Span;
  readonly isTall: boolean;
  readonly isWide: boolean;
}

/**
 * Changes the styles of rows and columns, which cells without an entry inherit. Returns the `gaps` where the inherited
 * style isn't the right one.
 */
function restyleLines(
  context: InstructionContext,
  sheet: number,
  selection: Selection,
  restyle: StyleTransform,
): { gaps: Gap[]; areChanged: boolean } {
  const { rows, columns, isTall, isWide } = selection;
  const worksheet = context.worksheet(sheet);
  const inside = columnSpans(worksheet, columns);
  const outside = isWide ? subtractSpans(ALL_COLUMNS, [columns]).flatMap((span) => columnSpans(worksheet, span)) : [];
  const styleOf = ({ column }: ColumnSpan) => column?.style ?? 0;
  const usual = styleOf(
    inside.reduce((widest, span) => (span.last - span.first > widest.last - widest.first ? span : widest)),
  );

  const gaps: Gap[] = [];
  const rowsByStyle = new Map<number, Span[]>();
  const planRow = (row: number, change: StyleTransform) => {
    const was = rowStyleOf(worksheet.sheetData.rowProperties(row));
    const inherited = (style: number) => (isTall ? restyle(style) : style);
    const wanted = isWide ? change(was ?? usual) : was;
    const own = wanted === (was ?? inherited(usual)) ? was : wanted;
    if (own !== was) appendSpan(rowsByStyle.get(own!) ?? rowsByStyle.set(own!, []).get(own!)!, row);
    const compare = (span: ColumnSpan, styleFor: StyleTransform, ofColumn: number) => {
      let col = span.first;
      while (col <= span.last && worksheet.sheetData.kindAt(row, col) !== CellKind.None) col++;
      if (col > span.last) return;
      const style = styleFor(was ?? styleOf(span));
      if (style !== (own ?? ofColumn)) gaps.push([row, col, span.last, style]);
    };
    for (const span of inside) compare(span, change, inherited(styleOf(span)));
    for (const span of outside) compare(span, keep, styleOf(span));
  };
  for (const [first, last] of rows) {
    if (isTall)
      worksheet.sheetData.walkRows(first, last, (row, { customFormat }) => customFormat && planRow(row, restyle));
    else for (let row = first; row <= last; row++) planRow(row, restyle);
  }
  for (const [first, last] of isTall ? subtractSpans(ALL_ROWS, rows) : []) {
    for (let row = first; row <= last; row++) planRow(row, keep);
  }

  const changed = isTall ? inside.filter((span) => restyle(styleOf(span)) !== styleOf(span)) : [];
  for (const span of changed) setColumnStyle(context, sheet, span, restyle(styleOf(span)));
  for (const [s, spans] of rowsByStyle) {
    const isNeeded = s > 0 || context.worksheet(sheet).cols.col.some(({ style }) => style);
    const props = Object.entries(isNeeded ? { s, customFormat: true } : { s: null, customFormat: null });
    for (const [first, last] of spans)
      context.add({ t: SheetOp.UpdateRows, path: [sheet, first, -1, last, -1], props });
  }
  return { gaps, areChanged: changed.length + rowsByStyle.size > 0 };
}

function withMerges(context: InstructionContext, path: RangePath): RangePath[] {
  const selected = rangeOf(path);
  const merges = mergeIndexOf(context.worksheet(path[0])).search(selected);
  const reaching = merges.filter(
    ({ range }) => containsCell(selected, range[0], range[1]) && !containsRange(selected, range),
  );
  return [path, ...reaching.map(({ range }): RangePath => [path[0], ...range])];
}

function memoizeTransform(transform: StyleTransform): StyleTransform {
  const known = new Map<number, number>();
  return (style) => known.get(style) ?? known.set(style, transform(style)).get(style)!;
}
