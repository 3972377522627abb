/*
 * Defines the actions for entering, leaving and configuring headers and footers. They keep no
 * state of their own: they read the active page and kind from `activeHeaderFooter` and hand the
 * work to `headerEditing` or to the commands for the settings. The switches need an active page,
 * whereas the edit actions find a page by themselves.
 */
import { activeHeaderFooter } from "@zorvy/core";
import { type Action, lazyComponent, openDialog } from "@zorvy/editor-shared";
import { headerFooterKinds } from "@zorvy/zizove";
import { fileStore } from "../FileStore.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import { startOf } from "../positions/positions.ts";
import { activePage } from "../selection/activeStory.ts";
import { layOutAndFindCursor } from "../selection/screen/findOnPages.ts";
import { selectionFeature } from "../selection/selectionFeature.ts";
import { headerEditing } from "./HeaderEditing.ts";
import { setDifferentFirstPage, setOddAndEvenPages } from "./headerFooterParts.ts";
import { t } from "./messages.ts";

export const editActions = headerFooterKinds.map(
  (kind): Action => ({
    name: kind === "header" ? "editHeader" : "editFooter",
    label: t(kind),
    icon: kind,
    edits: true,
    run() {
      const { from, isCellRange } = editorSelection.first;
      // The page that is already being edited takes precedence, so switching from its header to
      // its footer stays on it. Otherwise, the layout is updated to find the page of the cursor,
      // or of the start of the first cell in a cell range.
      const index = activeHeaderFooter.page ?? layOutAndFindCursor(isCellRange ? startOf(from.node) : from)?.pageIndex;
      // Without a known page, the first one is entered.
      headerEditing.enter(index ?? 0, kind);
    },
  }),
);

const isEditing = () => activePage() !== undefined;

export const leaveHeaderAction: Action = {
  name: "leaveHeader",
  label: t("leave"),
  icon: "close",
  keys: ["Escape"],
  isEnabled: isEditing,
  run: () => headerEditing.leave(),
};

/** Disables moving and deleting keys in a vacant header, where the selection is hidden in the body. */
export const disabledKeys: Action = {
  name: "restInHeader",
  keys: [...selectionFeature.actions!.flatMap(({ keys = [] }) => keys), "Backspace", "Delete"],
  isEnabled: () => headerEditing.isVacant,
  run() {},
};

/**
 * Returns an action that toggles a setting. The edited page may have a different header afterwards, which is entered.
 */
function pageSwitch(name: string, label: string, isActive: () => boolean, set: (isOn: boolean) => void): Action {
  const run = () => {
    // Read before the setting changes, so that the same page and kind are entered afterwards, even
    // if another story is displayed there by then.
    const { page, kind } = activeHeaderFooter;
    set(!isActive());
    headerEditing.enter(page!, kind!);
  };
  return { name, label, edits: true, isEnabled: isEditing, isActive, run };
}

export const headerSettings = [
  pageSwitch(
    "differentFirstPage",
    t("different_first"),
    () => activePage()?.section.getTitlePg() ?? false,
    (isOn) => setDifferentFirstPage(activePage()!.section, isOn),
  ),
  pageSwitch(
    "oddAndEvenPages",
    t("odd_and_even"),
    () => fileStore.document!.settings.evenAndOddHeaders === true,
    setOddAndEvenPages,
  ),
];

/**
 * The dialog's module is loaded on demand.
 */
const dialog = lazyComponent(() => import("./PageNumbersDialog.tsx"), "PageNumbersDialog");

export const openPageNumbers: Action = {
  name: "pageNumbers",
  label: t("open_numbers"),
  icon: "pageNumber",
  edits: true,
  run: () => openDialog(dialog, {}),
};
