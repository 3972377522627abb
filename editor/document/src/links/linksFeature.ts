/*
 * Registers the link actions for the insert menu, the toolbar and the context menu, together with
 * the pointer service and a popup over the pages. What is offered depends on the target at the
 * selection, which is read again on each call.
 */
import { type Feature, lazyComponent } from "@zorvy/editor-shared";
import { editorSelection } from "../positions/EditorSelection.ts";
import { linkPointer } from "./LinkPointer.ts";
import { applyLink, linkCopy, linkEdit, linkOpen, linkRemove, openLinkEditor, selectedTarget } from "./linkActions.ts";

/**
 * A link to a bookmark has no address to copy, so its list contains `false` in place of that
 * entry.
 */
function contextEntries() {
  const target = selectedTarget();
  if (!target) return [openLinkEditor];
  // Links in a table of contents are recreated by its next update, so they can't be edited.
  return target.isToc ? [linkOpen] : [linkOpen, Boolean(target.link) && linkCopy, linkEdit, linkRemove];
}

/** Links to addresses and headings. */
export const linksFeature: Feature = {
  actions: [openLinkEditor, applyLink, linkEdit, linkOpen, linkCopy, linkRemove],
  menus: { insert: [{ order: 10, entries: [openLinkEditor] }] },
  toolbar: [{ order: 70, entries: [openLinkEditor] }],
  contextMenu: [{ order: 40, isShown: () => editorSelection.kind !== "cells", entries: contextEntries }],
  services: [linkPointer],
  slots: {
    overPages: [
      {
        order: 70,
        // Comparing with `false` also hides the popup where there is no target, since the result
        // is then `undefined`.
        isShown: () => editorSelection.kind === "caret" && selectedTarget()?.isToc === false,
        component: lazyComponent(() => import("./LinkPopup.tsx"), "LinkPopup"),
      },
    ],
  },
};
