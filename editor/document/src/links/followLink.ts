import { toastStore } from "@zorvy/design-system/core";
import { openAddress } from "@zorvy/editor-shared/links";
import { fileStore } from "../FileStore.ts";
import { getNavigationTarget, goToPosition, type NavigationTarget } from "../outline/navigation.ts";
import type { LinkTarget } from "./linksAt.ts";
import { t } from "./messages.ts";

/** Opens an external address, or moves to the target within the document. Notifies the user if that doesn't exist. */
export function followLink(target: LinkTarget): void {
  const address = addressOf(target);
  const position = address ? undefined : findLinkDestination(target);
  if (address) openAddress(address);
  else if (position) goToPosition(position.cursor);
  else toastStore.create({ id: "link-not-followed", feedback: "warning", title: t("place_is_gone") });
}

/** Returns `undefined` for a link within the document. */
export function addressOf({ link, anchor }: Partial<LinkTarget>): string | undefined {
  return link ? link + (anchor ? `#${anchor}` : "") : undefined;
}

/**
 * Returns the target of a link within the document. In files, "_top" is the start of the document, without a bookmark.
 */
export function findLinkDestination({ anchor }: Partial<LinkTarget>): NavigationTarget | undefined {
  const document = fileStore.document!;
  const bookmark = document.bookmarks.getByName(anchor) ?? (anchor === "_top" ? document.firstChild : undefined);
  return bookmark?.hasLocalRoot ? undefined : getNavigationTarget(bookmark);
}
