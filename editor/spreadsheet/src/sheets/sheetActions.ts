import { type Action, type Choice, choice, type Entry } from "@zorvy/editor-shared";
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
import { askToGoOn } from "../dialogs/askToGoOn.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { t } from "./messages.ts";
import { sheetsStore } from "./SheetsStore.ts";
import { showRenamingNotice } from "./showRenamingNotice.ts";

/** What the user is doing to a tab. */
class SheetTabsState extends Initable {
  /** The id of the sheet whose name is being typed. */
  @observable.ref accessor renamed: number | undefined;
  /** Where a menu is open: that of a sheet, or the list of all. */
  @observable.ref accessor opened: { readonly sheetId?: number; readonly anchor: Point } | undefined;

  /** Closes what is open at a tab that goes: it may come back when the user has long been typing elsewhere. */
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

/** Whether the workbook lets its sheets be added, moved, renamed, hidden and deleted. */
export function hasOpenStructure(): boolean {
  return !commandManager.model.workbook.workbookProtection?.lockStructure;
}

type Operation = (context: InstructionContext, sheet: number) => Result<unknown, Refusal> | number | void;

/** An action on a sheet: the one whose tab was pressed, or else the active one. */
const onSheet = (
  look: Pick<Action, "name" | "label" | "icon" | "keys" | "isEnabled">,
  run: (sheet: number) => void,
): Action<number | void> => ({
  ...look,
  edits: true,
  isEnabled: () => hasOpenStructure() && (look.isEnabled?.() ?? true),
  run: (sheet) => run(sheet ?? sheetsStore.activeSheetIndex),
});

/** Returns the sheet that the operation returns, unless it refuses. */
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

/** Deletes the active sheet. Its neighbour becomes the active one if it has cells, and is shown for that if hidden. */
function leaveSheet(context: InstructionContext, sheet: number) {
  const deleted = deleteSheet(context, sheet);
  const neighbour = Math.max(sheet - 1, 0);
  const { workbook, worksheet } = context.model;
  if (deleted.ok && worksheet[neighbour] && workbook.sheets.sheet[neighbour]!.state === "hidden")
    setSheetHidden(context, neighbour, false);
  return deleted;
}

/** An empty sheet goes at once, and any other after a question. */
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
  return void askToGoOn(question, { isGone: () => place() < 0 });
});

export const hideSheet = onSheet(
  { name: "HideSheet", label: t("hide"), icon: "hide" },
  (sheet) => void change("HideSheet", sheet, (context) => setSheetHidden(context, sheet, true)),
);

export const showSheet: Action<number> = {
  name: "ShowSheet",
  edits: true,
  // Statistics know one menu of hidden sheets.
  tallyoPath: { ContextMenu: ["ShowSheet", "Menu"] },
  isEnabled: hasOpenStructure,
  run(sheet) {
    change("ShowSheet", sheet, (context) => setSheetHidden(context, sheet, false));
    goTo(sheet);
  },
};

/** The sheets that can be shown again, each as an entry that does so. Those without cells never are. */
export function hiddenSheets(): Choice[] {
  const { worksheet } = commandManager.model;
  return sheetsStore.sheets.flatMap(({ name = "", state }, index) =>
    state === "hidden" && worksheet[index] ? [choice(showSheet, index, { label: name })] : [],
  );
}

export const goToSheet: Action<number> = { name: "GoToSheet", run: goTo };

/**
 * All sheets with cells in their order, each as an entry that leads to it. Those that are hidden are shown for that.
 */
export function allSheets(): Entry[] {
  const hidden = new Map(hiddenSheets().map((entry) => [entry.options, entry]));
  return sheetsStore.sheets.map(({ name = "" }, index) =>
    sheetsStore.canShow(index)
      ? choice(goToSheet, index, { label: name, isSelected: index === sheetsStore.activeSheetIndex })
      : hidden.has(index) && { ...hidden.get(index)!, icon: "hide" },
  );
}

/** Opens what can be done with a sheet. That is nothing where the workbook locks them. */
export function openMenuOf(sheetId: number | undefined, anchor: Point): void {
  if (hasOpenStructure()) sheetTabsState.opened = { sheetId, anchor };
}

/** What opens a menu by a press closes it by the next one. A press on an element of this class leaves that to it. */
export const MENU_TRIGGER = "zrv-tab-context-menu__trigger";

/** Opens the menu of a sheet, or the list of all, at an element, unless it is open there. */
export function toggleMenuOf(sheetId: number | undefined, element: Element): void {
  const { opened } = sheetTabsState;
  const { x, y } = element.getBoundingClientRect();
  if (opened && opened.sheetId === sheetId) sheetTabsState.opened = undefined;
  else if (sheetId === undefined) sheetTabsState.opened = { anchor: { x, y } };
  else openMenuOf(sheetId, { x, y });
}

/** Does so with the active sheet, at its tab. */
export const openSheetMenu: Action = {
  name: "OpenSheetMenu",
  label: t("sheet_menu"),
  keys: ["Mod+Shift+F10"],
  isEnabled: hasOpenStructure,
  run() {
    const tab = document.querySelector(".zrv-sheet-tabs [aria-selected=true]")!;
    openMenuOf(sheetsStore.activeSheetId, tab.getBoundingClientRect().toJSON());
  },
};

/** Without a colour it takes the tab's away. */
export const colorSheet: Action<{ sheet: number; color: string | undefined }> = {
  name: "ColorSheet",
  edits: true,
  isEnabled: hasOpenStructure,
  run: ({ sheet, color }) =>
    void change("ColorSheet", sheet, (context) =>
      setSheetColor(context, sheet, color ? { rgb: `FF${color.slice(1, 7).toUpperCase()}` } : undefined),
    ),
};

/** Takes what was typed into a tab. What no sheet can be called becomes a name that is free, and the user is told. */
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
  if (sheet !== index && hasOpenStructure()) change("MoveSheet", sheet, (context) => moveSheet(context, sheet, index));
}

export function isProtected(sheet: number): boolean {
  return commandManager.model.worksheet[sheet]?.sheetProtection?.sheet ?? false;
}

/** The colour of a sheet's tab. */
export function colorOfSheet(sheet: number): string | undefined {
  const { model } = commandManager;
  const color = model.worksheet[sheet]?.sheetPr?.tabColor;
  const hex = color && hexOfColor(model, color);
  return hex && `#${hex}`;
}
