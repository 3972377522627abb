import { LOST_REFERENCE } from "@zorvy/formulas";
import type { SpreadsheetModel } from "@zorvy/workbook";
import type { CellsNode } from "../formula/FormulaNode.ts";
import type { FormulaLibrary } from "./FormulaLibrary.ts";

/**
 * The names, in lower case, that have come, gone or changed their meaning between two states of a workbook: defined
 * names and tables, and the names that lead to one of these. Without a change of theirs, names also change with the
 * sheets that they name.
 */
export function changedNames(
  before: SpreadsheetModel,
  after: SpreadsheetModel,
  library: FormulaLibrary,
  readsOthers: ((cells: CellsNode) => boolean) | undefined,
): ReadonlySet<string> {
  const hasSameTables = after.worksheet.every((sheet, at) => sheet?.tableParts === before.worksheet[at]?.tableParts);
  // Most edits are in cells.
  if (hasSameTables && !readsOthers && after.workbook.definedNames === before.workbook.definedNames) return new Set();
  const [old, current] = [meaningsOf(before), meaningsOf(after)];
  const changed = [...old, ...current].flatMap(([meaning, name]) =>
    old.has(meaning) && current.has(meaning) ? [] : [name],
  );
  for (const { name = "", v_: text } of readsOthers ? after.workbook.definedNames.definedName : []) {
    if (library.get(text, 0, 0).description.cells.some(readsOthers!)) changed.push(name.toLowerCase());
  }
  return withNamesOfNames(changed, after, library);
}

/** The names, in lower case, that lead to cells which are gone. */
export function lostNames(model: SpreadsheetModel, library: FormulaLibrary): ReadonlySet<string> {
  const lost = model.workbook.definedNames.definedName.filter(({ v_: text }) => text.includes(LOST_REFERENCE));
  return withNamesOfNames(
    lost.map(({ name = "" }) => name.toLowerCase()),
    model,
    library,
  );
}

/** Some names, and those that lead to one of them. */
function withNamesOfNames(
  first: readonly string[],
  { workbook }: SpreadsheetModel,
  library: FormulaLibrary,
): ReadonlySet<string> {
  const all = new Set(first);
  for (let count = 0; count < all.size; ) {
    count = all.size;
    for (const { name = "", v_: text } of workbook.definedNames.definedName) {
      const { names, tables } = library.get(text, 0, 0).description;
      const leadsThere =
        names.some((other) => all.has(other.name.toLowerCase())) ||
        tables.some(({ table = "" }) => all.has(table.toLowerCase()));
      if (leadsThere) all.add(name.toLowerCase());
    }
  }
  return all;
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
