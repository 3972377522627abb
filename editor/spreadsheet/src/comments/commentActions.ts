/*
 * Defines the commands that open the comments panel, start a comment, and resolve or delete the
 * thread of the active cell. The thread commands look up `currentThread()` at each call instead of
 * storing a thread, so the same action objects serve whichever cell is active. `commentEntries`
 * picks the ones that fit this cell.
 */
import { type Action, createPanelAction, lazyComponent, type SidebarData } from "@zorvy/editor-shared";
import { commentText } from "@zorvy/editor-shared/comments";
import { commandManager } from "../editing/CommandManager.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { commentPopupStore } from "./CommentPopupStore.ts";
import { deleteComment, resolveThread } from "./commentCommands.ts";
import { t } from "./messages.ts";
import { type CellThread, threadAt } from "./threads.ts";

/**
 * `CommentsPanel` imports `newComment` from here, so a static import of it would form a cycle.
 */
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

export const showComments = createPanelAction(panel, { name: "showComments", icon: "comment" });

const currentThread = () => threadAt(commandManager.model, sheetsStore.activeSheetIndex, selectionStore.activeCell);

const onThread = (look: Pick<Action, "name" | "label" | "icon">, run: (thread: CellThread) => void): Action => ({
  ...look,
  edits: true,
  isEnabled: () => currentThread() !== undefined,
  // Relies on `isEnabled` having been checked: without a thread, `run` would receive `undefined`.
  run: () => run(currentThread()!),
});

const resolveComment = onThread(
  {
    name: "ResolveComment",
    // A function, because the label depends on the active cell: a resolved thread offers "reopen",
    // matching the negated state passed below.
    label: () => commentText(currentThread()?.isResolved ? "reopen" : "resolve"),
    icon: "check",
  },
  (thread) => void resolveThread(thread, !thread.isResolved),
);
/**
 * The id of a thread is that of its first comment, so the whole thread is deleted.
 */
const removeThread = onThread(
  { name: "DeleteComment", label: t("delete_thread"), icon: "delete" },
  (thread) => void deleteComment(thread, thread.id),
);
export const threadActions: readonly Action[] = [resolveComment, removeThread];

/** The pop-up for a new comment also contains the field for a reply. */
const replyToThread: Action = { ...newComment, name: "ReplyComment", label: t("reply"), icon: "reply" };

/** Returns the commands for the comments of the active cell in the context menu. */
export function commentEntries(): readonly Action[] {
  return currentThread() ? [replyToThread, ...threadActions] : [newComment];
}
