/*
 * Draws one row of the list and offers its actions by click, context menu, "more" button and
 * keyboard shortcut. `describe` brings files and drafts to one shape, so the markup hardly has to
 * tell them apart. The menu and the shortcuts both take their items from `recentFileMenuItems`, so
 * a shortcut does the same as its menu item. The row keeps only the state of its menu; which row
 * is current is decided by the list.
 */
import { DocumentKind } from "@zorvy/constants";
import { type Anchor, ContextMenu, IconButton, type Placement } from "@zorvy/design-system";
import type { RecentLocation } from "@zorvy/desktop-ipc";
import { formatTime } from "@zorvy/i18n";
import { observer } from "@zorvy/signals/react";
import { splitExtension } from "@zorvy/utils";
import { type KeyboardEvent, type MouseEvent, useRef, useState } from "react";
import { quickFoldersStore } from "../files/QuickFoldersStore.ts";
import { recentFilesStore } from "../files/RecentFilesStore.ts";
import { t } from "../messages.ts";
import type { RecentRowItem } from "./buildRecentListItems.ts";
import { RecentFileIcon } from "./RecentFileIcon.tsx";
import { openRecentFile, recentFileMenuItems } from "./recentFileMenuItems.tsx";

/**
 * Longest stem, in UTF-16 units, that is shown in one piece.
 */
const LONG_NAME = 30;

export interface RecentRowProps {
  row: RecentRowItem;
  /** Whether Tab enters the list at this row. */
  isCurrent: boolean;
  /**
   * Lets the list remember this row as the one to return to.
   */
  onFocus(): void;
}

/** A file or draft in the list. A click opens it. */
export const RecentRow = observer(({ row, isCurrent, onFocus }: RecentRowProps) => {
  const main = useRef<HTMLButtonElement>(null);
  const more = useRef<HTMLButtonElement>(null);
  // Undefined while the menu is closed.
  const [menu, setMenu] = useState<{ anchor: Anchor; placement: Placement }>();
  const { name, kind, folder, isMissing, hasCopy } = describe(row);

  // With a point the menu opens at the pointer, otherwise below the "more" button.
  const openMenu = (point?: Anchor) => {
    // The focus returns here after the menu and its dialogs.
    main.current!.focus();
    setMenu(point ? { anchor: point, placement: "right-start" } : { anchor: more, placement: "bottom-end" });
  };
  const handleContextMenu = (event: MouseEvent) => {
    event.preventDefault();
    // For the menu key, `button` is negative.
    openMenu(event.button < 0 ? undefined : { x: event.clientX, y: event.clientY });
  };
  // A held key runs its action only once, but the default is still prevented on each repeat.
  const handleKey = (event: KeyboardEvent) => {
    const item = recentFileMenuItems(row).find(({ shortcut }) => shortcut === event.key);
    if (!item) return;
    event.preventDefault();
    if (!event.repeat) item.onAction?.();
  };

  return (
    <li className="zrv-recent-row" data-name={name} data-missing={isMissing} data-menu-open={!!menu}>
      <button
        ref={main}
        type="button"
        className="zrv-recent-row-main"
        tabIndex={isCurrent ? 0 : -1}
        title={row.type === "file" ? row.entry.path : name}
        onFocus={onFocus}
        // Ignores the second click of a double click, which would open the file twice.
        onClick={(event) => event.detail < 2 && openRecentFile(row)}
        onContextMenu={handleContextMenu}
        onKeyDown={handleKey}
      >
        <RecentFileIcon kind={kind} isMissing={isMissing} hasWarning={hasCopy} />
        <span className="zrv-recent-row-text">
          <FileName name={name} />
          <span className="zrv-recent-row-details">
            {isMissing && <span data-tone="danger">{t("file_not_found")}</span>}
            {hasCopy && <span data-tone="warning">{t("recovery_available")}</span>}
            {folder && <span className="tessel-line">{folder}</span>}
          </span>
        </span>
        <time dateTime={new Date(row.time).toISOString()}>{formatTime(row.time)}</time>
      </button>
      <IconButton
        ref={more}
        className="zrv-recent-row-actions"
        icon="more"
        label={t("actions_label")}
        tabIndex={-1}
        aria-haspopup="menu"
        aria-expanded={!!menu}
        onClick={() => (menu ? setMenu(undefined) : openMenu())}
      />
      {menu && (
        <ContextMenu
          {...menu}
          isOpen
          label={t("actions_label")}
          items={() => recentFileMenuItems(row)}
          onOpenChange={() => setMenu(undefined)}
        />
      )}
    </li>
  );
});

/** Shortens a long name in the middle, because versions of a file usually differ at the end. */
function FileName({ name }: { name: string }) {
  const { stem, ext } = splitExtension(name);
  // A stem of 35 letters is split into 25 and 10; one of exactly 30 stays whole. The `u` flag
  // counts whole code points, so the cut never falls inside a surrogate pair. The pattern can also
  // match nothing, so `exec` doesn't return null here.
  const ending = stem.length > LONG_NAME ? /.{0,10}$/u.exec(stem)![0] : "";
  return (
    <span className="zrv-recent-row-name">
      <span>{stem.slice(0, stem.length - ending.length)}</span>
      <span>{ending}</span>
      <span>{ext}</span>
    </span>
  );
}

/**
 * A draft has no path or folder and always carries the recovery warning, because it is itself a
 * recovery copy.
 */
function describe(row: RecentRowItem) {
  if (row.type === "recovery") {
    const { displayName, format } = row.draft;
    return { name: displayName, kind: format === "xlsx" ? DocumentKind.XLS : DocumentKind.DOC, hasCopy: true };
  }
  const { path, name, kind, location } = row.entry;
  // The store fills in both values after the list has loaded, one file at a time. They are read
  // during the render, so the observer draws the row again when they change.
  const [isMissing, hasCopy] = [recentFilesStore.isMissing(path), recentFilesStore.hasCopy(path)];
  return { name, kind, folder: folderLabel(location), isMissing, hasCopy };
}

/**
 * The trail follows the label directly, so it brings its own first separator: "/Work/2027" in the
 * documents folder becomes "Documents › Work › 2027". Without a root the trail is shown unchanged.
 */
function folderLabel({ root, trail }: RecentLocation): string {
  return root ? quickFoldersStore.labelOf(root) + trail.replace(/[/\\]/g, " › ") : trail;
}
