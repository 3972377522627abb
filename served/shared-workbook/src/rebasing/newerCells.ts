import {
  cellsOf,
  type EditInstruction,
  formulaTextAt,
  looseCellsOf,
  movesCells,
  SheetOp,
  type UpdateCells,
} from "@zorvy/instructions";
import {
  containsRange,
  intersectRanges,
  limitRangeToGrid,
  type Range,
  type RangePath,
  rangeOf,
  type ShiftAxis,
  WHOLE_SHEET,
} from "@zorvy/ranges";
import { isEqual } from "@zorvy/utils";
import {
  CellKind,
  CellStore,
  type Cells,
  inheritedStyleAt,
  type SpreadsheetModel,
  type WorkbookDraft,
  type WorksheetNode,
} from "@zorvy/workbook";
import type { OfLines } from "./acrossLines.ts";
import { ALL_PARTS, CellFormats, type CellParts, NO_PART, VALUE } from "./CellFormats.ts";
import { restoresFormulas } from "./fitFormulas.ts";
import { type CellsAboveRows, hasNoContent } from "./lentFormats.ts";
import { crossingsIn, givesStyle, LineFormats, type Lines, partsOfLines } from "./lineFormats.ts";

/**
 * Cells that come behind what another user has written into them. They win, but only in what they have changed: a user who
 * colours a column leaves alone what is typed into it meanwhile.
 */
export type NewerCells = UpdateCells & { readonly changes: CellParts };

/** To compare more cells than these would hold up who writes them. */
const FEW_CELLS = 20_000;

/** Cells that leave alone what another user has written into them. They still do the rest of what they were to change. */
export type YieldingCells = UpdateCells & { readonly changed: CellParts };

/**
 * Cells that are there again, since nothing has come of the edit that had emptied them. What its user has written into them since was
 * meant for empty ones, and leaves them alone.
 */
export type ReturningCells = YieldingCells & { readonly returns: true };

/** What a calculation has found for the formulas that it has seen. */
type Results = YieldingCells & { readonly isCalculated: true };

export function asResults(step: UpdateCells, changed: CellParts): Results {
  return { ...step, changed, isCalculated: true };
}

export function isCalculated(step: EditInstruction): step is Results {
  return "isCalculated" in step;
}

export function isNewer(step: EditInstruction): step is NewerCells {
  return "changes" in step;
}

/** Sorted rows go whole. */
export function withChanged<Step extends UpdateCells | Lines>(step: Step, changed: CellParts): Step {
  return changed === ALL_PARTS || ("movedRows" in step && step.movedRows) ? step : { ...step, changed };
}

export function isYielding(step: EditInstruction): step is YieldingCells {
  return "changed" in step;
}

/** Whether cells are to hold something else, and not just look otherwise. */
export function changesValues(step: EditInstruction): boolean {
  return ((isNewer(step) ? step.changes : isYielding(step) ? step.changed : ALL_PARTS) & VALUE) > 0;
}

export function isReturning(step: EditInstruction): step is ReturningCells {
  return "returns" in step;
}

/** Lets cells lose nothing to other users' for now, since something else tells what these have written above them. */
export function hold<Step extends EditInstruction>(step: Step): Step {
  if (step.t !== SheetOp.UpdateCells || step.movedRows) return step;
  return { ...step, changes: isNewer(step) ? step.changes : isYielding(step) ? step.changed : ALL_PARTS, isHeld: true };
}

export function isHeld(step: EditInstruction): boolean {
  return "isHeld" in step;
}

/** Lets newer cells, and those that were held, leave alone what other users have written into them. */
export function release<Step extends EditInstruction>(step: Step): Step {
  if (!isNewer(step)) return step;
  const { changes, isHeld: _, ...cells } = step as NewerCells & { readonly isHeld?: true };
  return withChanged(cells, changes) as EditInstruction as Step;
}

/**
 * Tells what the steps of a bundle change of the cells that they write, one after another. Behind cells or sheets that have moved,
 * nobody knows what one has found. Nobody looks at more than `limit` cells.
 */
export function changesIn(model: SpreadsheetModel, limit = FEW_CELLS): (step: EditInstruction) => CellParts {
  const written: UpdateCells[] = [];
  const lines: (readonly [path: RangePath, parts: CellParts])[] = [];
  const formats = new CellFormats(model);
  let lineFormats: LineFormats | undefined;
  let isInPlace = true;
  return (step) => {
    isInPlace &&= !movesCells(step);
    formats.follow(step);
    if (givesStyle(step)) {
      const sheet = model.worksheet[step.path[0]];
      const parts = isInPlace && sheet ? partsOfLines(step, sheet, formats) : ALL_PARTS;
      lines.push([step.path, parts]);
      if (isInPlace && sheet) (lineFormats ??= new LineFormats(model)).follow(step);
      return parts;
    }
    if (step.t !== SheetOp.UpdateCells) return ALL_PARTS;
    if (step.meant !== undefined) return step.meant;
    const { path } = step;
    const former = written.filter(
      (other) => other.path[0] === path[0] && intersectRanges(rangeOf(other.path), rangeOf(path)),
    );
    written.push(step);
    // Formulas that follow other cells say nothing of their own one's format.
    const isFollowing: boolean = restoresFormulas(step);
    if (isFollowing) return VALUE;
    const sheet = model.worksheet[path[0]];
    const range = limitRangeToGrid(rangeOf(path));
    const most = former.length ? Math.min(limit, FEW_CELLS) : limit;
    if (!isInPlace || !sheet || countCells([sheet.sheetData, cellsOf(step.rows)], range) > most) return ALL_PARTS;
    const isInside = (of: RangePath) => of[0] === path[0] && containsRange(range, limitRangeToGrid(rangeOf(of)));
    // Whoever else writes there finds the format of the row or column.
    const inherited = lines.reduce((all, [of, parts]) => (isInside(of) ? all | parts : all), NO_PART);
    const then = lineFormats?.around(path)[1];
    return inherited | changesOf(step, sheet, formats, { before: cellsAfter(sheet.sheetData, former, range), then });
  };
}

/** How many cells one of these stores may have in a range. */
function countCells(stores: readonly Cells[], range: Range): number {
  const counts = stores.map(({ usedArea }) => {
    const [top, left, bottom, right] = (usedArea && intersectRanges(usedArea, range)) ?? [0, 0, -1, -1];
    return (bottom - top + 1) * (right - left + 1);
  });
  return Math.max(...counts);
}

/** The cells of a range once these steps have written there. */
function cellsAfter(before: Cells, steps: readonly UpdateCells[], range: Range): Cells {
  if (!steps.length) return before;
  const cells = CellStore.fork(before.slice(range));
  for (const { path, rows, sparse } of steps) {
    const common = intersectRanges(limitRangeToGrid(rangeOf(path)), range);
    if (!common) continue;
    const content = cellsOf(rows).slice(common);
    if (!sparse) cells.clear(common);
    content.walk(common, (row, col) => cells.copyCell(row, col, content));
  }
  return cells;
}

/** What is left to an instruction where another user has written into its cells. */
export function changesLeft(own: CellParts, others: CellParts): CellParts | undefined {
  return others ? own & ~others || undefined : own;
}

/**
 * What a step changes of the cells of a sheet, which are the present ones if no others are given. The sheet may have given its rows and
 * columns other formats by then.
 */
function changesOf(
  step: UpdateCells,
  sheet: WorksheetNode,
  formats: CellFormats,
  { before = sheet.sheetData, then = sheet }: { before?: Cells; then?: WorksheetNode | undefined } = {},
): CellParts {
  const after = cellsOf(step.rows);
  const range = limitRangeToGrid(rangeOf(step.path));
  let parts = NO_PART;
  const visit = (row: number, col: number) => {
    if (!(parts & VALUE) && !hasSameValue(before, after, row, col)) parts |= VALUE;
    parts |= formats.partsBetween(styleIn(after, then, row, col), styleIn(before, sheet, row, col));
    return parts === ALL_PARTS;
  };
  after.walk(range, visit, { byColumns: true });
  if (parts !== ALL_PARTS && !step.sparse) before.walk(range, visit, { byColumns: true });
  return parts;
}

/** The style that one of these cells has on a sheet. One that says nothing is none, and has that of its row or column. */
function styleIn(cells: Cells, sheet: WorksheetNode, row: number, col: number): number {
  return cells.styleAt(row, col) ?? (hasNoContent(cells, row, col) ? inheritedStyleAt(sheet, row, col) : 0);
}

/**
 * Returns the instruction that does this to a draft, behind those that add the formats that it needs. `lines` tell what the same bundle has
 * just made of the formats of rows and columns.
 */
export function* fitCells(
  draft: WorkbookDraft,
  kept: NewerCells | YieldingCells,
  isRebased: boolean,
  lines?: LineFormats,
): Generator<EditInstruction, UpdateCells> {
  type Kept = UpdateCells &
    Partial<NewerCells & YieldingCells & OfLines & CellsAboveRows> & {
      readonly isHeld?: true;
      readonly areHidden?: ShiftAxis;
    };
  const {
    changed,
    changes = changed ?? ALL_PARTS,
    areAboveRows,
    movesLines: _,
    isHeld: __,
    areHidden: ___,
    ...step
  } = kept as Kept;
  const sheet = draft.model.worksheet[step.path[0]];
  if (!isRebased || !sheet) return step;
  const formats = new CellFormats(draft.model);
  const fitted = changes === ALL_PARTS ? step : besidePresent(step, changes, sheet, formats, { lines, areAboveRows });
  lines?.write(fitted);
  const isClear = changesOf(fitted, sheet, formats) === changes;
  yield* formats.added;
  return isClear ? fitted : { ...fitted, meant: changes };
}

/** Cells that take from the present ones what they don't change. */
function besidePresent(
  step: UpdateCells,
  changes: CellParts,
  sheet: WorksheetNode,
  formats: CellFormats,
  { lines, areAboveRows }: { lines: LineFormats | undefined; areAboveRows: true | undefined },
): UpdateCells {
  const [before, alone] = lines?.around(step.path) ?? [sheet, sheet];
  const lending = areAboveRows ? { ...alone, sheetData: new CellStore() } : alone;
  const isWritten = lines?.writtenIn(step.path);
  const range = limitRangeToGrid(rangeOf(step.path));
  const own = looseCellsOf(cellsOf(step.rows));
  const present = sheet.sheetData;
  const merged = CellStore.fork(changes & VALUE ? own : listed(looseCellsOf(present.slice(range)), step, own));
  const restyle = (row: number, col: number) => {
    const shown = styleIn(present, isWritten?.(row, col) ? sheet : before, row, col);
    const style = formats.join(styleIn(own, lending, row, col), shown, changes);
    const isBare = hasNoContent(merged, row, col);
    const isShown = style === (isBare ? inheritedStyleAt(sheet, row, col) : 0);
    const isNothing = isShown && isBare && !step.sparse;
    // Own cells may say what their row or column lends them.
    if (style === styleIn(merged, sheet, row, col) && !(isNothing && changes & VALUE)) return;
    if (isNothing) merged.setCell(row, col, undefined);
    else merged.setStyle(row, col, isShown ? undefined : style);
  };
  own.walk(range, restyle);
  if (!step.sparse) present.walk(range, restyle);
  if (before !== sheet && !step.sparse)
    for (const [row, col] of crossingsIn(before, rangeOf(step.path)))
      if (present.kindAt(row, col) === CellKind.None && own.kindAt(row, col) === CellKind.None) restyle(row, col);
  return { ...step, rows: merged };
}

/**
 * The results whose formula is still there, in the format that its cell has by now. Where other users have made a deletion impossible, those
 * from behind it name cells that are gone, and the formulas that have come back mustn't be lost to them.
 */
export function fitResults(
  draft: WorkbookDraft,
  { isCalculated: _, ...step }: Results,
  isRebased: boolean,
): Generator<EditInstruction, UpdateCells> {
  const present = draft.model.worksheet[step.path[0]]?.sheetData;
  if (!present) return fitCells(draft, step, isRebased);
  const found = cellsOf(step.rows);
  const rows = new CellStore();
  found.walk(WHOLE_SHEET, (row, col) => {
    const isSame =
      isEqual(found.formulaAt(row, col), present.formulaAt(row, col)) ||
      formulaTextAt(found, row, col) === formulaTextAt(present, row, col);
    if (isSame) rows.copyCell(row, col, found);
  });
  return fitCells(draft, { ...step, rows }, isRebased);
}

/** The cells that an instruction writes. */
function listed(cells: CellStore, { sparse }: UpdateCells, own: Cells): CellStore {
  if (!sparse) return cells;
  const some = new CellStore();
  own.walk(WHOLE_SHEET, (row, col) => some.copyCell(row, col, cells));
  return some;
}

export function hasSameValue(one: Cells, other: Cells, row: number, col: number): boolean {
  const kind = valueKindAt(one, row, col);
  return (
    kind === valueKindAt(other, row, col) &&
    one.numberAt(row, col) === other.numberAt(row, col) &&
    one.textAt(row, col) === other.textAt(row, col) &&
    isEqual(one.formulaAt(row, col), other.formulaAt(row, col))
  );
}

function valueKindAt(cells: Cells, row: number, col: number): CellKind {
  return Math.max(cells.kindAt(row, col), CellKind.Blank);
}
