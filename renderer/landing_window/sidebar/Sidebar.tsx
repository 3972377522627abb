/*
 * Lays out the sidebar from top to bottom: the product, the commands for creating and opening, the
 * folders, help and the account. The two groups defined here are observers that turn lists of the
 * stores into menu items, so each renders again by itself when its list changes. Their actions
 * hand the choice over to `hubStore`.
 */
import { DocumentKind } from "@zorvy/constants";
import { type MenuItem, NavigationList } from "@zorvy/design-system";
import { observer } from "@zorvy/signals/react";
import { quickFoldersStore } from "../files/QuickFoldersStore.ts";
import { hubStore } from "../HubStore.ts";
import { createLabel, t } from "../messages.ts";
import { RecentFileIcon } from "../recent/RecentFileIcon.tsx";
import { HelpEntries } from "./HelpEntries.tsx";
import { ProfileBlock } from "./ProfileBlock.tsx";

/**
 * The keys are the roles of the quick folders. A new role needs an entry here, as the lookup in
 * `SidebarFolders` would otherwise find no icon.
 */
const FOLDER_ICONS = { desktop: "desktop", documents: "folder", downloads: "download" } as const;

/** The commands for creating documents and opening files. */
export function Sidebar() {
  // The product name is the title of the window at the time of rendering, so the title must be set
  // before.
  return (
    <aside className="zrv-hub-sidebar">
      <div className="zrv-hub-product">
        <img src="/icon.svg" alt="" />
        {document.title}
      </div>
      <CreateGroup />
      <SidebarFolders />
      <HelpEntries />
      <ProfileBlock />
    </aside>
  );
}

const CreateGroup = observer(() => {
  const entries = hubStore.kinds.map(
    (kind): MenuItem => ({
      itemKey: DocumentKind[kind],
      label: createLabel(kind),
      startSlot: <RecentFileIcon kind={kind} isNew />,
      testId: `create-${DocumentKind[kind]}`,
      onAction: () => hubStore.create(kind),
    }),
  );
  const open: MenuItem = {
    itemKey: "open",
    label: t("open_file"),
    icon: "open",
    testId: "open-file",
    // The folder items pass their role to the same method. `null` means that no folder is given.
    onAction: () => hubStore.selectFile(null),
  };
  const items = [
    { itemKey: "create", label: t("create_group"), items: entries },
    { itemKey: "open", items: [open] },
  ];
  return <NavigationList label={t("create_group")} items={items} />;
});

const SidebarFolders = observer(() => {
  // This item is constantly selected and has no action, unlike the folders below, which start a
  // file selection instead of becoming selected.
  const recent: MenuItem = { itemKey: "recent", label: t("recent"), icon: "clock", isSelected: true };
  const folders = quickFoldersStore.folders.map(
    ({ role }): MenuItem => ({
      itemKey: `folder:${role}`,
      label: quickFoldersStore.labelOf(role),
      icon: FOLDER_ICONS[role],
      testId: `folder-${role}`,
      onAction: () => hubStore.selectFile(role),
    }),
  );
  const items = [
    { itemKey: "recent", items: [recent], showDivider: false },
    { itemKey: "folders", label: t("folders"), items: folders, showDivider: false },
  ];
  return <NavigationList label={t("recent")} items={items} />;
});
