import type { InstructionContext } from "../context/InstructionContext.ts";
import { applyReferenceChange } from "../following/applyReferenceChange.ts";
import { tableColumnsChange } from "./tableChanges.ts";

/**
 * Renames the columns of a table, also in all formulas. The columns are renamed at once because two of them may swap
 * their names.
 */
export function renameTableColumns(
  context: InstructionContext,
  sheet: number,
  tableIndex: number,
  names: readonly string[],
): void {
  const table = context.worksheet(sheet).tableParts.tablePart[tableIndex]!.table!;
  const changed = table.tableColumns!.tableColumn.flatMap(({ name }, index) => (name === names[index] ? [] : [index]));
  if (!changed.length) return;
  applyReferenceChange(context, tableColumnsChange(sheet, table, names));
  const columns = ["worksheet", sheet, "tableParts", "tablePart", tableIndex, "table", "tableColumns", "tableColumn"];
  for (const index of changed) context.update([...columns, index], "name", names[index]);
}
