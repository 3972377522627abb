import { type CellPath, containsCell, type Range, subtractRanges } from "@zorvy/ranges";
import { CellKind } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { EditedField } from "../following/EditedField.ts";
import { ruleForms } from "../following/followRule.ts";
import { rangesOfRule, setRuleRanges } from "../following/ruleRanges.ts";
import { extendList, extensibleListsIn } from "../tables/extendTables.ts";
import { isTotal } from "../tables/isTotal.ts";
import { emptyCells } from "../values/emptyCells.ts";

/**
 * Comes after a formula has been written. A list takes in the row below it as soon as that has a label, and the formula
 * may tell only then that it is a total of the list. So the row leaves the list again, with those below it that have
 * nothing but labels, too.
 */
export function releaseTotal(context: InstructionContext, [sheet, row, col]: CellPath): void {
  const list = extensibleListsIn(context.model, sheet).find(({ path: [, ...range], table }) => {
    return containsCell(range, row, col) && row > range[0] + (table?.headerRowCount ?? 1);
  });
  // The author of a file may want totals in a table.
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
  for (const form of Object.values(ruleForms)) {
    for (const rule of fields.each(form.pattern)) {
      const ranges = rangesOfRule(rule, form);
      const isOfList = ranges.some(([top, , last]) => top < row && last === bottom);
      if (isOfList) setRuleRanges(rule, form, subtractRanges(ranges, [leaving]));
    }
  }
}
