import type { Action, Feature } from "@zorvy/editor-shared";
import { createMessages } from "@zorvy/i18n";
import type { Direction } from "@zorvy/sheet-operations";
import {
  extendPage,
  extendSelection,
  extendToEdge,
  extendToEnd,
  goToEnd,
  jumpToEdge,
  moveCursor,
  moveCursorInSelection,
  movePage,
  selectAll,
  selectLines,
} from "./moves.ts";
import { selectionStore } from "./SelectionStore.ts";

const { t } = createMessages({
  select_all: { ru: "Выделить всё", en: "Select all", tr: "Tümünü seç", kk: "Барлығын таңдау" },
  select_rows: { ru: "Выделить строки", en: "Select rows", tr: "Satırları seç", kk: "Жолдарды таңдау" },
  select_columns: { ru: "Выделить столбцы", en: "Select columns", tr: "Sütunları seç", kk: "Бағандарды таңдау" },
});

/** The edit of a cell, as far as the keys of the selection begin and end it or leave it alone. */
interface CellEdit {
  readonly isEditing: boolean;
  /** The arrows are for its caret. */
  readonly fastenCell: boolean;
  /** Ends it. Returns false when the cell can't take what was typed. */
  completeEdit(): boolean;
  setEditMode(mode: "textComponent"): boolean;
}

/** Going from cell to cell with keys, and selecting cells with them. */
export function selectionFeature(edit: CellEdit): Feature {
  /** While a cell is edited, its text has the keys that move a caret. */
  const key = (name: string, keys: string, run: () => void, isEnabled = () => !edit.isEditing): Action => ({
    name,
    keys: [keys],
    repeats: true,
    isEnabled,
    run() {
      if (edit.completeEdit()) run();
    },
  });

  /** These end an edit that typing on the cell has begun, and go on from there. */
  const leaves = () => !edit.isEditing || !edit.fastenCell;
  /** These end any edit. */
  const always = () => true;

  /** One action for each arrow. What jumps is named after the edge that it jumps to. */
  const arrows = (
    name: string,
    modifiers: string,
    run: (direction: Direction) => void,
    { jumps = false, isEnabled }: { jumps?: boolean; isEnabled?: () => boolean } = {},
  ): Action[] =>
    (["Up", "Down", "Left", "Right"] as const).map((way) => {
      const edge = { Up: "Top", Down: "Bottom", Left: "Left", Right: "Right" }[way];
      return key(
        name + (jumps ? edge : way),
        `${modifiers}Arrow${way}`,
        () => run(way.toLowerCase() as Direction),
        isEnabled,
      );
    });

  /** Opens the only selected cell. Behind what was typed, and within a selection, it goes on. */
  const enter = (name: string, keys: string, direction: "up" | "down"): Action => ({
    name,
    keys: [keys],
    run() {
      if (!edit.isEditing && selectionStore.isOneCellSelected) edit.setEditMode("textComponent");
      else if (edit.completeEdit()) moveCursorInSelection(direction);
    },
  });

  const selectAllCells: Action = {
    name: "SelectAllCells",
    isEnabled: () => !edit.isEditing,
    label: t("select_all"),
    keys: ["Mod+KeyA", "Mod+Shift+Space"],
    run: selectAll,
  };
  const selectRows: Action = {
    name: "SelectRowsBySelection",
    isEnabled: () => !edit.isEditing,
    label: t("select_rows"),
    keys: ["Shift+Space"],
    run: () => selectLines("rows"),
  };
  const selectColumns: Action = {
    name: "SelectColumnsBySelection",
    isEnabled: () => !edit.isEditing,
    label: t("select_columns"),
    keys: ["Mod+Space"],
    run: () => selectLines("columns"),
  };

  return {
    actions: [
      ...arrows("MoveCursor", "", moveCursor, { isEnabled: leaves }),
      ...arrows("ChangeSelection", "Shift+", extendSelection),
      ...arrows("SetSelection", "Mod+", jumpToEdge, { jumps: true }),
      ...arrows("ExtendSelection", "Mod+Shift+", extendToEdge, { jumps: true }),
      key("PageUp", "PageUp", () => movePage("up")),
      key("PageDown", "PageDown", () => movePage("down")),
      key("ExtendPageUp", "Shift+PageUp", () => extendPage("up")),
      key("ExtendPageDown", "Shift+PageDown", () => extendPage("down")),
      key("Home", "Home", () => goToEnd(true, true)),
      key("End", "End", () => goToEnd(false, true)),
      key("ChangeSelectionHome", "Shift+Home", () => extendToEnd(true, true)),
      key("ChangeSelectionEnd", "Shift+End", () => extendToEnd(false, true)),
      key("SetSelectionLeftTop", "Mod+Home", () => goToEnd(true, false)),
      key("SetSelectionRightBottom", "Mod+End", () => goToEnd(false, false)),
      key("ExtendSelectionLeftTop", "Mod+Shift+Home", () => extendToEnd(true, false)),
      key("ExtendSelectionRightBottom", "Mod+Shift+End", () => extendToEnd(false, false)),
      enter("Enter", "Enter", "down"),
      enter("ReverseEnter", "Shift+Enter", "up"),
      key("MoveCursorRightInSelection", "Tab", () => moveCursorInSelection("right"), always),
      key("MoveCursorLeftInSelection", "Shift+Tab", () => moveCursorInSelection("left"), always),
      key("DropSelection", "Shift+Backspace", () => selectionStore.selectCell(selectionStore.current.activeCell)),
      selectAllCells,
      selectRows,
      selectColumns,
    ],
    menus: { edit: [{ order: 30, entries: [selectAllCells, selectRows, selectColumns] }] },
  };
}
