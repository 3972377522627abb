import type { Action, Feature } from "@zorvy/editor-shared";
import { createMessages } from "@zorvy/i18n";
import type { Direction } from "@zorvy/sheet-operations";
import { selectionStore } from "../grid/SelectionStore.ts";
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

const { t } = createMessages({
  select_all: { ru: "Выделить всё", en: "Select all", tr: "Tümünü seç", kk: "Барлығын таңдау" },
  select_rows: { ru: "Выделить строки", en: "Select rows", tr: "Satırları seç", kk: "Жолдарды таңдау" },
  select_columns: { ru: "Выделить столбцы", en: "Select columns", tr: "Sütunları seç", kk: "Бағандарды таңдау" },
});

const key = (name: string, keys: string, run: () => void): Action => ({ name, keys: [keys], repeats: true, run });

/** One action for each arrow. What jumps is named after the edge that it jumps to. */
const arrows = (name: string, modifiers: string, run: (direction: Direction) => void, jumps = false): Action[] =>
  (["Up", "Down", "Left", "Right"] as const).map((way) => {
    const edge = { Up: "Top", Down: "Bottom", Left: "Left", Right: "Right" }[way];
    return key(name + (jumps ? edge : way), `${modifiers}Arrow${way}`, () => run(way.toLowerCase() as Direction));
  });

const selectAllCells: Action = {
  name: "SelectAllCells",
  label: t("select_all"),
  keys: ["Mod+KeyA", "Mod+Shift+Space"],
  run: selectAll,
};
const selectRows: Action = {
  name: "SelectRowsBySelection",
  label: t("select_rows"),
  keys: ["Shift+Space"],
  run: () => selectLines("rows"),
};
const selectColumns: Action = {
  name: "SelectColumnsBySelection",
  label: t("select_columns"),
  keys: ["Mod+Space"],
  run: () => selectLines("columns"),
};

/** Going from cell to cell with keys, and selecting cells with them. */
export const selectionFeature: Feature = {
  actions: [
    ...arrows("MoveCursor", "", moveCursor),
    ...arrows("ChangeSelection", "Shift+", extendSelection),
    ...arrows("SetSelection", "Mod+", jumpToEdge, true),
    ...arrows("ExtendSelection", "Mod+Shift+", extendToEdge, true),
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
    key("MoveCursorDownInSelection", "Enter", () => moveCursorInSelection("down")),
    key("MoveCursorUpInSelection", "Shift+Enter", () => moveCursorInSelection("up")),
    key("MoveCursorRightInSelection", "Tab", () => moveCursorInSelection("right")),
    key("MoveCursorLeftInSelection", "Shift+Tab", () => moveCursorInSelection("left")),
    key("DropSelection", "Shift+Backspace", () => selectionStore.selectCell(selectionStore.current.activeCell)),
    selectAllCells,
    selectRows,
    selectColumns,
  ],
  menus: { edit: [{ order: 30, entries: [selectAllCells, selectRows, selectColumns] }] },
};
