import { type Action, lazyComponent, type SidebarData, sidebarStore } from "@zorvy/editor-shared";
import { commentText } from "@zorvy/editor-shared/comments";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { commentPopupStore } from "./CommentPopupStore.ts";
import { t } from "./messages.ts";

const panel: SidebarData = {
  id: "comments-panel",
  title: t("panel"),
  isBare: true,
  component: lazyComponent(() => import("./CommentsPanel.tsx"), "CommentsPanel"),
};

export const newComment: Action = {
  name: "newComment",
  label: commentText("new_comment"),
  icon: "addComment",
  keys: ["Mod+Alt+KeyM"],
  edits: true,
  isEnabled: () => !!sheetsStore.worksheet,
  run: () => commentPopupStore.openPopup(),
};

export const showComments: Action = {
  name: "showComments",
  label: t("panel"),
  icon: "comment",
  isActive: () => sidebarStore.isShowing(panel),
  run: () => sidebarStore.toggle(panel),
};
