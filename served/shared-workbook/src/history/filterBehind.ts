import { cellsAfterStep, type EditInstruction, movesCells, SheetOp } from "@zorvy/instructions";
import {
  fromA1Text,
  isWholeRows,
  type Range,
  type RangePath,
  rangeOf,
  ShiftAxis,
  spanOf,
  withSpan,
} from "@zorvy/ranges";
import { groupBy } from "@zorvy/utils";
import type { SpreadsheetModel, WorkbookDraft, WorksheetNode } from "@zorvy/workbook";
import { isSorting } from "../rebasing/overSorting.ts";
import type { Reason } from "../rebasing/Reason.ts";
import { sheetsBehind } from "./joinNotes.ts";
import { sheetsToFilter } from "./sheetsToFilter.ts";

/**
 * What hides and shows the rows of a sheet as its filters want it now, since `steps` have led there from the workbook `before`. Rows that
 * a former filter has hidden are shown. With `written` it only shows rows of these cells, where they pass.
 */
export type FilterAgain = (
  sheet: number,
  before: SpreadsheetModel,
  after: SpreadsheetModel,
  steps: readonly EditInstruction[],
  written?: readonly RangePath[],
) => readonly EditInstruction[];

/** Hides and shows rows once steps have been done behind what other users have done, which has led to `model`. */
export function* filterBehind(
  reasons: readonly Reason[],
  model: SpreadsheetModel,
  draft: WorkbookDraft,
  steps: readonly EditInstruction[],
  filterAgain: FilterAgain,
): Generator<EditInstruction> {
  const filtered = sheetsToFilter(steps);
  for (const sheet of filtered) yield* filterAgain(sheet, model, draft.model, steps);
  yield* showInsertedRows(model, reasons, steps, filtered);
  yield* showLeftRows(model, draft, steps);
  const written = cellsWritten(steps).filter(([sheet]) => !filtered.has(sheet));
  for (const [sheet, cells] of groupBy(written, ([sheet]) => sheet))
    yield* filterAgain(sheet, model, draft.model, steps, cells);
}

/**
 * Shows the rows again that other users have inserted in the workbook, and that a filter has hidden behind them: whoever made it hasn't seen
 * them yet.
 */
function showInsertedRows(
  model: SpreadsheetModel,
  reasons: readonly Reason[],
  steps: readonly EditInstruction[],
  sheets: ReadonlySet<number>,
): readonly EditInstruction[] {
  // Sorted rows may end anywhere, each by itself.
  const areApart = [...reasons, { bundle: steps }].some(({ bundle }) => bundle.some(isSorting));
  let inserted: readonly RangePath[] = [];
  for (const { bundle, mark } of reasons)
    for (const step of bundle) {
      inserted = cellsAfter(inserted, step);
      // What they bring back by undo has been there before.
      const isNew = step.t === SheetOp.InsertCells && isWholeRows(rangeOf(step.path)) && !mark?.takesBack;
      if (isNew) inserted = [...inserted, ...(areApart ? rowsOf(step.path) : [step.path])];
    }
  const isShown = ([sheet, top]: RangePath) => !model.worksheet[sheet]?.sheetData.rowProperties(top)?.hidden;
  return steps
    .reduce(cellsAfter, inserted.filter(isShown))
    .filter(([sheet]) => sheets.has(sheet))
    .map((path) => ({ t: SheetOp.UpdateRows, path, props: [["hidden", null]], byFilter: true }));
}

function rowsOf(path: RangePath): RangePath[] {
  const [first, last] = spanOf(path, ShiftAxis.Y);
  return Array.from({ length: last - first + 1 }, (_, at) => withSpan(path, ShiftAxis.Y, [first + at, first + at]));
}

/** Shows the rows that a filter has hidden and doesn't have any more. Nothing else would ever show them again. */
function* showLeftRows(
  before: SpreadsheetModel,
  draft: WorkbookDraft,
  steps: readonly EditInstruction[],
): Generator<EditInstruction> {
  for (const [at, now, old] of sheetsBehind(before, draft)) {
    if (!old) continue;
    const present = filtersIn(now);
    for (const [place, range] of filtersIn(old)) {
      const [path] = steps.reduce(cellsAfter, [[before.worksheet.indexOf(old), ...range]]);
      const first = (present.get(place)?.[2] ?? Infinity) + 1;
      if (path?.[0] === at && first <= path[3])
        yield { t: SheetOp.UpdateRows, path: [at, first, -1, path[3], -1], props: [["hidden", null]], byFilter: true };
    }
  }
}

/** The cells of the filters that ask for something, that of a table by its id. */
function filtersIn({ autoFilter, tableParts }: WorksheetNode): ReadonlyMap<number | undefined, Range> {
  const tables = tableParts.tablePart.map(({ table }) => [table?.id, table?.autoFilter] as const);
  return new Map(
    [[undefined, autoFilter] as const, ...tables].flatMap(([place, filter]) => {
      const range = filter?.filterColumn.length ? fromA1Text(filter.ref ?? "") : undefined;
      return range ? [[place, range] as const] : [];
    }),
  );
}

/** The cells, wherever they are by now, that these steps have written. Whoever types into a row that other users hide wants to see it. */
function cellsWritten(steps: readonly EditInstruction[]): readonly RangePath[] {
  let written: readonly RangePath[] = [];
  for (const step of steps) {
    written = cellsAfter(written, step);
    if (step.t === SheetOp.UpdateCells && !step.sideEffect) written = [...written, step.path];
  }
  return written;
}

function cellsAfter(paths: readonly RangePath[], step: EditInstruction): readonly RangePath[] {
  if (!paths.length || !(movesCells(step) || isSorting(step))) return paths;
  return paths.map((path) => cellsAfterStep(path, step)).filter((path) => path !== null);
}
