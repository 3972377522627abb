import {
  cellsOf,
  changeProperties,
  type EditInstruction,
  executeInstruction,
  indexedListAt,
  movesCells,
  type Properties,
  SheetOp,
  type UpdateCells,
  type UpdateLines,
} from "@zorvy/instructions";
import {
  containsCell,
  intersectRanges,
  isWholeColumns,
  isWholeRows,
  limitRangeToGrid,
  MAX_COLUMNS,
  type Move,
  openRange,
  type Range,
  type RangePath,
  rangeOf,
  ShiftAxis,
  spanOf,
  subtractRanges,
  transformRangeForCut,
} from "@zorvy/ranges";
import {
  CellKind,
  columnAt,
  rowStyleOf,
  type SpreadsheetModel,
  WorkbookDraft,
  type WorksheetNode,
} from "@zorvy/workbook";
import { crossLines } from "./acrossLines.ts";
import { ALL_PARTS, CellFormats, type CellParts, NO_PART } from "./CellFormats.ts";

export type Lines = UpdateLines<typeof SheetOp.UpdateColumns> | UpdateLines<typeof SheetOp.UpdateRows>;

/** Rows or columns that say what they change of the format. Like newer cells, those with `changes` win in that. */
type StyledLines = Lines & { readonly changes?: CellParts; readonly changed?: CellParts };

const STYLE_FIELDS: readonly string[] = ["style", "s", "customFormat"];

export function isLines(step: EditInstruction): step is Lines {
  return step.t === SheetOp.UpdateColumns || step.t === SheetOp.UpdateRows;
}

export function givesStyle(step: EditInstruction): step is Lines {
  return isLines(step) && step.props.some(isOfStyle);
}

function isOfStyle([name]: Properties[number]): boolean {
  return STYLE_FIELDS.includes(name);
}

export function linesOf({ t, path }: Lines): Range {
  return t === SheetOp.UpdateRows ? [path[1], -1, path[3], -1] : [-1, path[2], -1, path[4]];
}

export function onLines<Step extends Lines>(target: Step, ranges: readonly Range[]): Step[] {
  const props = target.props.filter(([name]) => name !== "min" && name !== "max");
  return props.length ? ranges.map((range) => ({ ...target, path: [target.path[0], ...openRange(range)], props })) : [];
}

/** Lets rows and columns have their formats before the cells that may show these, and behind what they name by its number. */
export function linesFirst(bundle: readonly EditInstruction[]): readonly EditInstruction[] {
  if (!bundle.some(givesStyle) || bundle.some(movesCells)) return bundle;
  const rankOf = (step: EditInstruction) =>
    givesStyle(step) ? 1 : step.t === SheetOp.InsertElement && indexedListAt(step.path) ? 0 : 2;
  return bundle.toSorted((one, other) => rankOf(one) - rankOf(other));
}

/** New attributes of rows that another user has moved. */
export function rowsOverMove<Step extends Lines>(target: Step, moves: readonly Move[]): Step[] {
  const own = limitRangeToGrid(linesOf(target));
  const met = moves.flatMap((move) => {
    const [sheet, ...lines] = move.srcPath;
    const common = sheet === target.path[0] && !crossLines(target.path, move.srcPath) && intersectRanges(own, lines);
    return common ? [{ common, next: rangeOf(transformRangeForCut([sheet, ...common], move)) }] : [];
  });
  if (!met.length) return [target];
  const staying = subtractRanges(
    [own],
    met.map(({ common }) => common),
  );
  return onLines(target, [...staying, ...met.map(({ next }) => next)]);
}

/** New attributes without those that the other instruction has set on the same lines. */
export function overLines(target: StyledLines, reason: StyledLines): EditInstruction[] {
  const [own, other] = [linesOf(target), linesOf(reason)];
  const common = target.path[0] === reason.path[0] && intersectRanges(own, other);
  if (!common) return [target];
  return [...onLines(target, subtractRanges([own], [other])), ...onLines(besideLines(target, reason), [common])];
}

function besideLines(target: StyledLines, reason: StyledLines): StyledLines {
  const { changes, changed = ALL_PARTS } = target;
  const others = givesStyle(reason) ? (reason.changed ?? reason.changes ?? ALL_PARTS) : NO_PART;
  const left = changes ?? changed & ~others;
  const set = new Map(reason.props);
  // With a style, a column only gets the width that it has already.
  if (new Map(target.props).has("customWidth") && !set.has("customWidth")) set.delete("width");
  const props = target.props.filter((prop) => (isOfStyle(prop) ? left !== NO_PART : !set.has(prop[0])));
  return { ...target, props, ...(changes === undefined && givesStyle(target) && { changed: left }) };
}

/** Which parts of the format rows or columns get anew. */
export function partsOfLines(step: Lines, sheet: WorksheetNode, formats: CellFormats): CellParts {
  let parts = NO_PART;
  for (const [, own, present] of stylesOf(step, sheet)) parts |= formats.partsBetween(own, present);
  return parts;
}

/** Returns the instructions that give rows or columns what they change, and leave them all else that other users have given them. */
export function* fitLines(draft: WorkbookDraft, kept: StyledLines, isRebased: boolean): Generator<EditInstruction> {
  const { changed, changes = changed ?? ALL_PARTS, ...step } = kept;
  const sheet = draft.model.worksheet[step.path[0]];
  if (!isRebased || !sheet || changes === ALL_PARTS) {
    yield step;
    return;
  }
  const formats = new CellFormats(draft.model);
  const runs: { readonly first: number; last: number; readonly style: number | undefined }[] = [];
  for (const [line, own, present] of stylesOf(step, sheet)) {
    const joined = formats.join(own, present, changes);
    const style = joined === own ? undefined : joined;
    const run = runs.at(-1);
    if (run && run.style === style) run.last = line;
    else runs.push({ first: line, last: line, style });
  }
  yield* formats.added;
  if (runs.every(({ style }) => style === undefined)) yield step;
  else for (const { first, last, style } of runs) yield* onLines(withStyle(step, style), [[first, first, last, last]]);
}

/** What a bundle makes of the formats of rows and columns. */
export class LineFormats {
  readonly #alone: WorkbookDraft;
  readonly #written: UpdateCells[] = [];

  constructor(private readonly before: SpreadsheetModel) {
    this.#alone = new WorkbookDraft(before);
  }

  follow({ t, path, props }: Lines): void {
    executeInstruction(this.#alone, { t, path, props });
  }

  /** The sheet of a range as it was before, and as the bundle alone makes it. */
  around([sheet]: RangePath): readonly [before: WorksheetNode, alone: WorksheetNode] {
    return [this.before.worksheet[sheet]!, this.#alone.model.worksheet[sheet]!];
  }

  /** Takes notice of cells that the bundle writes. From then on they show the new formats where they have none of their own. */
  write(step: UpdateCells): void {
    this.#written.push(step);
  }

  /** Tells which cells of a range the bundle has written. */
  writtenIn(path: RangePath): (row: number, col: number) => boolean {
    const written = this.#written
      .filter((step) => step.path[0] === path[0] && intersectRanges(rangeOf(step.path), rangeOf(path)))
      .map(({ path, rows, sparse }) => ({ range: limitRangeToGrid(rangeOf(path)), listed: sparse && cellsOf(rows) }));
    return (row, col) =>
      written.some(({ range, listed }) =>
        listed ? listed.kindAt(row, col) !== CellKind.None : containsCell(range, row, col),
      );
  }
}

/** Where whole columns meet rows that have a format, or whole rows meet such columns. Nobody may have made a cell there that shows both. */
export function* crossingsIn(sheet: WorksheetNode, range: Range): Generator<readonly [row: number, col: number]> {
  const [top, left, bottom, right] = limitRangeToGrid(range);
  if (isWholeColumns(range)) {
    const rows: number[] = [];
    sheet.sheetData.walkRows(top, bottom, (row, { customFormat }) => customFormat && void rows.push(row));
    for (const row of rows) for (let col = left; col <= right; col++) yield [row, col];
  } else if (isWholeRows(range)) {
    const usual = usualStyle(sheet);
    for (const { min = 1, max = 0, style = 0 } of sheet.cols.col)
      for (let col = min - 1; col < max && style !== usual; col++)
        for (let row = top; row <= bottom; row++) yield [row, col];
  }
}

/** The format of most columns, which rows show that have none. */
function usualStyle(sheet: WorksheetNode): number {
  return columnAt(sheet, MAX_COLUMNS - 1)?.style ?? 0;
}

function withStyle(step: Lines, style: number | undefined): Lines {
  if (style === undefined) return step;
  const others = step.props.filter((prop) => !isOfStyle(prop));
  const own = step.t === SheetOp.UpdateColumns ? { style } : { s: style, customFormat: true };
  return { ...step, props: [...others, ...Object.entries(own)] };
}

/** For each row or column, the style that it is to get and the one that it has. A row without one shows that of most columns. */
function* stylesOf(
  { t, path, props }: Lines,
  sheet: WorksheetNode,
): Generator<readonly [line: number, own: number, present: number]> {
  const isOfRows = t === SheetOp.UpdateRows;
  const [first, last] = spanOf(path, isOfRows ? ShiftAxis.Y : ShiftAxis.X);
  const usual = usualStyle(sheet);
  for (let line = first; line <= last; line++) {
    if (isOfRows) {
      const row = sheet.sheetData.rowProperties(line) ?? {};
      yield [line, rowStyleOf(changeProperties(row, props).changed) ?? usual, rowStyleOf(row) ?? usual];
    } else {
      const column = columnAt(sheet, line) ?? {};
      yield [line, changeProperties(column, props).changed.style ?? 0, column.style ?? 0];
    }
  }
}
