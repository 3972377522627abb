import { activeHeaderFooter } from "@zorvy/core";
import type { PageLayout } from "@zorvy/mapper";
import type { ModelTreeNode } from "@zorvy/zizove";
import { fileStore } from "../FileStore.ts";
import { documentView } from "../view/DocumentView.ts";

/**
 * Returns the story that the pointer acts on: the header or footer being edited, otherwise the document for its body.
 */
export function activeStory(): ModelTreeNode {
  return activePage()?.[activeHeaderFooter.kind!]?.node ?? fileStore.document!;
}

/** Returns the page whose header or footer is being edited, or `undefined`. */
export function activePage(): PageLayout | undefined {
  const { page } = activeHeaderFooter;
  return page === undefined ? undefined : documentView.builder?.pages[page];
}

/**
 * Whether the selection is displayed on a page. A header is displayed on many pages but edited on one. A page without
 * that header has no selection.
 */
export function showsSelection(pageIndex: number): boolean {
  return !activeHeaderFooter.isActive || (activeHeaderFooter.page === pageIndex && !activeStory().isRoot);
}
