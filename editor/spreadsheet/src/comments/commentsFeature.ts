import { type Feature, lazyComponent } from "@zorvy/editor-shared";
import { commentPopup, commentPopupStore } from "./CommentPopupStore.ts";
import { commentEntries, newComment, showComments, threadActions } from "./commentActions.ts";

/** Comments on cells. */
export const commentsFeature: Feature = {
  actions: [newComment, showComments, ...threadActions],
  menus: { insert: [{ order: 50, entries: [newComment] }], view: [{ order: 40, entries: [showComments] }] },
  toolbar: [{ order: 90, entries: [newComment] }],
  contextMenu: [{ order: 60, entries: commentEntries }],
  slots: {
    overPages: [{ order: 20, isShown: () => !!commentPopupStore.cell, component: commentPopup }],
    headerRight: [{ order: 10, component: lazyComponent(() => import("./PanelButton.tsx"), "PanelButton") }],
  },
  services: [commentPopupStore],
};
