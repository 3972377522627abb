import { activeHeaderFooter } from "@zorvy/core";
import type { ModelTreeNode } from "@zorvy/zizove";
import { fileStore } from "../FileStore.ts";
import { documentView } from "../view/DocumentView.ts";

/** The text that the pointer leads into: the header or footer that is being edited, or else the document for its body. */
export function activeStory(): ModelTreeNode {
  const { page, kind } = activeHeaderFooter;
  const edge = page !== undefined && kind ? documentView.builder?.pages[page]?.[kind] : undefined;
  return edge?.node ?? fileStore.document!;
}

/** Whether the selection shows on a page. A header stands on many, and is edited on one. */
export function showsSelection(pageIndex: number): boolean {
  return !activeHeaderFooter.isActive || activeHeaderFooter.page === pageIndex;
}
