import { extractFormulaPaths, quoteSheetName } from "@zorvy/formulas";
import { type CellPath, type Range, rangeOf, toA1Text } from "@zorvy/ranges";
import { cellsOfReference, InstructionContext, setCellValues } from "@zorvy/sheet-operations";
import { CellKind, type SpreadsheetModel } from "@zorvy/workbook";
import { sheetContext } from "../editing/PageSheetContext.ts";
import { type CellError, findCellError } from "./findCellError.ts";
import { t } from "./messages.ts";

/** Limits the search in long chains of formulas. */
const MAX_CELLS = 1000;

/**
 * Like `findCellError`, but also names the cell from which a formula gets its error, or the cells that refer to each
 * other in a circle. This calculates formulas, so it is for one cell at a time.
 */
export function explainCellError(model: SpreadsheetModel, sheet: number, range: Range): CellError | undefined {
  const error = findCellError(model, sheet, range);
  const cell: CellPath = [sheet, range[0], range[1]];
  if (!error || !("text" in error) || error.errorCode || !isError(model, cell)) return error;
  const addressOf = ([of, row, col]: CellPath) => {
    const address = toA1Text([row, col, row, col]);
    return of === sheet ? address : `${quoteSheetName(model.workbook.sheets.sheet[of]!.name ?? "")}!${address}`;
  };
  const circle = findCircle(model, cell);
  if (circle) return { text: t("error_circle", { cells: circle.map(addressOf).join(" → ") }) };
  const source = findSource(model, cell);
  const cause = source && findCellError(model, source[0], [source[1], source[2], source[1], source[2]]);
  return cause && "text" in cause ? { text: t("error_from", { cell: addressOf(source), text: cause.text }) } : error;
}

/** The first cell of a chain of formulas that pass on an error, or `undefined` if the error arises in `cell` itself. */
function findSource(model: SpreadsheetModel, cell: CellPath): CellPath | undefined {
  const seen = new Set([`${cell}`]);
  let source: CellPath | undefined;
  for (let at = cell; seen.size < MAX_CELLS; source = at) {
    const errors = errorsReadBy(model, at);
    if (!errors.length || seen.has(`${errors[0]}`) || !arisesFrom(model, at, errors)) return source;
    at = errors[0]!;
    seen.add(`${at}`);
  }
  return source;
}

/** Whether a formula has a value once the errors that it reads are replaced with numbers. */
function arisesFrom(model: SpreadsheetModel, cell: CellPath, errors: readonly CellPath[]): boolean {
  const context = new InstructionContext(model, sheetContext);
  const replaced = setCellValues(
    context,
    errors.map((path) => ({ path, value: 1 })),
  );
  const repaired = replaced.ok && context.finish()?.model;
  const answer = repaired && sheetContext.evaluate(repaired, `+${formulaAt(model, cell)}`, cell);
  return !!answer && "values" in answer && answer.values[0] !== null;
}

/** Returns the shortest path from a cell through its references back to itself, with the cell at both ends. */
function findCircle(model: SpreadsheetModel, cell: CellPath): readonly CellPath[] | undefined {
  if (!isInCircle(model, cell)) return undefined;
  const seen = new Set<string>();
  const ways: CellPath[][] = [[cell]];
  for (const way of ways) {
    if (ways.length > MAX_CELLS) return undefined;
    for (const next of errorsReadBy(model, way.at(-1)!)) {
      if (`${next}` === `${cell}`) return [...way, next];
      if (seen.has(`${next}`) || !isInCircle(model, next)) continue;
      seen.add(`${next}`);
      ways.push([...way, next]);
    }
  }
  return undefined;
}

/** Returns the cells with errors that the formula of a cell refers to. */
function errorsReadBy(model: SpreadsheetModel, cell: CellPath): CellPath[] {
  const errors: CellPath[] = [];
  for (const reference of extractFormulaPaths(formulaAt(model, cell))) {
    const path = cellsOfReference(model, cell[0], reference);
    if (!path) continue;
    model.worksheet[path[0]]!.sheetData.walk(rangeOf(path), (row, col) => {
      if (isError(model, [path[0], row, col])) errors.push([path[0], row, col]);
      return errors.length >= MAX_CELLS;
    });
  }
  return errors;
}

function formulaAt({ worksheet }: SpreadsheetModel, [sheet, row, col]: CellPath): string {
  return worksheet[sheet]!.sheetData.formulaAt(row, col)?.v_ ?? "";
}

function isError({ worksheet }: SpreadsheetModel, [sheet, row, col]: CellPath): boolean {
  return worksheet[sheet]!.sheetData.kindAt(row, col) === CellKind.Error;
}

function isInCircle({ worksheet }: SpreadsheetModel, [sheet, row, col]: CellPath): boolean {
  return worksheet[sheet]!.sheetData.cell(row, col)?.errorType === "has-cycle-ref";
}
