import { nameOfCopy, SheetOp } from "@zorvy/instructions";
import { rangeOf } from "@zorvy/ranges";
import { ok } from "@zorvy/utils";
import { type AnchorNode, cloneFrom, cloneFromPart } from "@zorvy/workbook";
import { tablesAndPivotTablesOf } from "../areas/tablesAndPivotTablesOf.ts";
import { renewNoteShapeIds } from "../comments/shapeIds.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { refuse } from "../context/refuse.ts";
import { sheetFormulas } from "../following/adjustedFields.ts";
import { adjustFields } from "../following/applyReferenceChange.ts";
import { EditedField } from "../following/EditedField.ts";
import { adjustFormulaText, type ReferenceChange } from "../following/ReferenceChange.ts";
import { rewriteCellFormulas } from "../following/rewriteCellFormulas.ts";
import { sheetRenaming } from "../following/sheetChanges.ts";
import { addCopyOfTable, tableRenaming } from "../tables/copyTables.ts";
import { newSheetId } from "./newSheetId.ts";

/**
 * Copies a worksheet and returns the index of the copy, which follows the original. Tables, drawings and the sheet's
 * own names are copied and refer to the copy. Pivot tables aren't. Names of the workbook still refer to the original.
 */
export function copySheet(context: InstructionContext, sheet: number) {
  if (!context.model.worksheet[sheet]) return refuse("no-worksheet");
  const names = context.model.workbook.sheets.sheet.map((entry) => entry.name!);
  const oldName = names[sheet]!;
  const [index, name] = [sheet + 1, nameOfCopy(oldName, names)];
  const sheetNames = sheetRenaming(oldName, name);
  const ownNames = context.model.workbook.definedNames.definedName.filter(({ localSheetId }) => localSheetId === sheet);
  context.add({ t: SheetOp.AddWorksheet, path: [index], name, copyIndex: sheet, ...newSheetId(context) });
  renewNoteShapeIds(context, index);

  const newNames = new Map<string, string>();
  for (const { table, path } of tablesAndPivotTablesOf(context.model, sheet)) {
    if (!table) continue;
    newNames.set(table.displayName!.toLowerCase(), addCopyOfTable(context, table, [index, ...rangeOf(path)]));
  }
  const tables = tableRenaming(newNames);
  const change: ReferenceChange = {
    reference(old, home) {
      const next = sheetNames.reference(old, home);
      return next && tables.reference(next, home);
    },
  };
  if (newNames.size) rewriteCellFormulas(context, tables, [index]);

  for (const own of ownNames) {
    const copy = cloneFrom(own, { localSheetId: index, v_: adjustFormulaText(change, own.v_, [index]) });
    context.append(["workbook", "definedNames", "definedName"], copy);
  }
  const copy = new EditedField(context, ["worksheet", index]);
  const { part_, anchors } = context.worksheet(sheet).drawing.wsDr;
  const drawings = cloneFromPart(part_, "xdr:CT_Drawing", { anchors: anchors.filter(isCopyableDrawing) });
  for (const anchor of drawings.anchors) context.append([...copy.path, "drawing", "wsDr", "anchors"], anchor);
  for (const source of copy.each("drawing.wsDr.anchors.*.graphicFrame.graphic.graphicData.chartSpace.pivotSource")) {
    source.set(undefined);
  }
  adjustFields([copy], sheetFormulas, change);
  return ok(index);
}

/** A frame without a chart is a slicer, a diagram or the like, which can't occur twice in a workbook. */
function isCopyableDrawing({ graphicFrame, sp }: AnchorNode): boolean {
  // A shape can be the fallback for a slicer, for programs that don't support slicers.
  const alternatives = sp?.source_?.c_?.flatMap((branch) => branch.c_ ?? []);
  if (alternatives?.some(({ t_ }) => t_ === "xdr:graphicFrame")) return false;
  return !graphicFrame || !!graphicFrame.graphic?.graphicData?.chartSpace;
}
