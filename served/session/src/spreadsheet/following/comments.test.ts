// @vitest-environment happy-dom
import { replyKeyOf } from "@zorvy/design-system/core";
import { busyUser, localSession } from "@zorvy/editor-shared";
import {
  addCommentFromAuthor,
  deleteRows,
  deleteThreadedComment,
  InstructionContext,
  insertRows,
  setNote,
} from "@zorvy/sheet-operations";
import { service, when } from "@zorvy/signals";
import { commandManager, commentPopupStore, selectionStore, sheetContext } from "@zorvy/spreadsheet-editor/shared";
import { addComment, openInPage, threadAt } from "@zorvy/spreadsheet-editor/testing";
import { afterEach, beforeEach, expect, it } from "vitest";
import { SharedCommandManager } from "../SharedCommandManager.ts";
import { shareWorkbook } from "../shareWorkbook.ts";

beforeEach(async () => {
  shareWorkbook();
  await openInPage({ sheets: { A: "<sheetData/>", B: "<sheetData/>" } });
  localSession.userName = "Анна";
  commandManager.change({}, (context) => setNote(context, [0, 2, 1], "Старое"));
});
afterEach(() => service.destroy());

/**
 * Looks the note up anew on each call, at B3. Once rows are inserted or deleted above it, it is no
 * longer found there.
 */
const note = () => threadAt(commandManager.model, 0, [2, 1, 2, 1])!;

/**
 * Builds the edit on the current model and hands over only the finished command, as if it came
 * from another user. The edit has to change something, since the result of `finish()` is taken to
 * exist.
 */
function receive(edit: (context: InstructionContext) => unknown): void {
  const context = new InstructionContext(commandManager.model, sheetContext);
  edit(context);
  commandManager.as(SharedCommandManager).receive(context.finish()!.cmd);
}

it("a comment that is being written moves with its cell, and becomes a reply if another user comments on the same cell", async () => {
  // Rows 0 to 1 are two rows, so each call moves the cell from row 5 to 7 and then to 9.
  const insertTwoRows = () => receive((context) => insertRows(context, 0, 0, 1));
  selectionStore.updateSelection([5, 5, 5, 5], { activeCell: [5, 5] });
  void commentPopupStore.openPopup();
  // Normally the edits of other users wait until the pop-up is closed, but some may already be on their way.
  expect(busyUser.isBusy).toBe(true);
  // This edit arrives before the pop-up has its cell, so the pop-up has to open at the new place.
  insertTwoRows();
  await when(() => !!commentPopupStore.cell);
  expect(commentPopupStore.cell).toEqual([7, 5, 7, 5]);
  commentPopupStore.unsent.set(commentPopupStore.draftKey, "Текст");
  insertTwoRows();
  expect(commentPopupStore.cell).toEqual([9, 5, 9, 5]);
  expect([...commentPopupStore.unsent]).toEqual([[commentPopupStore.draftKey, "Текст"]]);
  // The new comment is in the very cell of the draft, so the text moves from the draft key to the
  // reply key of that thread.
  receive((context) => addCommentFromAuthor(context, [0, 9, 5], "Вопрос"));
  expect([...commentPopupStore.unsent]).toEqual([[replyKeyOf(commentPopupStore.thread!.id), "Текст"]]);
  selectionStore.selectCell([0, 0]);
  expect(commentPopupStore.cell).toBeUndefined();
});

it("the unsent text for a deleted cell or comment is offered to the user, and isn't attached to another one", async () => {
  addComment([0, 6, 1], "Вопрос");
  const { unsent, draftKey } = commentPopupStore;
  const thread = threadAt(commandManager.model, 0, [6, 1, 6, 1])!;
  // Three texts wait under three keys: for the cell of the pop-up, for the thread in B7 and for
  // the note in B3.
  unsent.set(draftKey, "К ячейке");
  unsent.set(replyKeyOf(thread.id), "Ответ");
  unsent.set(replyKeyOf(note().id), "К примечанию");
  const lost: string[] = [];
  commentPopupStore.lostText((text) => lost.push(text));
  void commentPopupStore.openPopup();
  await when(() => !!commentPopupStore.cell);
  // Deleting the first row takes the cell of the pop-up away, while both comments only move up by
  // a row. So just the first text is reported.
  receive((context) => deleteRows(context, 0, 0, 0));
  expect([commentPopupStore.cell, lost]).toEqual([undefined, ["К ячейке"]]);
  receive((context) => deleteThreadedComment(context, 0, thread.id));
  // The note has moved from row index 2 to 1, and its unsent reply must still be there under its
  // id.
  const { id } = threadAt(commandManager.model, 0, [1, 1, 1, 1])!;
  expect([lost.at(-1), ...unsent]).toEqual(["Ответ", [replyKeyOf(id), "К примечанию"]]);
});
