import { LOST_REFERENCE } from "@zorvy/formulas";
import type { SpreadsheetModel } from "@zorvy/workbook";
import type { CellsNode } from "../formula/FormulaNode.ts";
import type { FormulaLibrary } from "./FormulaLibrary.ts";

/**
 * Returns the lowercase names that were added, removed or changed between two states of a workbook: defined names and
 * tables, and defined names that use one of these. `readsOthers` tells whether a reference is affected by changed
 * sheets.
 */
export function findChangedNames(
  before: SpreadsheetModel,
  after: SpreadsheetModel,
  library: FormulaLibrary,
  readsOthers: ((cells: CellsNode) => boolean) | undefined,
): ReadonlySet<string> {
  const hasSameTables = after.worksheet.every((sheet, at) => sheet?.tableParts === before.worksheet[at]?.tableParts);
  // A fast exit, as most edits only change cells.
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

/** Returns the lowercase defined names that refer to deleted cells. */
export function namesWithLostCells(model: SpreadsheetModel, library: FormulaLibrary): ReadonlySet<string> {
  const lost = model.workbook.definedNames.definedName.filter(({ v_: text }) => text.includes(LOST_REFERENCE));
  return withNamesOfNames(
    lost.map(({ name = "" }) => name.toLowerCase()),
    model,
    library,
  );
}

/** Returns some names, and all defined names that use one of them directly or indirectly. */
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

/** Returns the nodes that define names and tables, each with its lowercase name. */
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
