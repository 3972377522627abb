import type { Action, Feature } from "@zorvy/editor-shared";
import { commentText } from "@zorvy/editor-shared/comments";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { commentPopup, commentPopupStore } from "./CommentPopupStore.ts";

const newComment: Action = {
  name: "newComment",
  label: commentText("new_comment"),
  icon: "addComment",
  keys: ["Mod+Alt+KeyM"],
  edits: true,
  isEnabled: () => !!sheetsStore.worksheet,
  run: () => commentPopupStore.openPopup(),
};

/** What is said of cells. */
export const commentsFeature: Feature = {
  actions: [newComment],
  menus: { insert: [{ order: 50, entries: [newComment] }] },
  toolbar: [{ order: 90, entries: [newComment] }],
  contextMenu: [{ order: 60, entries: [newComment] }],
  slots: { overPages: [{ order: 20, isShown: () => !!commentPopupStore.cell, component: commentPopup }] },
  services: [commentPopupStore],
};
