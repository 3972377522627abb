import { type Action, actionChoice, type Choice, type Entry } from "@zorvy/editor-shared";
import type { Point } from "@zorvy/graphics";
import {
  addSheet,
  copySheet,
  deleteSheet,
  hexOfColor,
  type InstructionContext,
  moveSheet,
  type Refusal,
  renameSheet,
  setSheetColor,
  setSheetHidden,
  usableSheetName,
} from "@zorvy/sheet-operations";
import { Initable, observable, service } from "@zorvy/signals";
import type { Result } from "@zorvy/utils";
import { confirmAction } from "../dialogs/confirmAction.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { t } from "./messages.ts";
import { sheetsStore } from "./SheetsStore.ts";
import { showRenamingNotice } from "./showRenamingNotice.ts";

/** The state of the sheet tabs that isn't part of the workbook. */
class SheetTabsState extends Initable {
  /** The id of the sheet that is being renamed. */
  @observable.ref accessor renamed: number | undefined;
  /** The open menu: that of the sheet `sheetId`, or the list of all sheets. */
  @observable.ref accessor opened: { readonly sheetId?: number; readonly anchor: Point } | undefined;

  /**
   * Closes the field or menu of a tab that disappears. Otherwise it would open again if undo restores the sheet later.
   */
  override init(): void {
    super.init();
    const isGone = (id: number | undefined) => id !== undefined && !sheetsStore.canShow(sheetsStore.indexOf(id));
    commandManager.emitter.subscribe("afterModelChange", () => {
      if (isGone(this.renamed)) this.renamed = undefined;
      if (isGone(this.opened?.sheetId)) this.opened = undefined;
    });
  }
}

export const sheetTabsState = service(SheetTabsState);

/** Whether sheets can be added, moved, renamed, hidden and deleted. */
export function canChangeSheets(): boolean {
  return !commandManager.model.workbook.workbookProtection?.lockStructure;
}

type Operation = (context: InstructionContext, sheet: number) => Result<unknown, Refusal> | number | void;

/** Returns an action on a sheet: the one given as an option, or the active one. */
const onSheet = (
  look: Pick<Action, "name" | "label" | "icon" | "keys" | "isEnabled">,
  run: (sheet: number) => void,
): Action<number | void> => ({
  ...look,
  edits: true,
  isEnabled: () => canChangeSheets() && (look.isEnabled?.() ?? true),
  run: (sheet) => run(sheet ?? sheetsStore.activeSheetIndex),
});

/** Runs an operation on a sheet. Returns the index of the sheet that the operation returns, or `undefined`. */
function change(actionName: string, sheet: number, operation: Operation): number | undefined {
  const answer = commandManager.change({ actionName }, (context) => operation(context, sheet));
  if (typeof answer === "number") return answer;
  return answer?.ok && typeof answer.payload === "number" ? answer.payload : undefined;
}

function goTo(sheet: number | undefined): void {
  if (sheet !== undefined) sheetsStore.setActiveSheetByIndex(sheet);
}

export const addNewSheet = onSheet(
  { name: "AddSheet", label: t("add_sheet"), icon: "add", keys: ["Shift+F11"] },
  (sheet) => goTo(change("AddSheet", sheet, (context, active) => addSheet(context, active + 1))),
);

export const duplicateSheet = onSheet({ name: "DuplicateSheet", label: t("duplicate"), icon: "copy" }, (sheet) =>
  goTo(change("DuplicateSheet", sheet, copySheet)),
);

export const renameSheetInTab = onSheet({ name: "RenameSheet", label: t("rename"), icon: "rename" }, (sheet) => {
  sheetTabsState.renamed = sheetsStore.sheets[sheet]!.sheetId;
});

/** Deletes the active sheet. The sheet before it becomes active if it has cells, and is shown first if it is hidden. */
function leaveSheet(context: InstructionContext, sheet: number) {
  const deleted = deleteSheet(context, sheet);
  const neighbour = Math.max(sheet - 1, 0);
  const { workbook, worksheet } = context.model;
  if (deleted.ok && worksheet[neighbour] && workbook.sheets.sheet[neighbour]!.state === "hidden")
    setSheetHidden(context, neighbour, false);
  return deleted;
}

/** Deletes a sheet. Asks for confirmation first unless the sheet is empty. */
export const removeSheet = onSheet({ name: "DeleteSheet", label: t("delete"), icon: "delete" }, (sheet) => {
  const { sheetId } = sheetsStore.sheets[sheet]!;
  const place = () => sheetsStore.indexOf(sheetId);
  const remove = () =>
    void change("DeleteSheet", place(), place() === sheetsStore.activeSheetIndex ? leaveSheet : deleteSheet);
  if (!commandManager.model.worksheet[sheet]?.sheetData.usedArea) return remove();
  const question = {
    title: t("delete_title"),
    submitText: t("delete"),
    cancelText: t("cancel"),
    testId: "delete-sheet-modal",
    children: () => t("delete_question", { name: sheetsStore.sheets[place()]?.name ?? "" }),
    onSubmit: remove,
  };
  return void confirmAction(question, { isGone: () => place() < 0 });
});

export const hideSheet = onSheet(
  { name: "HideSheet", label: t("hide"), icon: "hide" },
  (sheet) => void change("HideSheet", sheet, (context) => setSheetHidden(context, sheet, true)),
);

export const showSheet: Action<number> = {
  name: "ShowSheet",
  edits: true,
  // The usage statistics don't distinguish between hidden sheets.
  tallyoPath: { ContextMenu: ["ShowSheet", "Menu"] },
  isEnabled: canChangeSheets,
  run(sheet) {
    change("ShowSheet", sheet, (context) => setSheetHidden(context, sheet, false));
    goTo(sheet);
  },
};

/** Returns an entry for each hidden sheet that shows it again. Sheets without cells are left out. */
export function hiddenSheets(): Choice[] {
  const { worksheet } = commandManager.model;
  return sheetsStore.sheets.flatMap(({ name = "", state }, index) =>
    state === "hidden" && worksheet[index] ? [actionChoice(showSheet, index, { label: name })] : [],
  );
}

export const goToSheet: Action<number> = { name: "GoToSheet", run: goTo };

/** Returns an entry for each sheet with cells that switches to it. Hidden sheets are shown first. */
export function sheetEntries(): Entry[] {
  const hidden = new Map(hiddenSheets().map((entry) => [entry.options, entry]));
  return sheetsStore.sheets.map(({ name = "" }, index) =>
    sheetsStore.canShow(index)
      ? actionChoice(goToSheet, index, { label: name, isSelected: index === sheetsStore.activeSheetIndex })
      : hidden.has(index) && { ...hidden.get(index)!, icon: "hide" },
  );
}

/** Opens the menu of a sheet, unless the structure of the workbook is locked. */
export function openSheetMenuAt(sheetId: number | undefined, anchor: Point): void {
  if (canChangeSheets()) sheetTabsState.opened = { sheetId, anchor };
}

/**
 * The class of buttons that open a menu. A press on one doesn't close the menu by itself, because the button toggles
 * it.
 */
export const MENU_TRIGGER_CLASS = "zrv-tab-context-menu__trigger";

/** Opens the menu of a sheet or the list of all sheets at an element, or closes it if it is open. */
export function toggleSheetMenu(sheetId: number | undefined, element: Element): void {
  const { opened } = sheetTabsState;
  const { x, y } = element.getBoundingClientRect();
  if (opened && opened.sheetId === sheetId) sheetTabsState.opened = undefined;
  else if (sheetId === undefined) sheetTabsState.opened = { anchor: { x, y } };
  else openSheetMenuAt(sheetId, { x, y });
}

/** Opens the menu of the active sheet at its tab. */
export const openSheetMenu: Action = {
  name: "OpenSheetMenu",
  label: t("sheet_menu"),
  keys: ["Mod+Shift+F10"],
  isEnabled: canChangeSheets,
  run() {
    const tab = document.querySelector(".zrv-sheet-tabs [aria-selected=true]")!;
    openSheetMenuAt(sheetsStore.activeSheetId, tab.getBoundingClientRect().toJSON());
  },
};

/** Without a colour, the colour of the tab is removed. */
export const colorSheet: Action<{ sheet: number; color: string | undefined }> = {
  name: "ColorSheet",
  edits: true,
  isEnabled: canChangeSheets,
  run: ({ sheet, color }) =>
    void change("ColorSheet", sheet, (context) =>
      setSheetColor(context, sheet, color ? { rgb: `FF${color.slice(1, 7).toUpperCase()}` } : undefined),
    ),
};

/** Renames a sheet. An invalid name is replaced with a similar valid one, and the user sees the reason. */
export function finishRenaming(typed: string | undefined): void {
  const { model } = commandManager;
  const sheet = sheetsStore.indexOf(sheetTabsState.renamed);
  sheetTabsState.renamed = undefined;
  const { name: oldName = "" } = sheetsStore.sheets[sheet] ?? {};
  if (sheet < 0 || typed === undefined || typed === oldName) return;
  const usable = usableSheetName(model, typed, sheet);
  if (usable.name) change("RenameSheet", sheet, (context) => renameSheet(context, sheet, usable.name));
  showRenamingNotice(usable, oldName);
}

export function moveSheetTo(sheet: number, index: number): void {
  if (sheet !== index && canChangeSheets()) change("MoveSheet", sheet, (context) => moveSheet(context, sheet, index));
}

export function isSheetProtected(sheet: number): boolean {
  return commandManager.model.worksheet[sheet]?.sheetProtection?.sheet ?? false;
}

/** Returns the colour of a sheet's tab. */
export function tabColorOf(sheet: number): string | undefined {
  const { model } = commandManager;
  const color = model.worksheet[sheet]?.sheetPr?.tabColor;
  const hex = color && hexOfColor(model, color);
  return hex && `#${hex}`;
}
