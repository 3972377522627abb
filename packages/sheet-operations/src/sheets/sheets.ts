import { SheetOp } from "@zorvy/instructions";
import { nextFreeNumberedName, ok } from "@zorvy/utils";
import type { NodeRecord, PartNode, SpreadsheetModel } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { refuse } from "../context/refuse.ts";
import { applyReferenceChange } from "../following/applyReferenceChange.ts";
import { EditedField } from "../following/EditedField.ts";
import { removeUnusedPivotCaches } from "../following/removeUnusedPivotCaches.ts";
import { removeUnusedSlicers } from "../following/removeUnusedSlicers.ts";
import { sheetRemoval, sheetRenaming } from "../following/sheetChanges.ts";
import { tableRemoval } from "../tables/tableChanges.ts";
import { newSheetId } from "./newSheetId.ts";
import { sheetNameRefusal } from "./sheetNames.ts";

/** Adds an empty sheet with the first free name, at `place` or at the end. Returns its index. */
export function addSheet(context: InstructionContext, place = Infinity): number {
  const names = context.model.workbook.sheets.sheet.map(({ name }) => name);
  const index = Math.min(place, names.length);
  context.add({
    t: SheetOp.AddWorksheet,
    path: [index],
    name: nextFreeNumberedName(context.host.newNames.sheet, names),
    ...newSheetId(context),
  });
  return index;
}

/**
 * Deletes a sheet with its own names, and the caches that only its pivot tables used. References to the sheet become
 * errors.
 */
export function deleteSheet(context: InstructionContext, sheet: number) {
  if (!otherShownSheets(context.model, sheet).length) return refuse("last-visible-sheet");
  const worksheet = context.model.worksheet[sheet];
  const changes = [
    sheetRemoval(context.model, sheet),
    ...(worksheet?.tableParts.tablePart.flatMap(({ table }) => (table ? [tableRemoval(sheet, table)] : [])) ?? []),
  ];
  applyReferenceChange(context, {
    reference(old, home) {
      if (home[0] === sheet) return old;
      return changes.reduce<typeof old | null>((next, change) => next && change.reference(next, home), old);
    },
  });
  context.add({ t: SheetOp.DeleteWorksheet, path: [sheet] });
  if (worksheet?.pivotTables.length) removeUnusedPivotCaches(context);
  removeUnusedSlicers(context);
  return ok();
}

/** Moves a sheet to another index. */
export function moveSheet(context: InstructionContext, sheet: number, index: number): void {
  if (index !== sheet) context.add({ t: SheetOp.MoveWorksheet, path: [sheet], newId: index });
}

/** Renames a sheet, also in all references. */
export function renameSheet(context: InstructionContext, sheet: number, name: string) {
  const edited = entryOf(context, sheet).at<string>("name");
  if (name === edited.value) return ok();
  const refusal = sheetNameRefusal(context.model, name, sheet);
  if (refusal) return refuse(refusal);
  applyReferenceChange(context, sheetRenaming(edited.value, name));
  edited.set(name);
  return ok();
}

/** Sets the colour of a sheet's tab, or removes it if `color` is `undefined`. */
export function setSheetColor(
  context: InstructionContext,
  sheet: number,
  color?: NodeRecord<PartNode<"s:CT_Color">>,
): void {
  const content = contentOf(context, sheet);
  const properties = content.at("sheetPr");
  if (properties.value) properties.at("tabColor").set(color);
  else if (content.value && color) properties.set({ tabColor: color });
}

/** Hides or shows a sheet. If the active sheet is hidden, the next visible one becomes active. */
export function setSheetHidden(context: InstructionContext, sheet: number, isHidden: boolean) {
  const state = entryOf(context, sheet).at<string>("state");
  if (isHidden === ((state.value ?? "visible") !== "visible")) return ok();
  const others = otherShownSheets(context.model, sheet);
  if (isHidden && !others.length) return refuse("last-visible-sheet");
  state.set(isHidden ? "hidden" : undefined);
  if (!isHidden) return ok();
  // Other programs would apply input to a hidden sheet that is still selected.
  for (const selected of contentOf(context, sheet).each("sheetViews.sheetView.*.tabSelected")) selected.set(undefined);
  for (const view of new EditedField(context).each("workbook.bookViews.workbookView.*")) {
    if ((view.value.activeTab ?? 0) === sheet)
      view.at("activeTab").set(others.find((at) => at > sheet) ?? others.at(-1));
  }
  return ok();
}

/**
 * Sets the sheet that is active when the workbook is opened. Deselects all others, because other programs apply input
 * to all selected sheets.
 */
export function setActiveSheet(context: InstructionContext, sheet: number): void {
  const { sheets, bookViews } = context.model.workbook;
  if ((bookViews?.workbookView[0]?.activeTab ?? 0) === sheet) return;
  // A recovery copy of an earlier version may have no view.
  if (!bookViews?.workbookView.length) context.update(["workbook"], "bookViews", { workbookView: [{}] });
  context.update(["workbook", "bookViews", "workbookView", 0], "activeTab", sheet);
  for (const index of sheets.sheet.keys()) {
    const isActive = index === sheet;
    for (const view of contentOf(context, index).each("sheetViews.sheetView.*"))
      if ((view.value.tabSelected ?? false) !== isActive) view.at("tabSelected").set(isActive || undefined);
  }
}

const PROTECTED =
  `deleteColumns deleteRows formatCells formatColumns formatRows insertColumns insertHyperlinks insertRows
  objects pivotTables scenarios sort`.split(/\s+/);

/** Protects a sheet against everything except selecting, or removes the protection if `protection.sheet` isn't set. */
export function setSheetProtection(
  context: InstructionContext,
  sheet: number,
  protection: NodeRecord<PartNode<"s:CT_SheetProtection">>,
): void {
  const flags = Object.fromEntries(PROTECTED.map((name) => [name, protection.sheet ?? false]));
  const selecting = { selectLockedCells: false, selectUnlockedCells: false };
  context.update(["worksheet", sheet], "sheetProtection", { ...protection, ...flags, ...selecting });
}

function entryOf(context: InstructionContext, sheet: number): EditedField {
  return new EditedField(context, ["workbook", "sheets", "sheet", sheet]);
}

/** Returns the worksheet or chart sheet. */
function contentOf(context: InstructionContext, sheet: number): EditedField {
  return context.model.worksheet[sheet]
    ? new EditedField(context, ["worksheet", sheet])
    : entryOf(context, sheet).at("chartsheet");
}

function otherShownSheets({ workbook }: SpreadsheetModel, sheet: number): number[] {
  return workbook.sheets.sheet.flatMap(({ state = "visible" }, at) => (state === "visible" && at !== sheet ? at : []));
}
