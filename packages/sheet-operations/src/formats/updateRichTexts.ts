/*
 * Passes each rich text in the given ranges through `transform` and stores the results as shared
 * strings. The new cells of a sheet are collected during the walk and written together at its end.
 */
import { groupPathsBySheet, limitRangeToGrid, type RangePath, rangeOf } from "@zorvy/ranges";
import { CellStore, type RichTextNode, richTextAt, type SharedString } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { writeCells } from "../context/writeCells.ts";
import { formattableRows } from "../lines/filteredRows.ts";
import { areEquivalentItems, findOrAdd } from "../styles/findOrAdd.ts";

/**
 * Replaces the rich text in some ranges, except for filtered-out rows. Other cells can share the same text, so it stays
 * in the workbook.
 */
export function updateRichTexts(
  context: InstructionContext,
  paths: readonly RangePath[],
  transform: (text: RichTextNode) => SharedString,
): void {
  for (const path of groupPathsBySheet(paths)) {
    const worksheet = context.worksheet(path[0]);
    const { sheetData } = worksheet;
    const [top, left, bottom, right] = limitRangeToGrid(rangeOf(path));
    const changed = new CellStore();
    const update = (row: number, col: number) => {
      const text = richTextAt(context.model, [path[0], row, col]);
      if (!text) return;
      const next = transform(text);
      // An unchanged text adds neither a string nor a cell, so a change without effect isn't an
      // edit.
      if (areEquivalentItems(next, text)) return;
      // Inline text is dropped because the cell now refers to a shared string by its index. The
      // other fields, such as the style, stay.
      const { is, ...cell } = sheetData.cell(row, col)!;
      changed.setCell(row, col, { ...cell, t: "s", v: { v_: `${findOrAdd(context, "si", next)}` } });
    };
    for (const [first, last] of formattableRows(worksheet, [top, bottom])) {
      sheetData.walk([first, left, last, right], update, { byColumns: true });
    }
    writeCells(context, path[0], changed);
  }
}
