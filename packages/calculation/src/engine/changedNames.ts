import type { SpreadsheetModel } from "@zorvy/workbook";
import type { FormulaLibrary } from "./FormulaLibrary.ts";

/**
 * The names, in lower case, that have come, gone or changed their meaning between two states of a workbook: defined names and
 * tables, and the names that lead to one of these.
 */
export function changedNames(before: SpreadsheetModel, after: SpreadsheetModel, library: FormulaLibrary): Set<string> {
  const changed = new Set<string>();
  const hasSameTables = after.worksheet.every((sheet, at) => sheet?.tableParts === before.worksheet[at]?.tableParts);
  // Most edits are in cells.
  if (hasSameTables && after.workbook.definedNames === before.workbook.definedNames) return changed;
  const [old, current] = [meaningsOf(before), meaningsOf(after)];
  for (const [meaning, name] of [...old, ...current]) {
    if (!old.has(meaning) || !current.has(meaning)) changed.add(name);
  }
  const names = after.workbook.definedNames.definedName;
  for (let count = 0; count < changed.size; ) {
    count = changed.size;
    for (const { name = "", v_: text } of names) {
      const { description } = library.get(text, 0, 0);
      if (description.names.some((other) => changed.has(other.name.toLowerCase()))) changed.add(name.toLowerCase());
      if (description.tables.some(({ table = "" }) => changed.has(table.toLowerCase())))
        changed.add(name.toLowerCase());
    }
  }
  return changed;
}

/** The nodes that give names their meanings, with the names. */
function meaningsOf({ workbook, worksheet }: SpreadsheetModel): Map<object, string> {
  const meanings = new Map<object, string>();
  for (const node of workbook.definedNames.definedName) meanings.set(node, (node.name ?? "").toLowerCase());
  for (const sheet of worksheet) {
    for (const { table } of sheet?.tableParts.tablePart ?? []) {
      if (table) meanings.set(table, (table.displayName ?? table.name ?? "").toLowerCase());
    }
  }
  return meanings;
}
