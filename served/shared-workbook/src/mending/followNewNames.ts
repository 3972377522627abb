import { isSameName } from "@zorvy/formulas";
import {
  columnsChange,
  followChange,
  type InstructionContext,
  nameRenaming,
  sheetRenaming,
} from "@zorvy/sheet-operations";
import { isEqual } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";

/**
 * Lets formulas follow the sheets, defined names and table columns that have other names than in the workbook `before`.
 * An edit that renames them knows only the formulas that were there when it was made, and not those that other users
 * have written since.
 */
export function followNewNames(context: InstructionContext, before: SpreadsheetModel): void {
  const { workbook } = context.model;
  if (workbook.sheets !== before.workbook.sheets) followSheets(context, before);
  if (workbook.definedNames !== before.workbook.definedNames) followDefinedNames(context, before);
  followColumns(context, before);
}

function followSheets(context: InstructionContext, before: SpreadsheetModel): void {
  const [old, present] = [before, context.model].map(({ workbook }) => workbook.sheets.sheet);
  const names = present!.map(({ name }) => name);
  for (const { sheetId, name = "" } of old!) {
    const next = present!.find((sheet) => sheet.sheetId === sheetId)?.name;
    if (next && isFree(name, names)) followChange(context, sheetRenaming(name, next));
  }
}

function followDefinedNames(context: InstructionContext, before: SpreadsheetModel): void {
  const [old, present] = [before, context.model].map(({ workbook }) => workbook.definedNames.definedName);
  // Otherwise some have been added or removed, and none renamed.
  if (old!.length !== present!.length) return;
  const names = present!.map(({ name }) => name);
  for (const [at, { name = "", localSheetId: sheetIndex }] of old!.entries()) {
    const next = present![at]!.name;
    if (next && isFree(name, names)) followChange(context, nameRenaming(before, { name, sheetIndex }, next));
  }
}

function followColumns(context: InstructionContext, before: SpreadsheetModel): void {
  const former = new Map(tablesIn(before).map(({ table }) => [table.id, table.tableColumns?.tableColumn]));
  for (const { sheet, table } of tablesIn(context.model)) {
    const [old, columns] = [former.get(table.id), table.tableColumns?.tableColumn];
    if (!old || !columns || old === columns) continue;
    // Otherwise some have been added or removed, and none renamed. New ones may have got the ids of those.
    if (!isEqual(old.map(idOf), columns.map(idOf))) continue;
    const names = columns.map(({ name }) => name);
    const called = columns.map((column) => {
      const name = old.find(({ id }) => id === column.id)?.name;
      return name !== undefined && isFree(name, names) ? { ...column, name } : column;
    });
    if (called.every((column, at) => column === columns[at])) continue;
    const tableThen = { ...table, tableColumns: { ...table.tableColumns!, tableColumn: called } };
    followChange(context, columnsChange(sheet, tableThen, names));
  }
}

function idOf({ id }: { readonly id?: number }): number | undefined {
  return id;
}

/** A name that something else has by now means that. */
function isFree(name: string, names: readonly (string | undefined)[]): boolean {
  return !names.some((other) => isSameName(other, name));
}

function tablesIn({ worksheet }: SpreadsheetModel) {
  return worksheet.flatMap((content, sheet) =>
    (content?.tableParts.tablePart ?? []).flatMap(({ table }) => (table ? { sheet, table } : [])),
  );
}
