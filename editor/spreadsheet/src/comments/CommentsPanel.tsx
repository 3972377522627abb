/*
 * Lists the threads of all sheets as cards and marks the one on the active cell as current. The
 * model and the selection are read while rendering inside `observer`, so an edit or a move to
 * another cell updates the list. Selecting a card works in the other direction: it moves the
 * selection to the cell of the thread.
 */
import { Typography } from "@zorvy/design-system";
import { documentFocus } from "@zorvy/editor-shared";
import { CommentPanel } from "@zorvy/editor-shared/controls";
import { toA1Text } from "@zorvy/ranges";
import { observer } from "@zorvy/signals/react";
import { commandManager } from "../editing/CommandManager.ts";
import { goToRange } from "../selection/goToRange.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { newComment } from "./commentActions.ts";
import { t } from "./messages.ts";
import { ThreadCard } from "./ThreadCard.tsx";
import { allThreads, type CellThread, threadAt } from "./threads.ts";

const keyOf = ({ id }: CellThread) => id;

/** All comments in the workbook, sheet by sheet. */
export const CommentsPanel = observer(() => {
  const { model } = commandManager;
  const current = threadAt(model, sheetsStore.activeSheetIndex, selectionStore.activeCell);
  return (
    <CommentPanel
      label={t("panel")}
      cards={allThreads(model)}
      keyOf={keyOf}
      currentKey={current?.id}
      emptyText={t("empty")}
      newComment={newComment}
    >
      {(thread) => <Card thread={thread} isCurrent={thread.id === current?.id} />}
    </CommentPanel>
  );
});

function Card({ thread, isCurrent }: { thread: CellThread; isCurrent: boolean }) {
  const { sheet, cell } = thread;
  // A thread can outlive its cell. It still gets a card, with a text in place of the address.
  const place = `${sheetsStore.sheets[sheet]?.name}, ${cell ? toA1Text(cell) : t("no_cell")}`;
  return (
    <ThreadCard
      thread={thread}
      isCurrent={isCurrent}
      content={
        <Typography typography="body-sm-regular" color="secondary">
          {place}
        </Typography>
      }
      onSelect={(by) => {
        if (!cell) return;
        goToRange([sheet, ...cell]);
        // A click hands the focus to the document, while selecting by key leaves it where it is.
        if (by === "pointer") documentFocus.focus();
      }}
    />
  );
}
