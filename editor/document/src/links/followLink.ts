import { toastStore } from "@zorvy/design-system/core";
import { openAddress } from "@zorvy/editor-shared/links";
import { fileStore } from "../FileStore.ts";
import { getNavigationTarget, goTo, type NavigationTarget } from "../outline/navigation.ts";
import type { LinkTarget } from "./linksAt.ts";
import { t } from "./messages.ts";

/** Opens an address outside the application, or goes to a place of the document. It says why where it does neither. */
export function followLink(target: LinkTarget): void {
  const address = addressOf(target);
  const place = address ? undefined : placeOf(target);
  if (address) openAddress(address);
  else if (place) goTo(place.cursor);
  else toastStore.create({ id: "link-not-followed", feedback: "warning", title: t("place_is_gone") });
}

/** Nothing for a link within the document. */
export function addressOf({ link, anchor }: Partial<LinkTarget>): string | undefined {
  return link ? link + (anchor ? `#${anchor}` : "") : undefined;
}

/** Where a link within the document leads. Files call its beginning "_top", with no bookmark there. */
export function placeOf({ anchor }: Partial<LinkTarget>): NavigationTarget | undefined {
  const document = fileStore.document!;
  const bookmark = document.bookmarks.getByName(anchor) ?? (anchor === "_top" ? document.firstChild : undefined);
  return bookmark?.hasLocalRoot ? undefined : getNavigationTarget(bookmark);
}
