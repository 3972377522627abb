/*
 * Decides what can be done with a row of the recent list and connects each choice to a store, an
 * action or a dialog. The menu follows from the type of the row and from what the store says about
 * its path at that moment, so it must be built again when that state changes. Opening and showing
 * in the folder start at once, while renaming, deleting, discarding and removing only open a
 * dialog.
 */
import { type IconName, type MenuItem, modalStore, toastStore } from "@zorvy/design-system";
import type { RecentFileEntry } from "@zorvy/desktop-ipc";
import type { ReactElement } from "react";
import { DeleteDialog } from "../dialogs/DeleteDialog.tsx";
import { DiscardDraftDialog } from "../dialogs/DiscardDraftDialog.tsx";
import { showFileNotFound } from "../dialogs/FileNotFoundDialog.tsx";
import { RemoveDialog } from "../dialogs/RemoveDialog.tsx";
import { RenameDialog } from "../dialogs/RenameDialog.tsx";
import { recentFilesStore } from "../files/RecentFilesStore.ts";
import { recoverableDraftsStore } from "../files/RecoverableDraftsStore.ts";
import { countFileAction, recentFileActions } from "../files/recentFileActions.ts";
import { t } from "../messages.ts";
import type { RecentRowItem } from "./buildRecentListItems.ts";

/** Opens a file or draft. Also tries to open a file that is marked as missing. */
export async function openRecentFile(row: RecentRowItem): Promise<void> {
  // `void` drops the result of `perform`, so the promise of this function doesn't wait for the
  // restore.
  if (row.type === "recovery") return void recoverableDraftsStore.perform(row.draft.key, "restore");
  const opened = await recentFileActions.open(row.entry);
  // The application itself reports all other errors.
  if (!opened.ok && opened.error === "not-found") showFileNotFound();
}

/** Returns the actions for a row. The shortcut of an item also works without the menu. */
export function recentFileMenuItems(row: RecentRowItem): MenuItem[] {
  const open = item("open", t("menu_open"), "view", () => openRecentFile(row), "Enter");
  if (row.type === "recovery") {
    const discard = () => modalStore.openModal(<DiscardDraftDialog draft={row.draft} />);
    return [open, item("discard", t("menu_delete"), "delete", discard, "Delete")];
  }
  const { entry } = row;
  // Delete opens the dialog for removing the entry here, not the one for deleting the file.
  // Without a copy there is no `open` item, so Enter has no item either.
  if (recentFilesStore.isMissing(entry.path)) {
    const ask = () => modalStore.openModal(<RemoveDialog entry={entry} />);
    const remove = item("remove", t("menu_remove"), "delete", ask, "Delete");
    return recentFilesStore.hasCopy(entry.path) ? [open, remove] : [remove];
  }
  // Returns a handler, so that the event is counted and the dialog opened when the item is chosen,
  // not when the menu is built.
  const ask = (event: string, dialog: ReactElement) => () => {
    countFileAction(event);
    modalStore.openModal(dialog);
  };
  return [
    open,
    item("show-in-folder", t("menu_show_in_folder"), "open", () => showInFolder(entry)),
    item("rename", t("menu_rename"), "rename", ask("Rename", <RenameDialog entry={entry} />), "F2"),
    item("delete", t("menu_delete"), "delete", ask("Delete", <DeleteDialog entry={entry} />), "Delete"),
  ];
}

/**
 * A missing file gets the same dialog as in `openRecentFile`, but here other errors need a message
 * too.
 */
async function showInFolder(entry: RecentFileEntry): Promise<void> {
  const shown = await recentFileActions.showInFolder(entry);
  if (shown.ok) return;
  if (shown.error === "not-found") showFileNotFound();
  else toastStore.create({ feedback: "warning", title: t("folder_failed") });
}

function item(itemKey: string, label: string, icon: IconName, onAction: () => unknown, shortcut?: string): MenuItem {
  return { itemKey, label, icon, onAction, shortcut, attributes: { "data-action": itemKey } };
}
