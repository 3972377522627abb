import { LOST_REFERENCE, mapFormulaReferences, type RangeReference, withPath } from "@zorvy/formulas";
import {
  cellsOf,
  type EditInstruction,
  formulaTextAt,
  looseCellsOf,
  moveReferences,
  returning,
  SheetNames,
  SheetOp,
  type UpdateCells,
} from "@zorvy/instructions";
import {
  boundingRange,
  containsCell,
  type Move,
  openRange,
  type Range,
  type RangePath,
  type RangeTransform,
  rangeOf,
  transformRangeForCut,
} from "@zorvy/ranges";
import { isEqual } from "@zorvy/utils";
import { CellKind, CellStore, type SpreadsheetModel, type WorkbookDraft } from "@zorvy/workbook";

/** Stands for a range, as no formula does it. */
const MARK = "\0";
const PLACES = new RegExp(`${MARK}|${LOST_REFERENCE}`, "g");

/** Whether an instruction only takes back what an edit has made of formulas that name its cells. */
export function restoresFormulas(step: EditInstruction): step is UpdateCells {
  return step.t === SheetOp.UpdateCells && !!step.sparse && !!step.sideEffect && !!step.rollback;
}

/** Whether it only takes formulas out of their cells, for another one to put them back. */
export function liftsFormulas(step: EditInstruction): boolean {
  if (!restoresFormulas(step)) return false;
  let has = false;
  cellsOf(step.rows).walkFormulas(() => {
    has = true;
  });
  return !has;
}

/**
 * The instruction that gives formulas back what a deletion has taken from their ranges. Other users may have brought back cells of the
 * same ranges before, which are in the formulas that stand there now. Those that have just `returned` themselves tell nothing of that.
 * Where no lines come back or go, a formula only keeps what it would lose. One that reads so already is left alone.
 */
export function fitFormulas<Step extends UpdateCells>(
  draft: WorkbookDraft,
  step: Step,
  returned: readonly RangePath[],
  movesLines: boolean,
): Step {
  const present = draft.model.worksheet[step.path[0]]?.sheetData;
  if (!present) return step;
  const own = looseCellsOf(cellsOf(step.rows));
  let rows: CellStore | undefined;
  own.walkFormulas((row, col, formula) => {
    if (isAmong(returned, step.path[0], row, col)) return;
    if (!movesLines && !formula.v_.includes(LOST_REFERENCE)) return;
    const fitted = { ...formula, v_: withRangesOf(formula.v_, formulaTextAt(present, row, col) ?? "") };
    if (isEqual(fitted, present.formulaAt(row, col))) (rows ??= CellStore.fork(own)).clear([row, col, row, col]);
    else if (fitted.v_ !== formula.v_) (rows ??= CellStore.fork(own)).setFormula(row, col, fitted);
  });
  return rows ? { ...step, rows } : step;
}

/**
 * The same without the formulas that other users have taken back since: their cells are blank. Those that have just `returned` are still to get
 * theirs.
 */
export function withoutGoneFormulas(
  draft: WorkbookDraft,
  step: UpdateCells,
  returned: readonly RangePath[],
): UpdateCells {
  const present = draft.model.worksheet[step.path[0]]?.sheetData;
  if (!present) return step;
  const own = looseCellsOf(cellsOf(step.rows));
  let rows: CellStore | undefined;
  own.walkFormulas((row, col) => {
    const isGone = present.kindAt(row, col) <= CellKind.Blank && !present.formulaAt(row, col);
    if (isGone && !isAmong(returned, step.path[0], row, col))
      (rows ??= CellStore.fork(own)).clear([row, col, row, col]);
  });
  return rows ? { ...step, rows } : step;
}

function isAmong(paths: readonly RangePath[], sheet: number, row: number, col: number): boolean {
  return paths.some((path) => path[0] === sheet && containsCell(rangeOf(path), row, col));
}

/**
 * The same for an instruction that gives formulas back what a cut has taken from them, just before its cells come back. If the cut doesn't lead from these formulas to those that stand there now, others
 * have brought back cells of their ranges since.
 */
export function fitReturningFormulas(model: SpreadsheetModel, step: UpdateCells, moves: readonly Move[]): UpdateCells {
  const [sheet] = step.path;
  const present = model.worksheet[sheet]?.sheetData;
  if (!present) return step;
  const sheets = SheetNames.of(model);
  const follow = (text: string, transforms: readonly RangeTransform[]) =>
    transforms.reduce((moved, transform) => moveReferences(moved, sheet, sheets, transform), text);
  const back = [returning(moves)];
  const forth = moves.map(
    ({ srcPath, dstPath }): RangeTransform =>
      (path) =>
        transformRangeForCut(path, { srcPath: dstPath, dstPath: srcPath }),
  );
  const own = looseCellsOf(cellsOf(step.rows));
  const rows = CellStore.fork(own);
  own.walkFormulas((row, col, formula) => {
    const text = formulaTextAt(present, row, col);
    if (text === undefined || follow(formula.v_, forth) === text) return;
    rows.setFormula(row, col, { ...formula, v_: withRangesOf(formula.v_, follow(text, back)) });
  });
  return { ...step, rows };
}

/** A formula whose ranges also hold what those of another one do that is the same but for these. Neither has lost what the other one names. */
export function withRangesOf(formula: string, other: string): string {
  if (formula === other) return formula;
  const [own, there] = [inRanges(formula), inRanges(other)];
  if (own.frame !== there.frame) return formula;
  const isPoorer = own.ranges.some((range, at) => !range && there.ranges[at]);
  const [whole, rest] = isPoorer ? [there, own] : [own, there];
  const others = rest.ranges.filter((_, at) => whole.ranges[at]);
  return mapFormulaReferences(isPoorer ? other : formula, (old) => {
    const more = old.kind === "range" ? others.shift() : undefined;
    if (old.kind !== "range" || !more || old.reference !== more.reference) return old;
    const ranges = [old.path, more.path];
    if (ranges.some(hasSeveralCells)) return withPath(old, openRange(boundingRange(ranges)!));
    return old;
  });
}

/** A formula without its ranges, and these in their order. Nothing stands for one whose cells are gone. */
function inRanges(formula: string): { frame: string; ranges: (RangeReference | undefined)[] } {
  const found: RangeReference[] = [];
  const marked = mapFormulaReferences(formula, (reference) => {
    if (reference.kind === "lost") return null;
    if (reference.kind !== "range") return reference;
    found.push(reference);
    return { kind: "name", name: MARK };
  });
  const ranges = marked.match(PLACES)?.map((place) => (place === MARK ? found.shift() : undefined));
  return { frame: marked.replaceAll(MARK, LOST_REFERENCE), ranges: ranges ?? [] };
}

export function hasSeveralCells([top, left, bottom, right]: Range): boolean {
  return bottom > top || right > left;
}

/** Whether two formulas differ in nothing but the cells and the columns of tables that they name. */
export function isAlikeButForRanges(formula: string, other: string): boolean {
  const [own, there] = [formula, other].map((text) =>
    mapFormulaReferences(text, (reference) => (reference.kind === "name" ? reference : null)),
  );
  return own === there;
}
