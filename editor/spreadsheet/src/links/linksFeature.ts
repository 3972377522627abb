/*
 * Offers the link commands in the insert menu, the toolbar and the context menu, where the entries
 * depend on the current link.
 */
import type { Feature } from "@zorvy/editor-shared";
import { currentLink, linkActionsOf, linkCopy, linkEdit, linkOpen, linkRemove, openLinkEditor } from "./linkActions.ts";

/**
 * A cell without a link gets only the command that opens the editor.
 */
function contextEntries() {
  const link = currentLink();
  return link ? [linkOpen, ...linkActionsOf(link)] : [openLinkEditor];
}

/** Links from cells to addresses and to positions in the workbook. */
export const linksFeature: Feature = {
  actions: [openLinkEditor, linkOpen, linkCopy, linkEdit, linkRemove],
  menus: { insert: [{ order: 50, entries: [openLinkEditor] }] },
  toolbar: [{ order: 90, entries: [openLinkEditor] }],
  contextMenu: [{ order: 60, entries: contextEntries }],
};
