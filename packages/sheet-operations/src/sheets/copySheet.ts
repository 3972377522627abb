import { SheetOp } from "@zorvy/instructions";
import { ok } from "@zorvy/utils";
import { type AnchorNode, cloneFrom, cloneOutOf } from "@zorvy/workbook";
import { renewNoteShapeIds } from "../comments/shapeIds.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { refuse } from "../context/refuse.ts";
import { formulaAfter } from "../following/Change.ts";
import { EditedField } from "../following/EditedField.ts";
import { followPlaces } from "../following/followChange.ts";
import { sheetFormulas } from "../following/places.ts";
import { sheetRenaming } from "./sheetChanges.ts";
import { nameOfCopy } from "./sheetNames.ts";

/**
 * Puts a copy behind a worksheet, and returns its index. It has the sheet's own names and its drawings, which read from the
 * copy, but not its tables and pivot tables.
 */
export function copySheet(context: InstructionContext, sheet: number) {
  if (!context.model.worksheet[sheet]) return refuse("no-worksheet");
  const oldName = context.model.workbook.sheets.sheet[sheet]!.name!;
  const [index, name] = [sheet + 1, nameOfCopy(context.model, oldName)];
  const change = sheetRenaming(oldName, name);
  context.add({ t: SheetOp.AddWorksheet, path: [index], name, copyIndex: sheet });
  renewNoteShapeIds(context, index);

  for (const own of context.model.workbook.definedNames.definedName.filter(
    ({ localSheetId }) => localSheetId === sheet,
  )) {
    const copy = cloneFrom(own, { localSheetId: index, v_: formulaAfter(change, own.v_, [index]) });
    context.append(["workbook", "definedNames", "definedName"], copy);
  }
  const copy = new EditedField(context, ["worksheet", index]);
  const { part_, anchors } = context.worksheet(sheet).drawing.wsDr;
  const drawings = cloneOutOf(part_, "xdr:CT_Drawing", { anchors: anchors.filter(isCopyableDrawing) });
  for (const anchor of drawings.anchors) context.append([...copy.path, "drawing", "wsDr", "anchors"], anchor);
  for (const source of copy.each("drawing.wsDr.anchors.*.graphicFrame.graphic.graphicData.chartSpace.pivotSource")) {
    source.set(undefined);
  }
  followPlaces([copy], sheetFormulas, change);
  return ok(index);
}

/** A frame that holds no chart is a slicer, a diagram or the like, of which a workbook can't have two. */
function isCopyableDrawing({ graphicFrame, sp }: AnchorNode): boolean {
  // A shape may only stand in for such a frame.
  const alternatives = sp?.source_?.c_?.flatMap((branch) => branch.c_ ?? []);
  if (alternatives?.some(({ t_ }) => t_ === "xdr:graphicFrame")) return false;
  return !graphicFrame || !!graphicFrame.graphic?.graphicData?.chartSpace;
}
