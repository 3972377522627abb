import { absoluteReferenceText, isSameName } from "@zorvy/formulas";
import { fromA1Text, limitRangeToGrid } from "@zorvy/ranges";
import type { SpreadsheetModel } from "@zorvy/workbook";
import type { EditInstruction } from "../instruction/EditInstruction.ts";
import { SheetOp } from "../instruction/SheetOp.ts";

/** The hidden name by which other programs know the range of a sheet's filter. */
export const FILTER_NAME = "_xlnm._FilterDatabase";

/** What the hidden name of a sheet's filter says. Nothing without a filter. */
export function filterReference({ workbook, worksheet }: SpreadsheetModel, sheet: number): string | undefined {
  const range = fromA1Text(worksheet[sheet]?.autoFilter.ref ?? "");
  return range && absoluteReferenceText(workbook.sheets.sheet[sheet]!.name!, limitRangeToGrid(range));
}

/** What lets the hidden names follow from the filters again. Behind another user's cut they have moved as formulas do. */
export function renameFilters(model: SpreadsheetModel): EditInstruction[] {
  return model.workbook.definedNames.definedName.flatMap(({ name = "", localSheetId = -1, v_ }, at) => {
    const v = isSameName(name, FILTER_NAME) ? filterReference(model, localSheetId) : undefined;
    const path = ["workbook", "definedNames", "definedName", at];
    return v === undefined || v === v_ ? [] : [{ t: SheetOp.UpdateElement, path, prop: "v_", v }];
  });
}
