/*
 * Defines the commands for links in cells: open, copy, edit, remove and insert. Each looks up the
 * link anew through `currentLink` when it runs, so it acts on the present state of the workbook.
 * Editing goes through the same dialog as inserting, which works on the selection.
 */
import { toastStore } from "@zorvy/design-system/core";
import { type Action, lazyComponent, openDialog } from "@zorvy/editor-shared";
import { copyAddress, linkCommandProps, openAddress } from "@zorvy/editor-shared/links";
import type { Range } from "@zorvy/ranges";
import { removeHyperlinksInPath } from "@zorvy/sheet-operations";
import { formulaBarStore } from "../cellEditor/FormulaBarStore.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { changeCells } from "../editing/changeCells.ts";
import { findRange, goToRange } from "../selection/goToRange.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { type CellLink, linkAt } from "./cellLinks.ts";
import { t } from "./messages.ts";

const dialog = lazyComponent(() => import("./LinkDialog.tsx"), "LinkDialog");

/** Returns the actions for a link apart from opening it. */
export function linkActionsOf({ address, isFormula }: CellLink): LinkAction[] {
  // A link to a place in the workbook has no address to copy, and a link made by a formula can't
  // be edited or removed here. A formula that leads to a place therefore gets no actions.
  return [...(address ? [linkCopy] : []), ...(isFormula ? [] : [linkEdit, linkRemove])];
}

/** Returns the link of a cell on the active sheet, by default the active cell. */
export function currentLink(cell: Range = selectionStore.activeCell): CellLink | undefined {
  return linkAt(commandManager.model, sheetsStore.activeSheetIndex, cell);
}

export const openLinkEditor: Action = {
  ...linkCommandProps.insert,
  isEnabled: () => !!sheetsStore.worksheet,
  run() {
    // An edit in progress has to be completed first, since the dialog reads the content of the
    // cell when it opens. If that fails, no dialog appears.
    return formulaBarStore.completeEdit() ? openDialog(dialog, {}) : undefined;
  },
};

/** An action for a link. The option is a cell of the active sheet, by default the active cell. */
type LinkAction = Action<Range | undefined>;

export const linkOpen: LinkAction = {
  ...linkCommandProps.open,
  keys: ["Mod+Alt+KeyK"],
  run(cell) {
    const { address, link } = currentLink(cell) ?? {};
    // The place is looked up on each run, because its sheet or name may be gone by now; the
    // warning is for that case. An outside address takes precedence, as it already includes the
    // location.
    const place = link?.location && findRange(link.location);
    if (address) openAddress(address);
    else if (place) goToRange(place);
    else toastStore.create({ id: "link-not-followed", feedback: "warning", title: t("place_is_gone") });
  },
};

export const linkCopy: LinkAction = {
  ...linkCommandProps.copy,
  run: (cell) => copyAddress(currentLink(cell)?.address ?? ""),
};

export const linkEdit: LinkAction = {
  ...linkCommandProps.edit,
  run(cell) {
    // The dialog takes no cell, so the given one is made the active cell beforehand.
    if (cell) selectionStore.selectCell([cell[0], cell[1]]);
    return openLinkEditor.run(undefined, "Popup");
  },
};

export const linkRemove: LinkAction = {
  ...linkCommandProps.remove,
  run(cell) {
    const link = currentLink(cell);
    if (!link) return;
    // Removes the link from all cells of its range, not just the given one. The sheet index goes
    // in front: the range [2, 1, 2, 3] on the first sheet becomes [0, 2, 1, 2, 3].
    changeCells("RemoveLink", [[sheetsStore.activeSheetIndex, ...link.range]], (context, [path]) =>
      removeHyperlinksInPath(context, path!),
    );
  },
};
