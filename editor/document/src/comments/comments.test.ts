/*
 * Checks how comments are begun, kept as drafts, edited, resolved, deleted and found again, by
 * driving an editor with marked text: "|" is the caret, "[" and "]" enclose the selection, and "¶"
 * is a paragraph mark. The editors, commentStore and editorSelection share one current document,
 * so a test opens its editor first and then reads threads and drafts from the store. Some tests
 * save and open the result in another TestEditor, which shows that the state survives in the file
 * and not just in memory.
 */
import { localSession } from "@zorvy/editor-shared";
import { commentThreadOf, type TableCellNode } from "@zorvy/zizove";
import { beforeEach, describe, expect, it } from "vitest";
import { commandManager } from "../editing/CommandManager.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import { cellOf, rectIncludingMerges } from "../positions/TableRect.ts";
import { selectRect, selectTableRow } from "../tables/selectRect.ts";
import { openEditor, TestEditor } from "../testing/index.ts";
import { commented, p, run, table } from "../testing/xml.ts";
import { deleteBackward, deleteForward } from "../typing/handleDeletionKeys.ts";
import { typeText } from "../typing/typeText.ts";
import { findCommentTarget } from "./CommentDraft.ts";
import { commentRangeEnds, commentRangesAtCaret } from "./CommentRangeAnchors.ts";
import { commentStore } from "./CommentStore.ts";
import { addComment, answerComment, deleteComment, editComment, resolveThread } from "./commentCommands.ts";

/** Returns the text with the range of the first thread as the selection. */
function rangeIn(editor: TestEditor): string {
  // The thread comes from the shared store and not from the argument, so the editor passed must be
  // the one whose document is current. Without a thread this throws. The call also replaces the
  // selection, so a test that still needs its own must read it before.
  const { from, to } = commentRangeEnds(commentStore.threads[0]!.range!);
  editorSelection.selectBetween(from, to);
  return editor.text;
}

/**
 * Gives one list per thread, its first comment before the answers, with a tick after each resolved
 * comment.
 */
const threads = () =>
  commentStore.threads.map((thread) =>
    commentThreadOf(thread).map(({ author, text, done }) => `${author!.name}: ${text}${done ? " ✓" : ""}`),
  );

beforeEach(() => {
  // New comments get this name as their author, and the expected lists below contain it.
  localSession.userName = "Анна";
});

describe("a new comment", () => {
  // At a caret the character after it decides, and blanks are skipped backwards: "one| " finds the
  // space, steps back to "e" and takes "one". A paragraph mark counts as blank too, so "four|"
  // takes "four", while the empty paragraph has nothing before its mark and gets an empty range. A
  // selection is used as it is, except that a final mark is left out.
  it.each([
    ["t|wo", "one [two],  three¶four¶¶"],
    ["two|,", "one [two],  three¶four¶¶"],
    ["one| ", "[one] two,  three¶four¶¶"],
    [" |three", "one two,  [three]¶four¶¶"],
    ["four|", "one two,  three¶[four]¶¶"],
    ["four¶|¶", "one two,  three¶four¶|¶"],
    ["th[ree¶fo]ur", "one two,  th[ree¶fo]ur¶¶"],
    ["[four¶]", "one two,  three¶[four]¶¶"],
  ])('at "%s" is about "%s"', async (selection, range) => {
    const editor = (await openEditor(p("one two,  three") + p("four") + p())).select(selection);
    editor.run(() => addComment(findCommentTarget(), "?"));
    expect(rangeIn(new TestEditor(editor.save()))).toBe(range);
  });

  it("stays with its text until it is sent, and is discarded only while it is blank", async () => {
    const editor = (await openEditor(p("one two"))).select("[one]");
    commentStore.addDraft();
    // Moving the selection discards the first draft, which has no text yet.
    editor.select("[two]");
    const draft = commentStore.addDraft();
    // The text has to be set before the selection changes again, or this draft would be dropped as
    // blank as well.
    commentStore.unsent.set(draft.key, "Why?");
    editor.select("|one");
    typeText("zero ");
    expect(commentStore.drafts).toEqual([draft]);
    addComment(draft.about, "Why?");
    expect(rangeIn(editor)).toBe("zero one [two]¶");
  });

  // Typing on after beginning a comment must not overwrite the selected text, so the selection
  // collapses to its end. A caret stays where it is, even inside the word.
  it.each([
    ["one [two] three", "one two| three¶"],
    ["one t|wo three", "one t|wo three¶"],
  ])('about "%s" leaves the selection at "%s"', async (about, left) => {
    const editor = (await openEditor(p("one two three"))).select(about);
    commentStore.addDraft();
    expect(editor.text).toBe(left);
  });

  it.each([
    ["one [two] three", "one [two] three"],
    ["[one] two three", "[one two] three"],
    ["one [two] three", "[one two three]"],
    ["one [two] three", "ze[ro¶one two three¶fo]ur"],
    ["[zero¶one] two", "[zero¶one two three¶]four"],
  ])('about "%s" loses its text if "%s" is deleted, and gets it back by undo', async (about, deleted) => {
    const editor = (await openEditor(p("zero") + p("one two three") + p("four"))).select(about);
    // Read before the draft is added, because addDraft collapses the selection to a caret.
    const whole = editor.text;
    const draft = commentStore.addDraft();
    commentStore.unsent.set(draft.key, "Why?");
    editor.select(deleted);
    deleteBackward();
    expect(draft.hasLostText).toBe(true);
    commandManager.undo();
    expect(draft.hasLostText).toBe(false);
    addComment(draft.about, "Why?");
    expect(rangeIn(editor)).toBe(whole);
  });

  it("gets its text back by undo after it was deleted character by character", async () => {
    const editor = (await openEditor(p("one two three"))).select("one [two] three");
    const draft = commentStore.addDraft();
    commentStore.unsent.set(draft.key, "Why?");
    editor.select("two|");
    for (const _ of "two") deleteBackward();
    expect(draft.hasLostText).toBe(true);
    commandManager.undo();
    expect(draft.hasLostText).toBe(false);
  });

  // Both drafts begin at the same caret. Adding a draft drops blank ones, so the first survives
  // only because its text is stored before the second is added.
  it("is restored from each text in a recovery copy", async () => {
    await openEditor(p("one"));
    commentStore.restoreUnsent(["Why?", "And"]);
    expect([commentStore.unsentTexts, commentStore.drafts.length]).toEqual([["Why?", "And"], 2]);
  });
});

describe("a thread", () => {
  // The bold run shows later whether the formatting of the comment was kept.
  const comments = `<w:comments><w:comment w:id="1" w:author="Boris">${p(run("Look", "<w:b/>"))}</w:comment></w:comments>`;
  const open = () => openEditor(p(run("a ") + commented(run("word")) + run(" b")), { comments });

  it("can be answered, edited and resolved, and is the same after reopening", async () => {
    const editor = await open();
    // A function, because reopening replaces the nodes and a thread held from before would belong
    // to the old document.
    const thread = () => commentStore.threads[0]!;
    editor.run(() => answerComment(thread(), "Yes"));
    // Lines are trimmed and the control character is dropped, but the blank line in the middle
    // stays as an empty paragraph, which gives "a", "" and "b".
    editor.run(() => editComment(commentThreadOf(thread())[1]!, "  a \n\n b\u0001 "));
    // Differs only by a trailing space, so editComment leaves the comment alone and its bold run
    // survives.
    editor.run(() => editComment(thread(), "Look "));
    editor.run(() => resolveThread(thread(), true));
    expect(editor.savedPart("comments.xml")).toContain("<w:b/>");
    new TestEditor(editor.save());
    expect(threads()).toEqual([["Boris: Look ✓", "Анна: a\n\nb ✓"]]);
    answerComment(thread(), "No");
    expect(thread().done).toBe(false);
  });

  // Each case names what is deleted, how, and which threads remain. Deleting the first answer also
  // checks the order, since undo has to put "1" back before "2".
  it.each<[string, (editor: TestEditor) => unknown, string[][]]>([
    ["an answer", () => deleteComment(commentThreadOf(commentStore.threads[0]!)[1]!), [["Boris: Look", "Анна: 2"]]],
    ["the thread", () => deleteComment(commentStore.threads[0]!), []],
    ["its text", (editor) => editor.select("a[ word ]b") && deleteBackward(), []],
    [
      "only its text and then moving the caret",
      (editor) => {
        editor.select("[word]");
        deleteBackward();
        // A thread whose text is gone stays until the selection leaves the place, so the caret has
        // to move before the thread disappears.
        editor.select("|a");
      },
      [],
    ],
    [
      "its text and the next character one by one",
      (editor) => {
        editor.select("word|");
        for (const _ of "word") deleteBackward();
        deleteForward();
        editor.select("|a");
      },
      [],
    ],
  ])("is completely restored by undo after deleting %s", async (_, act, left) => {
    const editor = await open();
    for (const text of ["1", "2"]) answerComment(commentStore.threads[0]!, text);
    editor.run(() => act(editor));
    expect(threads()).toEqual(left);
    expect(editor.savedBody.includes("comment")).toBe(left.length > 0);
    // A single undo must bring back text, range and answers, even where several keys were pressed
    // and the thread went only after the caret had moved.
    commandManager.undo();
    const reopened = new TestEditor(editor.save());
    expect(threads()).toEqual([["Boris: Look", "Анна: 1", "Анна: 2"]]);
    expect(rangeIn(reopened)).toBe("a [word] b¶");
  });

  it("about an empty paragraph is deleted with it", async () => {
    const editor = (await openEditor(p("a") + p() + p("b"))).select("a¶|¶b");
    addComment(findCommentTarget(), "?");
    editor.select("a[¶¶]b");
    deleteBackward();
    editor.select("|a");
    expect(threads()).toEqual([]);
  });

  it("is found at a caret in its text or at either end", async () => {
    const editor = await open();
    // The range covers "word" in "a word b". Both of its ends count as inside, while one character
    // further out on either side finds nothing.
    const found = ["a| ", "a |w", "wo|rd", "word|", " |b"].map(
      (position) => editor.select(position) && commentRangesAtCaret().length,
    );
    expect(found).toEqual([0, 1, 1, 1, 0]);
  });

  it("is found at selected cells that begin in its text", async () => {
    const editor = await openEditor(table([p(commented(run("word"))), "b"], ["c", "d"]) + p(), { comments });
    const selections = [(cell: TableCellNode) => selectRect(rectIncludingMerges([cell])), selectTableRow];
    const found = ["wo|rd", "|b", "|c"].map((position) =>
      selections.map((select) => {
        select(cellOf(editor.select(position) && editorSelection.first.from.node)!);
        return commentRangesAtCaret().length;
      }),
    );
    // Rows are the carets, columns the single cell and the whole row. With the caret at "b" the
    // cell alone finds nothing, but its row begins in the commented cell and finds one.
    expect(found).toEqual([
      [1, 1],
      [0, 1],
      [0, 0],
    ]);
  });
});
