/*
 * Turns a `CellThread` into the entries of a `CommentThread` and connects its callbacks to the
 * comment commands. It keeps no state of its own: unsent text is in `commentPopupStore`, so the
 * pop-up and the panel share it. The commands return whether they succeeded, and `onFinish`
 * depends on that.
 */
import { CommentThread, type ThreadEntry } from "@zorvy/design-system";
import { appStore } from "@zorvy/editor-shared";
import { commentText } from "@zorvy/editor-shared/comments";
import { ResolveControls } from "@zorvy/editor-shared/controls";
import { observer } from "@zorvy/signals/react";
import type { ReactNode } from "react";
import { commentPopupStore } from "./CommentPopupStore.ts";
import { addReply, deleteComment, editComment, resolveThread } from "./commentCommands.ts";
import type { CellThread } from "./threads.ts";

interface ThreadCardProps {
  thread: CellThread;
  isCurrent: boolean;
  /** Content above the first comment. */
  content?: ReactNode;
  onSelect(by: "pointer" | "key"): void;
  /** Called when the thread was resolved or deleted. */
  onFinish?(): void;
}

/** The comments on a cell, with a field for replies. */
export const ThreadCard = observer(({ thread, isCurrent, content, onSelect, onFinish }: ThreadCardProps) => {
  const isReadOnly = appStore.isReadonly;
  const resolve = (isResolved: boolean) => {
    // Reopening a thread doesn't finish it, nor does an edit that failed.
    if (resolveThread(thread, isResolved) && isResolved) onFinish?.();
  };
  // The entries are new objects, so the assignment to the first one below doesn't change the
  // thread itself.
  const entries = thread.comments.map(
    ({ author, ...comment }): ThreadEntry => ({
      ...comment,
      author: author?.trim() || commentText("no_author"),
      canDelete: true,
    }),
  );
  const actions = <ResolveControls isResolved={thread.isResolved} isDisabled={isReadOnly} onChange={resolve} />;
  // The controls concern the whole thread but sit on its first comment, which must exist.
  Object.assign(entries[0]!, { content, actions });
  return (
    <CommentThread
      threadId={thread.id}
      entries={entries}
      unsent={commentPopupStore.unsent}
      isCurrent={isCurrent}
      isReadOnly={isReadOnly}
      isResolved={thread.isResolved}
      onSelect={onSelect}
      onAnswer={(text) => addReply(thread, text)}
      onEdit={(id, text) => editComment(thread, id, text)}
      onDelete={(id) => {
        // Deleting the first comment deletes the thread; after deleting a reply there is still
        // something to show.
        if (deleteComment(thread, id) && id === thread.comments[0]!.id) onFinish?.();
      }}
    />
  );
});
