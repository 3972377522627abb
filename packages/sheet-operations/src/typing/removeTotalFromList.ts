import { type CellPath, containsCell, type Range, subtractRanges } from "@zorvy/ranges";
import { CellKind } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { ruleFields } from "../following/adjustRule.ts";
import { EditedField } from "../following/EditedField.ts";
import { rangesOfRule, setRuleRanges } from "../following/ruleRanges.ts";
import { extendList, extensibleListsIn } from "../tables/extendTables.ts";
import { isTotal } from "../tables/isTotal.ts";
import { emptyCells } from "../values/emptyCells.ts";

/**
 * Removes the row of a new total from its list. To be called after a formula was written. A label below a list first
 * extends the list by its row, and only the formula next to the label may show that the row is a total. Rows below the
 * total that contain only labels are removed from the list, too.
 */
export function removeTotalFromList(context: InstructionContext, [sheet, row, col]: CellPath): void {
  const list = extensibleListsIn(context.model, sheet).find(({ path: [, ...range], table }) => {
    return containsCell(range, row, col) && row > range[0] + (table?.headerRowCount ?? 1);
  });
  // A file may have totals within a table on purpose.
  if (!list || !isTotal(context.model, [sheet, row, col]) || isTotal(context.before, [sheet, row, col])) return;
  const [, , left, bottom, right] = list.path;
  const leaving: Range = [row, left, bottom, right];
  const { sheetData } = context.worksheet(sheet);
  const ofColumns: CellPath[] = [];
  let [hasLabel, hasEntries] = [false, false];
  sheetData.walk(leaving, (at, column) => {
    const kind = sheetData.kindAt(at, column);
    const isFormula = !!sheetData.formulaAt(at, column);
    if (isFormula && isTotal(context.model, [sheet, at, column])) return;
    if (isFormula && list.table?.tableColumns?.tableColumn[column - left]?.calculatedColumnFormula)
      ofColumns.push([sheet, at, column]);
    else if (!isFormula && (kind === CellKind.SharedString || kind === CellKind.InlineString))
      hasLabel ||= at === row && column < col;
    else hasEntries ||= isFormula || kind > CellKind.Blank;
  });
  if (!hasLabel || hasEntries) return;

  extendList(context, list, row - 1 - bottom);
  for (const [, at, column] of ofColumns) emptyCells(context, [sheet, at, column, at, column]);
  const fields = new EditedField(context, ["worksheet", sheet]);
  for (const form of Object.values(ruleFields)) {
    for (const rule of fields.each(form.pattern)) {
      const ranges = rangesOfRule(rule, form);
      const isOfList = ranges.some(([top, , last]) => top < row && last === bottom);
      if (isOfList) setRuleRanges(rule, form, subtractRanges(ranges, [leaving]));
    }
  }
}
