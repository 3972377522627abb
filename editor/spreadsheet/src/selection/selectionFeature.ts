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

/** The part of the cell editor that the keys of the selection use. */
interface CellEdit {
  readonly isEditing: boolean;
  /** Whether the arrow keys move the caret. */
  readonly fastenCell: boolean;
  /** Completes the edit. Returns `false` if the cell can't take the typed text. */
  completeEdit(): boolean;
  setEditMode(mode: "textComponent"): boolean;
}

/** Selecting cells by keyboard. */
export function selectionFeature(edit: CellEdit): Feature {
  /** By default, the keys are disabled during an edit, because they move the caret in its text. */
  const key = (name: string, keys: string, run: () => void, isEnabled = () => !edit.isEditing): Action => ({
    name,
    keys: [keys],
    repeats: true,
    isEnabled,
    run() {
      if (edit.completeEdit()) run();
    },
  });

  /** Enables keys that complete an edit which was begun by typing on the cell. */
  const leaves = () => !edit.isEditing || !edit.fastenCell;
  /** Enables keys that complete any edit. */
  const always = () => true;

  /** Returns an action for each arrow key. The names of jumps end with the edge that they move to. */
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

  /**
   * Opens the active cell for editing if nothing else is selected. After an edit, or within a larger selection, moves
   * to the next cell.
   */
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
