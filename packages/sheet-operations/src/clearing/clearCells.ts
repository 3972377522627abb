/*
 * Clears chosen aspects of cells by adding changes to the shared instruction context. Most steps
 * first pass the selection through `visibleParts`, which cuts it into blocks of rows that aren't
 * filtered out, and then work on one block at a time. Where values are cleared, two checks come
 * before the changes to a block, and the first refusal ends the call and is returned. `clearAll`
 * empties the cells first and leaves their formats to `clearFormats`.
 */
import { SheetOp } from "@zorvy/instructions";
import { groupPathsBySheet, limitRangeToGrid, markWholeRowsAndColumns, type RangePath, rangeOf } from "@zorvy/ranges";
import { ok, type Result } from "@zorvy/utils";
import { textOfRichText } from "@zorvy/workbook";
import { requireNoPivotTable } from "../areas/tablesAndPivotTablesOf.ts";
import { removeCommentsInPath } from "../comments/commentsInRange.ts";
import { removeConditionalFormats } from "../conditionalFormats/conditionalFormats.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { updateRichTexts } from "../formats/updateRichTexts.ts";
import { unfilteredRows } from "../lines/filteredRows.ts";
import { removeFormulaLinks } from "../links/formulaLinks.ts";
import { removeHyperlinksInPath, restoreLinkFormat } from "../links/hyperlinks.ts";
import { removeMerges } from "../merges/unmergeCells.ts";
import { updateStyles } from "../styles/updateStyles.ts";
import { removeDataValidations } from "../validations/dataValidations.ts";
import { clearOverwrittenArrays, emptyCells } from "../values/emptyCells.ts";
import { updateTableTexts } from "../values/updateTableTexts.ts";

/** Clears values, formulas and links, and keeps styles. Like the other functions here, it skips filtered-out rows. */
export function clearContents(
  context: InstructionContext,
  paths: readonly RangePath[],
): Result<undefined, "part-of-array" | "in-pivot-table"> {
  for (const path of visibleParts(context, paths)) {
    const allowed = requireNoPivotTable(context, path);
    if (!allowed.ok) return allowed;
    // Has to come before the cells are emptied, because an array formula that lies only partly in
    // this block is a reason to refuse.
    const released = clearOverwrittenArrays(context, path);
    if (!released.ok) return released;
    removeFormulaLinks(context, path);
    emptyCells(context, path);
    removeHyperlinksInPath(context, path);
    // Runs after the cells are emptied, so that the texts of tables are updated from the new
    // contents.
    updateTableTexts(context, path);
  }
  return ok();
}

/** Deletes comments and notes. */
export function clearComments(context: InstructionContext, paths: readonly RangePath[]): void {
  for (const path of visibleParts(context, paths)) removeCommentsInPath(context, path);
}

/** Removes links, and keeps their text. */
export function clearLinks(context: InstructionContext, paths: readonly RangePath[]): void {
  for (const path of visibleParts(context, paths)) removeHyperlinksInPath(context, path);
}

/** Removes data validations. */
export function clearValidations(context: InstructionContext, paths: readonly RangePath[]): void {
  for (const path of visibleParts(context, paths)) removeDataValidations(context, path[0], [rangeOf(path)]);
}

/** Removes styles, fonts of rich text, merged ranges and conditional formats. Links keep the format of links. */
export function clearFormats(context: InstructionContext, paths: readonly RangePath[]): void {
  // The two calls for styles and rich text get the original paths instead of the visible parts.
  // Style 0 is the default entry of the cell formats.
  updateStyles(context, paths, () => 0);
  updateRichTexts(context, paths, textOfRichText);
  for (const path of visibleParts(context, paths)) {
    removeMerges(context, path);
    removeConditionalFormats(context, path[0], [rangeOf(path)]);
    // Comes after the styles were reset to 0, which also took the format of links away from cells
    // that still have one.
    restoreLinkFormat(context, path);
  }
}

/** Clears contents and formats, and also removes comments and data validations. */
export function clearAll(
  context: InstructionContext,
  paths: readonly RangePath[],
): Result<undefined, "part-of-array" | "in-pivot-table"> {
  for (const path of visibleParts(context, paths)) {
    const allowed = requireNoPivotTable(context, path);
    if (!allowed.ok) return allowed;
    const released = clearOverwrittenArrays(context, path);
    if (!released.ok) return released;
    // Adds no instruction for a block without used cells, such as the empty rows below the data
    // when a whole sheet is cleared.
    if (context.worksheet(path[0]).sheetData.slice(rangeOf(path)).usedArea)
      context.add({ t: SheetOp.UpdateCells, path, rows: [] });
    // The format can stay for now because `clearFormats` resets it below. The links must be gone
    // by then, or `restoreLinkFormat` would give their cells the link format again.
    removeHyperlinksInPath(context, path, { keepsFormat: true });
    removeCommentsInPath(context, path);
    removeDataValidations(context, path[0], [rangeOf(path)]);
    updateTableTexts(context, path);
  }
  clearFormats(context, paths);
  return ok();
}

/**
 * Divides paths into blocks without filtered-out rows. For a whole sheet whose third row is
 * filtered out, these are rows 0 to 1 and row 3 to the last one.
 */
function visibleParts(context: InstructionContext, paths: readonly RangePath[]): RangePath[] {
  return groupPathsBySheet(paths).flatMap((path) => {
    // Whole rows and columns become real grid positions here, so that `unfilteredRows` gets actual
    // row numbers. Blocks that still span the grid are marked as whole again below.
    const [top, left, bottom, right] = limitRangeToGrid(rangeOf(path));
    const rows = unfilteredRows(context.worksheet(path[0]), [top, bottom]);
    return rows.map(([first, last]): RangePath => [path[0], ...markWholeRowsAndColumns([first, left, last, right])]);
  });
}
