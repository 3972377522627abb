import { type FormulaReference, isSameName } from "@zorvy/formulas";
import { containsCell, fromA1Text } from "@zorvy/ranges";
import type { TableNode } from "../areas/tablesAndPivotTablesOf.ts";
import type { FormulaHome, ReferenceChange } from "../following/ReferenceChange.ts";

/** The change that breaks the references to a table when it is removed. */
export function tableRemoval(sheet: number, table: TableNode): ReferenceChange {
  const leadsThere = referenceTestFor(sheet, table);
  return { reference: (reference, home) => (leadsThere(reference, home) ? null : reference) };
}

/**
 * The change of references when the columns of a table are renamed. `newNames` has the names in the order of the
 * columns, and `undefined` for a deleted column.
 */
export function tableColumnsChange(
  sheet: number,
  table: TableNode,
  newNames: readonly (string | undefined)[],
): ReferenceChange {
  const leadsThere = referenceTestFor(sheet, table);
  const oldNames = table.tableColumns?.tableColumn.map(({ name }) => name) ?? [];
  return {
    reference(reference, home) {
      if (reference.kind !== "table" || !leadsThere(reference, home)) return reference;
      const indexes = reference.columns.map((column) => oldNames.findIndex((name) => isSameName(name, column)));
      if (indexes.every((index) => index < 0 || newNames[index] === oldNames[index])) return reference;
      const left = newNames.slice(Math.min(...indexes), Math.max(...indexes) + 1).filter((name) => name !== undefined);
      return left.length ? { ...reference, columns: indexes.length > 1 ? [left[0]!, left.at(-1)!] : left } : null;
    },
  };
}

function referenceTestFor(sheet: number, { displayName, ref = "" }: TableNode) {
  const range = fromA1Text(ref);
  return (reference: FormulaReference, [ownSheet, row, col]: FormulaHome): boolean => {
    if (reference.workbook) return false;
    if (reference.kind === "name") return isSameName(reference.name, displayName);
    if (reference.kind !== "table") return false;
    if (reference.table) return isSameName(reference.table, displayName);
    return ownSheet === sheet && !!range && row !== undefined && containsCell(range, row, col!);
  };
}
