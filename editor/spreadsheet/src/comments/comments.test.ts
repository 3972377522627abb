// @vitest-environment happy-dom
import { replyKeyOf } from "@zorvy/design-system/core";
import { documentFocus, localSession } from "@zorvy/editor-shared";
import { setNote } from "@zorvy/sheet-operations";
import { service } from "@zorvy/signals";
import { afterEach, beforeEach, expect, it } from "vitest";
import { commandManager } from "../editing/CommandManager.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { openInPage } from "../testing/openInPage.ts";
import { commentPopupStore } from "./CommentPopupStore.ts";
import { addComment, addReply, deleteComment, editComment, resolveThread } from "./commentCommands.ts";
import { allThreads, type CellThread, threadAt } from "./threads.ts";

beforeEach(async () => {
  // Two empty sheets; the note below goes to B3 of the first, as [0, 2, 1] is sheet, row and
  // column counted from 0.
  await openInPage({ sheets: { A: "<sheetData/>", B: "<sheetData/>" } });
  // Set before any comment is written, because the tests expect this name as the author.
  localSession.userName = "Анна";
  commandManager.change({}, (context) => setNote(context, [0, 2, 1], "Старое"));
});
// Keeps state such as unsent text from reaching the next test.
afterEach(() => service.destroy());

/**
 * The `!` only spares the tests a check. After a deletion the result is `undefined`, hence the
 * `?.` in `said`.
 */
const note = () => threadAt(commandManager.model, 0, [2, 1, 2, 1])!;
const said = () => note()?.comments.map(({ author, text }) => `${author}: ${text}`);

it.each<[string, (thread: CellThread) => boolean, string[] | undefined]>([
  ["answers", (thread) => addReply(thread, " Новое "), ["Анна: Старое", "Анна: Новое"]],
  ["edits", (thread) => editComment(thread, thread.id, "Новое"), ["Анна: Новое"]],
  ["resolves", (thread) => resolveThread(thread, true), ["Анна: Старое"]],
  ["deletes", (thread) => deleteComment(thread, thread.id), undefined],
])("a note is shown as a thread, and converted in the file only when the user %s it", (_, act, after) => {
  const { model } = commandManager;
  expect([note().isNote, said()]).toEqual([true, ["Анна: Старое"]]);
  // Saving the same text counts as success but makes no edit, so the model stays the same object
  // and the note isn't converted.
  expect(editComment(note(), note().id, "Старое")).toBe(true);
  expect(commandManager.model).toBe(model);
  expect(act(note())).toBe(true);
  // A deleted thread has no `isNote`, so `false` stands in for it.
  expect([note()?.isNote ?? false, said()]).toEqual([false, after]);
  // One undo brings back the note, so the conversion and the edit are a single step.
  commandManager.undo();
  expect(note().isNote).toBe(true);
});

it.each<[string, (thread: CellThread, id: string) => boolean, string[]]>([
  ["edited", (thread, id) => editComment(thread, id, "Нет"), ["Вера: Да?", "Олег: Нет"]],
  ["deleted", deleteComment, ["Вера: Да?"]],
])("a reply in a note that another program has converted from a thread can be %s", (_, act, after) => {
  commandManager.change({}, (context) => {
    // Together with the author entry changed below, this text is read as two comments, each
    // starting with a line that names its author.
    setNote(context, [0, 2, 1], "Вера:\nДа?\n\nОлег:\nДа");
    context.update(["worksheet", 0, "comments", "authors", "author", 0], "v_", " ");
  });
  // Index 1 is the reply, so the first comment has to survive both cases.
  expect(act(note(), note().comments[1]!.id)).toBe(true);
  expect(said()).toEqual(after);
});

it("lists the threads of all sheets, ordered by their cells", () => {
  // Added out of order on purpose. The result goes by sheet, then row, then column: F1, A3, B3,
  // then A1 of the second sheet.
  addComment([1, 0, 0], "На втором");
  addComment([0, 2, 0], "Левее");
  addComment([0, 0, 5], "Выше");
  expect(allThreads(commandManager.model).map(({ comments }) => comments[0]!.text)).toEqual([
    "Выше",
    "Левее",
    "Старое",
    "На втором",
  ]);
});

it("reports text as unsent until the comment contains it", () => {
  // `draftKey` is read once here, so it keeps naming the cell that is active now, even after the
  // selection moves below.
  const { unsent, draftKey } = commentPopupStore;
  addComment([0, 2, 1], "Ответ");
  // The id is read after the reply, which converts the note. Text under a comment's id is an
  // edited version, and this one equals the comment.
  unsent.set(note().id, "Старое");
  unsent.set(draftKey, "  ");
  expect(commentPopupStore.unsentKeys).toEqual([]);
  unsent.set(draftKey, "Текст");
  // The draft is still found under the key of the cell where it was typed.
  selectionStore.updateSelection([5, 5, 5, 5], { activeCell: [5, 5] });
  expect(commentPopupStore.unsentKeys).toEqual([draftKey]);
});

it("restores unsent comments of a recovery copy in the field of the active cell", () => {
  const { unsent, draftKey } = commentPopupStore;
  // This cell has no thread, so the texts are joined into one new comment. B3, selected next, has
  // the note, so its text becomes a reply.
  commentPopupStore.restoreUnsent(["Первый", "Второй"]);
  selectionStore.updateSelection([2, 1, 2, 1], { activeCell: [2, 1] });
  commentPopupStore.restoreUnsent(["Ответ"]);
  expect([...unsent]).toEqual([
    [draftKey, "Первый\nВторой"],
    [replyKeyOf(note().id), "Ответ"],
  ]);
});

it("closes the pop-up when F6 returns to the cells, and keeps the unsent text", async () => {
  await commentPopupStore.openPopup();
  commentPopupStore.unsent.set(commentPopupStore.draftKey, "Why?");
  // Entering the document closes the pop-up, which clears `cell` but not `unsent`.
  documentFocus.enter();
  expect([commentPopupStore.cell, commentPopupStore.unsentTexts]).toEqual([undefined, ["Why?"]]);
});
