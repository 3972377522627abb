import { fromA1Text, type RangePath, toA1Text } from "@zorvy/ranges";
import { nextFreeNumberedName } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import type { TableNode } from "../areas/tablesAndPivotTablesOf.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import type { ReferenceChange } from "../following/ReferenceChange.ts";

/**
 * The fields of a table or its columns that aren't copied: those of the query or XML map that fills the table, and ids
 * that must be unique.
 */
const OF_ORIGINAL = /^(part_|tableType|connectionId|queryTableFieldId|uniqueName|xmlColumnPr|mc:Ignorable|.+:uid)$/;

/** Adds a table for cells that were copied from another table, and returns its name. */
export function addCopyOfTable(context: InstructionContext, table: TableNode, path: RangePath): string {
  const [sheet, ...range] = path;
  const tables = context.model.worksheet.flatMap((worksheet) => worksheet?.tableParts.tablePart ?? []);
  const name = freeTableName(context.model, table.displayName ?? "Table");
  const copy: TableNode = JSON.parse(JSON.stringify(table), (key, value) =>
    OF_ORIGINAL.test(key) ? undefined : value,
  );
  const id = Math.max(0, ...tables.map((part) => part.table?.id ?? 0)) + 1;
  const { totalsRowCount = 0, autoFilter, sortState: _, ...kept } = copy;
  const [top, left, bottom, right] = range;
  const filter = autoFilter?.ref && { autoFilter: { ref: toA1Text([top, left, bottom - totalsRowCount, right]) } };
  const content = { ...kept, ...(totalsRowCount && { totalsRowCount }), ...filter, id, name, displayName: name };
  context.append(["worksheet", sheet, "tableParts", "tablePart"], { table: { ...content, ref: toA1Text(range) } });
  return name;
}

/** The change that makes references lead to other tables. The keys of `newNames` are the old names in lower case. */
export function tableRenaming(newNames: ReadonlyMap<string, string>): ReferenceChange {
  const renamed = (name: string | undefined) => newNames.get(name?.toLowerCase() ?? "");
  return {
    reference(old) {
      if (old.workbook !== undefined) return old;
      if (old.kind === "name" && old.reference === undefined) return { ...old, name: renamed(old.name) ?? old.name };
      return old.kind === "table" ? { ...old, table: renamed(old.table) ?? old.table } : old;
    },
  };
}

function freeTableName({ worksheet, workbook }: SpreadsheetModel, name: string): string {
  const taken = [
    ...worksheet.flatMap((sheet) => sheet?.tableParts.tablePart.map(({ table }) => table?.displayName) ?? []),
    ...workbook.definedNames.definedName.map((own) => own.name),
  ];
  const stem = name.replace(/\d+$/, "");
  const next = nextFreeNumberedName(stem, taken);
  // A name like "Tab1" could also be the address of a cell.
  return fromA1Text(next) || !stem || /^[rc]$/i.test(stem) ? nextFreeNumberedName(`${stem}_`, taken) : next;
}
