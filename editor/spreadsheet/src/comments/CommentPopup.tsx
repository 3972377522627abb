/*
 * Renders the pop-up at the cell held by `commentPopupStore`, with either the thread of that cell
 * or a field for a new comment. The store drives everything: `cell` decides whether the pop-up
 * exists, `thread` picks its content, and closing only clears `cell`. Typed text stays in the
 * store's `unsent` map under the key of its field, so it outlives the pop-up.
 */
import { CommentField, CommentThread, Popover } from "@zorvy/design-system";
import { appStore, localSession } from "@zorvy/editor-shared";
import { commentText } from "@zorvy/editor-shared/comments";
import { observer } from "@zorvy/signals/react";
import { screenRectOf } from "../grid/screenRectOf.ts";
import { visibleCellsRect } from "../grid/visibleCellsRect.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { commentPopupStore } from "./CommentPopupStore.ts";
import { addComment } from "./commentCommands.ts";
import { ThreadCard } from "./ThreadCard.tsx";
import "./CommentPopup.css";

/** The pop-up next to the active cell for writing comments. */
export const CommentPopup = observer(() => {
  const { cell, thread } = commentPopupStore;
  if (!cell) return null;
  const close = () => commentPopupStore.closePopup();
  return (
    <Popover
      isOpen
      anchor={screenRectOf(cell)}
      boundary={visibleCellsRect()}
      placement="right-start"
      label={commentText("new_comment")}
      takesFocus={false}
      closeOnInteractOutside={false}
      className="zrv-comment-popup"
      testId="comment-popup"
      onOpenChange={close}
    >
      <div key={thread ? "thread" : "new"} ref={focusField}>
        {thread ? <ThreadCard thread={thread} isCurrent onSelect={() => {}} onFinish={close} /> : <NewComment />}
      </div>
    </Popover>
  );
});

const NewComment = observer(() => {
  const { draftKey, unsent, cell } = commentPopupStore;
  const close = () => commentPopupStore.closePopup();
  const send = (text: string) => {
    // `cell` is set here, since `CommentPopup` renders nothing without it. Its first two numbers
    // are the row and column that get the comment.
    const isAdded = addComment([sheetsStore.activeSheetIndex, cell![0], cell![1]], text);
    // Blank text or a failed edit leaves the pop-up open.
    if (isAdded) close();
    return isAdded;
  };
  const field = (
    <CommentField
      purpose="add"
      unsent={unsent}
      textKey={draftKey}
      isDisabled={appStore.isReadonly}
      onSend={send}
      onCancel={close}
    />
  );
  // The field must not be replaced when the cell moves.
  const author = localSession.userName?.trim() || commentText("no_author");
  return (
    <CommentThread
      threadId="new"
      entries={[{ id: "new comment", author, content: field }]}
      unsent={unsent}
      isCurrent
      onSelect={() => {}}
    />
  );
});

/** Focuses the field for a new comment or a reply. */
function focusField(popup: HTMLDivElement | null): void {
  // React passes `null` on unmounting. The changing `key` of the `div` mounts it anew when a
  // thread appears or goes, so the focus is set again then.
  const field = [...(popup?.querySelectorAll("textarea") ?? [])].at(-1);
  field?.focus({ preventScroll: true });
  // Puts the caret after any unsent text, so that typing continues it.
  field?.setSelectionRange(field.value.length, field.value.length);
}
