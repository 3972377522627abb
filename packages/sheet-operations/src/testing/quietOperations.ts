import { hasContent } from "@zorvy/instructions";
import { subtractRanges } from "@zorvy/ranges";
import { err } from "@zorvy/utils";
import { mergeIndexOf } from "../areas/mergeIndexOf.ts";
import { mergeSelections } from "../merges/mergeSelections.ts";
import { freezePanes } from "../views/freezePanes.ts";
import { type RandomOperation, randomOperations } from "./randomOperations.ts";

/**
 * Those that write no value, take none away and move none to another row of its list. So no formula gives anything else
 * for them.
 */
export const quietOperations: Readonly<Record<string, RandomOperation>> = {
  ...Object.fromEntries(
    [
      ...["clearFormats", "setFont", "setFill", "setAlignment", "setNumberFormat", "copyStyles", "applyBorders"],
      ...["unmergeCells", "setSize", "setRowsColumnsVisibility", "createFilter", "filterColumn", "clearFilter"],
      ...["insertRows", "insertColumns"],
      ...["addSheet", "copySheet", "moveSheet", "renameSheet", "setSheetColor", "setSheetHidden", "setSheetProtection"],
      ...["setNote", "createValidation", "removeValidations", "addRule", "renameName", "removeHyperlinks"],
      ...["createChart", "insertPicture", "removeDrawing"],
    ].map((name) => [name, randomOperations[name]!]),
  ),
  /** Only of cells of which none but the first has a value. */
  mergeSelections(context, dice) {
    const [sheet, row, col] = dice.cell(context.model);
    const [top, left] = [Math.max(row - dice.below(2), 0), Math.max(col - dice.below(2), 0)];
    const range = [top, left, row, col + dice.below(2)] as const;
    const others = subtractRanges([range], [[top, left, top, left]]);
    const worksheet = context.worksheet(sheet);
    if (others.some((part) => hasContent(worksheet.sheetData, part))) return err("has-values");
    // One that it meets would be merged with it.
    if (mergeIndexOf(worksheet).meets(range)) return err("meets-merge");
    return mergeSelections(context, sheet, [range], { alignCenter: dice.oneIn(2), across: dice.oneIn(3) });
  },
  freezePanes: (context, dice) =>
    freezePanes(context, dice.sheet(context.model), { numFrozenRows: dice.below(4), numFrozenColumns: dice.below(3) }),
};
