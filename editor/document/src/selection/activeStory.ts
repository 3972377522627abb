import { activeHeaderFooter } from "@zorvy/core";
import type { PageLayout } from "@zorvy/mapper";
import type { ModelTreeNode } from "@zorvy/zizove";
import { fileStore } from "../FileStore.ts";
import { documentView } from "../view/DocumentView.ts";

/**
 * The text that the pointer leads into: the header or footer that is being edited, or else the document for its body.
 */
export function activeStory(): ModelTreeNode {
  return activePage()?.[activeHeaderFooter.kind!]?.node ?? fileStore.document!;
}

/** The page whose header or footer is being edited, if any is. */
export function activePage(): PageLayout | undefined {
  const { page } = activeHeaderFooter;
  return page === undefined ? undefined : documentView.builder?.pages[page];
}

/**
 * Whether the selection shows on a page. A header stands on many, and is edited on one; a vacant one has no selection.
 */
export function showsSelection(pageIndex: number): boolean {
  return !activeHeaderFooter.isActive || (activeHeaderFooter.page === pageIndex && !activeStory().isRoot);
}
