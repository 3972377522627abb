import { hasContent } from "@zorvy/instructions";
import { subtractRanges } from "@zorvy/ranges";
import { err } from "@zorvy/utils";
import { mergeIndexOf } from "../areas/mergeIndexOf.ts";
import { mergeSelections } from "../merges/mergeSelections.ts";
import { freezePanes } from "../views/freezePanes.ts";
import { type RandomOperation, randomOperations } from "./randomOperations.ts";

/**
 * Operations that neither write nor delete values, nor move them to other rows of a list. The results of formulas must
 * not change after them.
 */
export const valuePreservingOperations: Readonly<Record<string, RandomOperation>> = {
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
  /** Merges only cells of which all but the first are empty. */
  mergeSelections(context, dice) {
    const [sheet, row, col] = dice.cell(context.model);
    const [top, left] = [Math.max(row - dice.below(2), 0), Math.max(col - dice.below(2), 0)];
    const range = [top, left, row, col + dice.below(2)] as const;
    const others = subtractRanges([range], [[top, left, top, left]]);
    const worksheet = context.worksheet(sheet);
    if (others.some((part) => hasContent(worksheet.sheetData, part))) return err("has-values");
    // Merged cells that overlap the range would be merged with it.
    if (mergeIndexOf(worksheet).intersects(range)) return err("meets-merge");
    return mergeSelections(context, sheet, [range], { alignCenter: dice.oneIn(2), across: dice.oneIn(3) });
  },
  freezePanes: (context, dice) =>
    freezePanes(context, dice.sheet(context.model), { numFrozenRows: dice.below(4), numFrozenColumns: dice.below(3) }),
};
