/*
 * Adds, deletes and moves the sheets of a workbook and returns the instructions that undo this. A
 * sheet lives in two parallel lists, its content and its entry, which are spliced at the same
 * index so that they stay aligned. After the lists have changed, the sheet indexes stored in
 * defined names and views are adjusted, and values that the reverse change wouldn't bring back get
 * their own rollback step.
 */
import { isSameName } from "@zorvy/formulas";
import { VError } from "@zorvy/utils";
import {
  createFromObject,
  InvalidValueError,
  type ModelPath,
  type SheetNode,
  type SpreadsheetModel,
  toModelValueAt,
  type WorkbookDraft,
  type WorksheetNode,
} from "@zorvy/workbook";
import type {
  AddWorksheet,
  DeleteElement,
  DeleteWorksheet,
  EditInstruction,
  MoveWorksheet,
} from "../instruction/EditInstruction.ts";
import { SheetOp } from "../instruction/SheetOp.ts";
import { type SheetChange, sheetIndexAfter } from "../instruction/sheetIndexAfter.ts";
import { copyWorksheet } from "./copyWorksheet.ts";
import { isIndexBelow, runDeleteElement } from "./elements.ts";

const ENTRIES = ["workbook", "sheets", "sheet"];
const NAMES = ["workbook", "definedNames", "definedName"];
const VIEWS = ["workbook", "bookViews", "workbookView"];

const BLANK_WORKSHEET = {
  sheetPr: {},
  dimension: { ref: "A1" },
  sheetViews: { sheetView: [{ tabSelected: false, workbookViewId: 0 }] },
  sheetFormatPr: { baseColWidth: 13, defaultColWidth: 13.4, defaultRowHeight: 14.25, customHeight: true },
  external_: false,
};

export function addWorksheet(draft: WorkbookDraft, instruction: AddWorksheet): EditInstruction[] {
  const { path, name, rollbackData } = instruction;
  const entries = draft.model.workbook.sheets.sheet;
  // An index past the end is accepted here and reduced below, so 9 in a workbook of three sheets
  // becomes 3.
  if (path.length !== 1 || !isIndexBelow(path[0], Infinity))
    throw new VError("Worksheet path is invalid", { additional: { path } });
  if (!name || entries.some((entry) => isSameName(entry.name ?? "", name)))
    throw new InvalidValueError("Worksheet name is invalid");
  const index = Math.min(path[0], entries.length);
  const ids = entries.map(({ sheetId }) => sheetId ?? 0);
  const oldId = rollbackData?.sheetId;
  // A restored sheet gets its old id back unless another sheet has taken it. Otherwise the highest
  // id plus one is used, so 1 and 4 lead to 5.
  const sheetId = oldId !== undefined && !ids.includes(oldId) ? oldId : Math.max(0, ...ids) + 1;
  const entry = rollbackData?.entry
    ? (toModelValueAt(draft.model, [...ENTRIES, index], { ...rollbackData.entry, name, sheetId }) as SheetNode)
    : createFromObject("s:CT_Sheet", { name, sheetId });
  // The content is built before the insertion, so `copyIndex` counts positions in the old list.
  insertSheet(draft, index, [newWorksheet(draft, instruction), entry]);
  return renumber(draft, { ...instruction, path: [index] }, { t: SheetOp.DeleteWorksheet, path: [index] });
}

export function deleteWorksheet(draft: WorkbookDraft, instruction: DeleteWorksheet): EditInstruction[] {
  const index = sheetAt(draft, instruction.path[0]);
  if (draft.model.workbook.sheets.sheet.length === 1) throw new InvalidValueError("Cannot delete the last worksheet");
  // The names must go while `index` still means this sheet; left in place, they would be
  // renumbered to a neighbouring sheet.
  const restoreNames = deletionsOfLocalNames(draft.model, index).flatMap((step) => runDeleteElement(draft, step));
  const [content, entry] = removeSheet(draft, index);
  const rollbackData = { ...(content && { content }), sheetId: entry.sheetId, entry };
  // The sheet has to return first, then its names in the reverse order of their deletion, which is
  // from the lowest index up.
  return [
    ...renumber(draft, instruction, { t: SheetOp.AddWorksheet, path: [index], name: entry.name!, rollbackData }),
    ...restoreNames.reverse(),
  ];
}

/**
 * Returns the instructions that delete a sheet's local names. Only needed separately for undo, as deleting a sheet
 * includes this.
 */
export function deletionsOfLocalNames({ workbook }: SpreadsheetModel, sheet: number): DeleteElement[] {
  const own = workbook.definedNames.definedName.flatMap(({ localSheetId }, at) => (localSheetId === sheet ? at : []));
  // Deleting from the end keeps the remaining indexes valid: for names at 1 and 3, 3 goes first.
  return own.reverse().map((at) => ({ t: SheetOp.DeleteElement, path: [...NAMES, at] }));
}

export function moveWorksheet(draft: WorkbookDraft, instruction: MoveWorksheet): EditInstruction[] {
  const [from, to] = [sheetAt(draft, instruction.path[0]), sheetAt(draft, instruction.newId)];
  if (draft.model.workbook.sheets.sheet.length === 1) throw new InvalidValueError("Cannot update the last worksheet");
  // The target index counts without the moved sheet: moving A to 2 in A, B, C first leaves B, C
  // and then gives B, C, A.
  insertSheet(draft, to, removeSheet(draft, from));
  return renumber(draft, instruction, { t: SheetOp.MoveWorksheet, path: [to], newId: from });
}

/**
 * Content from a rollback takes precedence over a copy, and a copy over a blank sheet.
 */
function newWorksheet(
  draft: WorkbookDraft,
  { path, name, copyIndex, rollbackData }: AddWorksheet,
): WorksheetNode | undefined {
  const { content, entry } = rollbackData ?? {};
  if (content) {
    const record = typeof content === "string" ? JSON.parse(content) : content;
    return toModelValueAt(draft.model, ["worksheet", 0], record) as WorksheetNode;
  }
  // For other kinds of sheets, such as charts, the entry contains everything.
  if (entry) return undefined;
  if (copyIndex === undefined) return createFromObject("s:CT_Worksheet", BLANK_WORKSHEET);
  const source = isIndexBelow(copyIndex, Infinity) && copyIndex !== path[0] && draft.model.worksheet[copyIndex];
  if (!source) throw new VError("Copy index is invalid", { additional: { copyIndex } });
  draft.freeze(source);
  return copyWorksheet(source, name);
}

function sheetAt(draft: WorkbookDraft, index: number): number {
  if (Number.isInteger(index) && draft.model.workbook.sheets.sheet[index]) return index;
  throw new VError("Worksheet by path not found", { additional: { path: [index] } });
}

/**
 * A sheet such as a chart has an entry but no worksheet. Its `undefined` still takes a place in
 * the list, so that both lists use the same indexes.
 */
type Sheet = readonly [WorksheetNode | undefined, SheetNode];

function insertSheet(draft: WorkbookDraft, index: number, [worksheet, entry]: Sheet): void {
  draft.writable(["worksheet"])!.splice(index, 0, worksheet);
  draft.writable(ENTRIES)!.splice(index, 0, entry);
}

function removeSheet(draft: WorkbookDraft, index: number): Sheet {
  return [draft.writable(["worksheet"])!.splice(index, 1)[0], draft.writable(ENTRIES)!.splice(index, 1)[0]];
}

/**
 * Adjusts all fields that contain the index of a sheet. Returns the reverse change, and instructions for what it
 * doesn't restore.
 */
function renumber(draft: WorkbookDraft, change: SheetChange, reverse: SheetChange): EditInstruction[] {
  // This is read after the sheets were changed, so `sheets` has the new order, as `shownNear`
  // needs to find a replacement for a deleted sheet.
  const { bookViews, definedNames, sheets } = draft.model.workbook;
  const rollback: EditInstruction[] = [reverse];
  const follow = (path: ModelPath, prop: string, old: number | undefined) => {
    // If the first sheet was the first visible tab, the new first sheet is.
    const after = (index: number, step: SheetChange) =>
      prop === "firstSheet" && !index ? 0 : sheetIndexAfter(index, step);
    const index = after(old ?? 0, change) ?? shownNear(sheets.sheet, old ?? 0);
    // A missing value counts as 0 and stays missing if the index remains 0, so nothing is written
    // for it.
    const value = index === (old ?? 0) ? old : index;
    if (value !== old) draft.writable(path)![prop] = value;
    // The reverse change is tried out on the new index. If the sheet at 2 of four visible ones is
    // deleted while active, the tab stays at 2, but adding the sheet again would shift it to 3, so
    // a step that restores 2 is needed.
    const back = after(index, reverse);
    if ((back === index ? value : back) !== old)
      rollback.push({ t: SheetOp.UpdateElement, path, prop, ...(old !== undefined && { v: old }) });
  };
  for (const [at, { localSheetId }] of definedNames.definedName.entries()) {
    if (localSheetId !== undefined) follow([...NAMES, at], "localSheetId", localSheetId);
  }
  for (const [at, { activeTab, firstSheet }] of bookViews?.workbookView.entries() ?? []) {
    follow([...VIEWS, at], "activeTab", activeTab);
    follow([...VIEWS, at], "firstSheet", firstSheet);
  }
  return rollback;
}

/** Returns the index of the visible sheet at or after `index`, or else of the last one before it. */
function shownNear(entries: readonly SheetNode[], index: number): number {
  const shown = entries.flatMap(({ state = "visible" }, at) => (state === "visible" ? at : []));
  // With the sheets at 0 and 3 visible, 1 leads to 3, and 4 falls back to 3.
  return shown.find((at) => at >= index) ?? shown.at(-1) ?? 0;
}
