/*
 * Connects the commands for copying, cutting and pasting cells to the editor. The actions defined
 * here keep no state of their own: they ask shared stores whether they are enabled, and leave the
 * work to the clipboard service or to a store. The same action objects serve as commands, menu
 * entries and a toolbar button, so a change to one applies wherever it is listed.
 */
import { type Action, type Feature, lazyComponent, type Submenu } from "@zorvy/editor-shared";
import { cellsOnClipboard, clipboardCommandProps } from "@zorvy/editor-shared/clipboard";
import { ShiftAxis } from "@zorvy/ranges";
import { formulaBarStore } from "../cellEditor/FormulaBarStore.ts";
import { textFontStore } from "../cellEditor/TextFontStore.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { clipboardService, pasteAndShiftCells } from "./ClipboardService.ts";
import { copiedFrames } from "./CopiedFrames.ts";
import { copiedRangeStore } from "./CopiedRangeStore.ts";
import { copyFormatStore } from "./CopyFormatStore.ts";
import { t } from "./messages.ts";
import { pasteOptionsStore } from "./PasteOptionsStore.ts";
import { openPasteOptions, switchPasteMode } from "./switchPasteMode.ts";
import { textDrop } from "./textDrop.ts";

/** While a cell is edited, the browser copies and pastes within its text. */
const isOnSheet = () => !formulaBarStore.isEditing;
/**
 * Copying needs only `isOnSheet`, so it stays possible in a locked selection, while cutting and
 * pasting do not.
 */
const canChange = () => isOnSheet() && !selectionStore.isLocked;
const hasCopied = () => isOnSheet() && copiedRangeStore.copied !== undefined;
/** Formulas and formats alone can only be pasted from cells of this application. */
const hasCells = () => canChange() && cellsOnClipboard.copy !== undefined;

const actions: readonly Action[] = [
  {
    ...clipboardCommandProps.cut,
    name: "Cut",
    isEnabled: canChange,
    run: () => clipboardService.copy({ isCut: true }),
  },
  { ...clipboardCommandProps.copy, name: "Copy", isEnabled: isOnSheet, run: () => clipboardService.copy() },
  { ...clipboardCommandProps.paste, name: "Paste", isEnabled: canChange, run: () => clipboardService.paste() },
];

/**
 * These are listed in the submenu and again among the actions of the feature. Values can be pasted
 * without copied cells of this application, so that entry asks for `canChange` only.
 */
const special: readonly Action[] = [
  {
    name: "PasteValues",
    label: t("paste_values"),
    icon: "pasteText",
    keys: ["Mod+Shift+KeyV"],
    repeats: true,
    pastes: true,
    edits: true,
    isEnabled: canChange,
    run: () => clipboardService.paste("values"),
  },
  {
    name: "PasteFormulas",
    label: t("paste_formulas"),
    edits: true,
    isEnabled: hasCells,
    run: () => clipboardService.paste("formulas"),
  },
  {
    name: "PasteStyles",
    label: t("paste_styles"),
    keys: ["Mod+Alt+KeyB"],
    edits: true,
    isEnabled: hasCells,
    run: () => clipboardService.paste("styles"),
  },
];
const pasteSpecially: Submenu = {
  name: "pasteSpecial",
  label: t("paste_special"),
  edits: true,
  // Checks the lock alone. During cell editing the submenu therefore stays enabled, although its
  // entries are all disabled by `isOnSheet`.
  isEnabled: () => !selectionStore.isLocked,
  entries: special,
};

/** Copied rows can only be inserted by shifting cells down, and copied columns by shifting them right. */
const insertion = (name: string, label: string, axis: ShiftAxis, isOfWholeLines: boolean): Action => ({
  name,
  label,
  edits: true,
  isEnabled() {
    const { copied } = copiedRangeStore;
    // `hasCopied` comes first because it proves that `copied` is defined, which the assertions
    // after it rely on. A cut or several copied ranges can't be inserted.
    if (!hasCopied() || sheetsStore.isProtected || copied!.isCut || copied!.paths.length > 1) return false;
    const [, row, column] = copied!.paths[0]!;
    const [along, across] = axis === ShiftAxis.Y ? [row, column] : [column, row];
    // A whole row has a negative column, and a whole column a negative row. For row 3 with column
    // -1, the Y axis gives along 3 and across -1, which enables only the insertion of whole lines;
    // the X axis gives along -1 and enables nothing. A block of cells has neither negative, so
    // both of its directions are enabled.
    return along >= 0 && across < 0 === isOfWholeLines;
  },
  run: () => pasteAndShiftCells(axis),
});

/**
 * Labels occur twice, but `isOfWholeLines` differs between the two actions of an axis, so they are
 * never enabled together. The context menu filters out disabled ones, which leaves each label
 * there at most once.
 */
const insertions = [
  insertion("InsertCopiedRow", t("insert_down"), ShiftAxis.Y, true),
  insertion("InsertCopiedColumn", t("insert_right"), ShiftAxis.X, true),
  insertion("InsertCopiedCellsMoveDown", t("insert_down"), ShiftAxis.Y, false),
  insertion("InsertCopiedCellsMoveRight", t("insert_right"), ShiftAxis.X, false),
];

const copyFormat: Action = {
  name: "CopyFormat",
  label: t("copy_format"),
  icon: "copyFormat",
  edits: true,
  // Unlike the other actions, this one also works during cell editing, as long as the text font
  // store is active.
  isEnabled: () => isOnSheet() || textFontStore.isActive,
  isActive: () => copyFormatStore.isCopyFormatMode,
  run: () => copyFormatStore.toggleCopyFormatMode(),
};
const endCopyFormat: Action = {
  name: "EndCopyFormat",
  keys: ["Escape"],
  // `ClearCopy` has the same key and can be enabled at the same time. This action precedes it in
  // the list of the feature.
  isEnabled: () => copyFormatStore.isCopyFormatMode,
  run: () => copyFormatStore.discard(),
};

const forget: Action = {
  name: "ClearCopy",
  keys: ["Escape"],
  // A remembered paste is enough, even if nothing is marked as copied any more or a cell is being
  // edited.
  isEnabled: () => hasCopied() || !!pasteOptionsStore.lastPaste,
  run() {
    copiedRangeStore.set(undefined);
    cellsOnClipboard.markPasted();
    // Without a last paste, `isShown` of the paste options turns false and they disappear.
    pasteOptionsStore.remember(undefined);
  },
};

/** Copying, cutting and pasting cells. */
export const clipboardFeature: Feature = {
  actions: [
    ...actions,
    ...special,
    ...insertions,
    copyFormat,
    endCopyFormat,
    forget,
    switchPasteMode,
    openPasteOptions,
  ],
  menus: { edit: [{ order: 20, entries: [...actions, pasteSpecially] }] },
  contextMenu: [
    { order: 20, entries: () => [...actions, pasteSpecially, ...insertions.filter((action) => action.isEnabled?.())] },
  ],
  toolbar: [{ order: 25, entries: [copyFormat] }],
  slots: {
    overPages: [
      {
        order: 30,
        isShown: () => !!pasteOptionsStore.lastPaste,
        component: lazyComponent(() => import("./PasteOptions.tsx"), "PasteOptions"),
      },
    ],
  },
  services: [cellsOnClipboard, copiedRangeStore, copyFormatStore, copiedFrames, textDrop],
};
