import {
  extractFormulaPaths,
  type FormulaReference,
  LOST_REFERENCE,
  normalizeFormula,
  shiftFormulaRelative,
} from "@zorvy/formulas";
import type { CellPath } from "@zorvy/ranges";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { tableNameAt } from "../areas/tablesAndPivotTablesOf.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { cellsOfTable } from "../references/cellsOfReference.ts";
import { resolveDefinedName } from "../references/resolveDefinedName.ts";
import { sheetIndexByName } from "../references/sheetIndexByName.ts";
import { getCellEditText } from "../typing/getCellEditText.ts";

/** A formula that is copied to another workbook. */
export interface CopiedFormula {
  /** The formula in English, beginning with "=". */
  readonly text: string;
  /** The original cell. */
  readonly from: readonly [row: number, col: number];
}

/**
 * Returns the formula of a cell for other workbooks. Returns `undefined` if it fills several cells, or if the copy
 * skips rows and the formula refers to other rows than its own.
 */
export function copiedFormulaAt(
  model: SpreadsheetModel,
  [sheet, row, col]: CellPath,
  { skipsRows = false } = {},
): CopiedFormula | undefined {
  const formula = model.worksheet[sheet]!.sheetData.formulaAt(row, col);
  const fillsOthers = formula?.t === "dataTable" || (formula?.t === "array" && formula.ref?.includes(":"));
  if (!formula || fillsOthers || formula.validation_ === false) return undefined;
  const text = getCellEditText(model, [sheet, row, col], "en");
  return skipsRows && !readsOnlyRow(text, row) ? undefined : { text, from: [row, col] };
}

/**
 * Returns the formula as it reads in the cell where it is pasted. Returns `undefined` if it would refer to something
 * that this workbook doesn't have, so that its value is pasted instead.
 */
export function adjustCopiedFormula(
  context: InstructionContext,
  { text, from }: CopiedFormula,
  path: CellPath,
  { skipsRows = false } = {},
): string | undefined {
  const [sheet, row, col] = path;
  if (skipsRows && !readsOnlyRow(text, from[0])) return undefined;
  const landed = `=${shiftFormulaRelative(text.slice(1), from, [row, col])}`;
  const table = tableNameAt(context, path);
  const { value, valid } = normalizeFormula(landed, table);
  if (!valid || value.includes(LOST_REFERENCE)) return undefined;
  const isThere = (reference: FormulaReference) => canResolveReference(context.model, sheet, reference);
  const references = extractFormulaPaths(value.slice(1));
  const isInTable = references.every(
    (reference) => reference.kind !== "table" || reference.table === table || !reference.isOfOwnRow,
  );
  return isInTable && references.every(isThere) ? landed : undefined;
}

function readsOnlyRow(text: string, row: number): boolean {
  return extractFormulaPaths(text.slice(1)).every(
    (reference) => reference.kind !== "range" || (reference.path[0] === row && reference.path[2] === row),
  );
}

/** Whether the target of a reference exists in the workbook. */
export function canResolveReference(model: SpreadsheetModel, ownSheet: number, reference: FormulaReference): boolean {
  const { workbook, reference: first, reference2: last } = reference;
  const isKnown = (name: string | undefined) => name === undefined || sheetIndexByName(model, name) !== undefined;
  if (workbook !== undefined || !isKnown(first) || !isKnown(last)) return false;
  if (reference.kind === "table") return !!cellsOfTable(model, reference);
  if (reference.kind !== "name") return reference.kind === "range";
  const { name } = reference;
  const sheet = first === undefined ? ownSheet : sheetIndexByName(model, first);
  return isFormulaVariable(name) || resolveDefinedName(model, name, sheet) !== undefined;
}

/** Whether a name is defined by LET or LAMBDA in the formula itself. */
export function isFormulaVariable(name: string): boolean {
  return /^_xlpm\./i.test(name);
}
