import { extractFormulaPaths, type FormulaReference, isSameName, type TableReference } from "@zorvy/formulas";
import type { RangePath } from "@zorvy/ranges";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { tablesAndPivotTablesOf } from "../areas/tablesAndPivotTablesOf.ts";
import { resolveDefinedName } from "./resolveDefinedName.ts";
import { sheetIndexByName } from "./sheetIndexByName.ts";

/** Returns the reference if a formula consists of nothing else. */
export function singleReferenceOf(formula: string): FormulaReference | undefined {
  const [reference, ...others] = extractFormulaPaths(formula);
  return reference?.start === 0 && reference.end === formula.length && !others.length ? reference : undefined;
}

/**
 * Returns the cells that a reference in a formula of a sheet leads to, directly or through a defined name. For a table,
 * these are its data.
 */
export function cellsOfReference(
  model: SpreadsheetModel,
  ownSheet: number,
  reference: FormulaReference | undefined,
): RangePath | undefined {
  const target =
    reference?.kind === "name"
      ? singleReferenceOf(resolveDefinedName(model, reference.name, ownSheet) ?? "")
      : reference;
  if (!target || target.workbook !== undefined) return undefined;
  if (target.kind === "table") return cellsOfTable(model, target);
  if (target.kind !== "range") return undefined;
  const sheet = target.reference === undefined ? ownSheet : (sheetIndexByName(model, target.reference) ?? -1);
  return model.worksheet[sheet] && [sheet, ...target.path];
}

/** Whether a name refers to a single cell, or not to cells at all. */
export function isSingleCellName(model: SpreadsheetModel, ownSheet: number, name: string): boolean {
  const cells = cellsOfReference(model, ownSheet, { kind: "name", name });
  return !cells || (cells[1] === cells[3] && cells[2] === cells[4] && cells[1] >= 0 && cells[2] >= 0);
}

/** Returns the data of a table, or of some of its columns. */
export function cellsOfTable(model: SpreadsheetModel, { table: name, columns }: TableReference): RangePath | undefined {
  for (const sheet of model.worksheet.keys()) {
    for (const { path, table } of tablesAndPivotTablesOf(model, sheet)) {
      if (!table || !isSameName(table.displayName, name)) continue;
      const names = table.tableColumns?.tableColumn.map((column) => column.name) ?? [];
      const found = columns.map((column) => names.findIndex((other) => isSameName(other, column)));
      const [, top, left, bottom, right] = path;
      const [first = 0, last = found.length ? first : right - left] = found;
      if (found.includes(-1)) return undefined;
      const [headers, totals] = [table.headerRowCount ?? 1, table.totalsRowCount ?? 0];
      return [sheet, top + headers, left + Math.min(first, last), bottom - totals, left + Math.max(first, last)];
    }
  }
  return undefined;
}
