/*
 * Runs comment operations on small workbooks and compares the outcome with one short string per
 * thread or plain note. The table of operations starts from the same three comments, and each
 * changed workbook is saved and reopened before it is checked. `describeComments` tells what is in
 * the cells, whereas `expectInStep` compares the stored threads, notes, shapes and persons with
 * each other. It needs no expected outcome, so it also serves the random changes at the end.
 */
import { SheetOp } from "@zorvy/instructions";
import { cellText, WHOLE_SHEET } from "@zorvy/ranges";
import { type SpreadsheetModel, textOfRichText } from "@zorvy/workbook";
import { openWorkbook, saveAndReopen } from "@zorvy/workbook/testing";
import { expect, test } from "vitest";
import { InstructionContext } from "../context/InstructionContext.ts";
import type { SheetContext } from "../context/SheetContext.ts";
import { copySheet } from "../sheets/copySheet.ts";
import { editAtRandom } from "../testing/editAtRandom.ts";
import { randomCommentOperations } from "../testing/randomFeatureOperations.ts";
import { runOperation, testHost } from "../testing/runOperation.ts";
import { type CommentThread, threadsOf } from "./commentIndexOf.ts";
import {
  moveComments,
  moveCommentsToMergeOrigin,
  pasteComment,
  readComments,
  removeCommentsInPath,
} from "./commentsInRange.ts";
import { setNote } from "./setNote.ts";
import { addCommentFromAuthor, deleteThreadedComment, updateThreadedComment } from "./threadedComments.ts";

type Operation = (context: InstructionContext) => unknown;

/**
 * Not being the owner matters: removing Anna's thread as this user only detaches it.
 */
const boris: SheetContext = { ...testHost, author: { name: "Борис", userId: "boris" }, isOwner: false };
/**
 * Falls back to the old model if the run returns no result, so that operations without effect can
 * be checked like the others.
 */
const edit = (model: SpreadsheetModel, operate: Operation, host?: SheetContext) =>
  runOperation(model, operate, host)?.model ?? model;

/** B2 has Anna's resolved thread, B3 has Boris's thread, and C2 a plain note. */
async function commented(): Promise<SpreadsheetModel> {
  // Paths are sheet, row and column, counted from 0: `[0, 1, 1]` is B2 of the first sheet.
  const model = edit(await openWorkbook({ sheets: { One: "", Two: "" } }), (context) => {
    updateThreadedComment(context, 0, addCommentFromAuthor(context, [0, 1, 1], "why"), { done: true });
    setNote(context, [0, 1, 2], "note");
  });
  // Needs a run of its own, because the author comes from the host. The order of the runs also
  // makes Anna's thread number 0 and Boris's number 1 for `idAt`.
  return edit(model, (context) => addCommentFromAuthor(context, [0, 2, 1], "how"), boris);
}

/** Describes each thread and plain note in a string. */
function describeComments(model: SpreadsheetModel): string[] {
  // Threads come first, in the order in which they were started, then plain notes in parentheses.
  // A moved thread thus keeps its place in the list, and a detached one has "-" instead of a cell.
  return model.worksheet.flatMap((worksheet, sheet) => {
    const threads = threadsOf(worksheet!).map(
      ({ root, replies }) =>
        `${sheet} ${root.ref ?? "-"} ${[root, ...replies].map(({ text }) => text?.v_).join("/")}${root.done ? " done" : ""}`,
    );
    // `readComments` leaves `note` undefined where the note only represents a thread, so threads
    // aren't listed twice.
    const notes = readComments(new InstructionContext(model, testHost), [sheet, ...WHOLE_SHEET]).flatMap(
      ({ cell, note }) => (note ? [`${sheet} ${cellText(cell[1], cell[2])} (${textOfRichText(note.node.text!)})`] : []),
    );
    return [...threads, ...notes];
  });
}

/**
 * Checks the rules that hold after every operation: each note has exactly one shape on its cell,
 * each attached thread has a note with its texts, and ids are unique in the workbook.
 */
function expectInStep({ worksheet, persons }: SpreadsheetModel): void {
  for (const sheet of worksheet) {
    const notes = sheet!.comments.commentList.comment;
    const boxes = sheet!.legacyDrawing.vml.shapes.map(({ clientData }) =>
      cellText(clientData!.row!.v_!, clientData!.column!.v_!),
    );
    // The set hides a second shape on the same cell, which the comparison of the lengths then
    // reveals.
    expect(notes.map(({ ref }) => ref).sort()).toEqual([...new Set(boxes)].sort());
    expect(boxes).toHaveLength(notes.length);
    for (const { root, replies, cell } of threadsOf(sheet!)) {
      // A thread and its note are paired by id, not by cell. If the thread is detached, it has no
      // cell and no note, so both sides of the next check are `undefined`.
      const note = notes.find(({ uid }) => uid === root.id);
      expect(note?.ref).toBe(root.ref);
      if (cell) expect(sheet!.comments.authors.author[note!.authorId!]!.v_).toBe(`tc=${root.id}`);
      for (const { ref, text, personId } of [root, ...replies]) {
        // Replies store the cell too, so a move or a detachment has to change them along with the
        // root.
        expect(ref).toBe(root.ref);
        expect(persons.person.map(({ id }) => id)).toContain(personId);
        if (cell) expect(textOfRichText(note!.text!)).toContain(text!.v_);
      }
    }
  }
  // Shapes and comments of all sheets are pooled, so a copied sheet or a pasted thread fails here
  // if it keeps the original ids.
  const ids = worksheet.flatMap((sheet) => [
    ...sheet!.legacyDrawing.vml.shapes,
    ...sheet!.threadedComments.threadedComment,
  ]);
  expect(new Set(ids.map(({ id }) => id)).size).toBe(ids.length);
}

const idAt = (context: InstructionContext, index: number) => threadsOf(context.worksheet(0))[index]!.root.id!;

// Each case has a name, an operation, the expected descriptions and, if it isn't Anna's edit, a
// host. Boris's deletion leaves "0 - why done", because Anna's thread is detached, while his own
// thread and the plain note are removed. In the overlapping move by one row, B3 has to go to B4
// before B2 goes to B3, or one cell would have two comments. A reply to the plain note turns it
// into the root of a thread, hence "note/so" without parentheses.
test.each<[string, Operation, string[], SheetContext?]>([
  [
    "a reply reopens its thread",
    (c) => addCommentFromAuthor(c, [0, 1, 1], "so"),
    ["0 B2 why/so", "0 B3 how", "0 C2 (note)"],
  ],
  [
    "a comment is a reply to a plain note",
    (c) => addCommentFromAuthor(c, [0, 1, 2], "so"),
    ["0 B2 why done", "0 B3 how", "0 C2 note/so"],
  ],
  [
    "an edit changes the text",
    (c) => updateThreadedComment(c, 0, idAt(c, 1), { text: "when" }),
    ["0 B2 why done", "0 B3 when", "0 C2 (note)"],
  ],
  ["a note doesn't replace a thread", (c) => setNote(c, [0, 1, 1], "x"), ["0 B2 why done", "0 B3 how", "0 C2 (note)"]],
  ["the owner deletes all comments", (c) => removeCommentsInPath(c, [0, ...WHOLE_SHEET]), []],
  [
    "another user only deletes their own comments",
    (c) => removeCommentsInPath(c, [0, ...WHOLE_SHEET]),
    ["0 - why done"],
    boris,
  ],
  [
    "comments can be moved to overlapping cells",
    (c) => moveComments(c, { srcPath: [0, 1, 1, 2, 2], dstPath: [0, 2, 1, 3, 2] }),
    ["0 B3 why done", "0 B4 how", "0 C3 (note)"],
  ],
  [
    "a moved comment detaches the thread at its target",
    (c) => moveComments(c, { srcPath: [0, 2, 1, 2, 1], dstPath: [0, 1, 1, 1, 1] }),
    ["0 - why done", "0 B2 how", "0 C2 (note)"],
  ],
  [
    "comments can be moved to another sheet",
    (c) => moveComments(c, { srcPath: [0, 1, -1, 1, -1], dstPath: [1, 4, -1, 4, -1] }),
    ["0 B3 how", "1 B5 why done", "1 C5 (note)"],
  ],
  [
    "copying a sheet copies its comments",
    (c) => copySheet(c, 0),
    ["0 B2 why done", "0 B3 how", "0 C2 (note)", "1 B2 why done", "1 B3 how", "1 C2 (note)"],
  ],
  [
    "a copied comment replaces a note",
    (c) => pasteComment(c, readComments(c, [0, 1, 1, 1, 1])[0]!, [0, 1, 2]),
    ["0 B2 why done", "0 B3 how", "0 C2 why done"],
  ],
  [
    "merging cells moves the comment of the kept value to the first cell",
    (c) => moveCommentsToMergeOrigin(c, [0, 0, 0, 2, 1], [2, 1, 2, 1]),
    ["0 B2 why done", "0 A1 how", "0 C2 (note)"],
  ],
  [
    "merging cells keeps the comment of the first cell",
    (c) => moveCommentsToMergeOrigin(c, [0, 1, 1, 2, 1], [2, 1, 2, 1]),
    ["0 B2 why done", "0 B3 how", "0 C2 (note)"],
  ],
])("%s", async (_, operate, expected, host) => {
  const model = await saveAndReopen(edit(await commented(), operate, host));
  expect(describeComments(model)).toEqual(expected);
  expectInStep(model);
});

test("a person is removed with their last comment, and a deleted reply is removed from the note", async () => {
  // Boris now has a thread in B3 and a reply in B2, so he has to stay in the list of persons until
  // both are deleted.
  let model = edit(await commented(), (context) => addCommentFromAuthor(context, [0, 1, 1], "so"), boris);
  // Both functions read the variable `model` when they are called, so they see the latest edit.
  const names = () => model.persons.person.map(({ displayName }) => displayName);
  const note = () => textOfRichText(model.worksheet[0]!.comments.commentList.comment[0]!.text!);
  model = edit(model, (context) => deleteThreadedComment(context, 0, idAt(context, 1)));
  expect([names(), note()]).toEqual([["Анна", "Борис"], "Анна:\nwhy\n\nБорис:\nso"]);
  model = edit(model, (context) =>
    deleteThreadedComment(context, 0, threadsOf(context.worksheet(0))[0]!.replies[0]!.id!),
  );
  expect([names(), note()]).toEqual([["Анна"], "Анна:\nwhy"]);

  // On another computer or with an account, another user can have the same id.
  const vera = { ...testHost, author: { ...testHost.author, name: "Вера" } };
  model = edit(model, (context) => addCommentFromAuthor(context, [0, 5, 5], SheetOp.MoveElement), vera);
  expect(names()).toEqual(["Анна", "Вера"]);
});

// Each case gives the note's stored author, its text and the comments expected from it. A line
// such as "Борис:" begins another comment in the first case, but "See:" remains text where the
// author is a name or where the note doesn't begin with one. Without any name, the person's name
// is empty, hence ": why".
test.each([
  [
    "the note of a thread that LibreOffice has saved",
    " ",
    "Анна:\nwhy\n\nsince when\n\nБорис:\nso",
    ["Анна: why\n\nsince when", "Борис: so"],
  ],
  ["the note of a thread whose comments another program has lost", "tc={1}", "Анна:\nwhy", ["Анна: why"]],
  ["a note below its author's name", "Анна", "Анна:\nwhy\n\nSee:\nso", ["Анна: why\n\nSee:\nso"]],
  ["a note that begins with a heading", "Анна", "Why:\nso", ["Анна: Why:\nso"]],
  ["a note without a name", " ", "why\n\nSee:\nso", [": why\n\nSee:\nso"]],
])("a reply to %s keeps its text and authors, without dates", async (_, author, text, expected) => {
  const content = `<comments><authors><author>${author}</author></authors><commentList><comment ref="A1" authorId="0">
    <text><t xml:space="preserve">${text}</t></text></comment></commentList></comments>`;
  const comments = { content, type: "comments", from: "xl/worksheets/sheet1.xml" } as const;
  const before = await openWorkbook({ parts: { "xl/comments1.xml": comments } });
  const model = await saveAndReopen(edit(before, (context) => addCommentFromAuthor(context, [0, 0, 0], "yes"), boris));
  const [{ root, replies }] = threadsOf(model.worksheet[0]!) as [CommentThread];
  // Comments recovered from a note have no date, so only the new reply ends with one.
  const said = [root, ...replies].map(({ personId, text: own, dT }) => {
    const { displayName } = model.persons.person.find(({ id }) => id === personId)!;
    return `${displayName}: ${own?.v_}${dT ? ` at ${dT.slice(0, 10)}` : ""}`;
  });
  expect(said).toEqual([...expected, "Борис: yes at 2026-03-15"]);
  const note = textOfRichText(model.worksheet[0]!.comments.commentList.comment[0]!.text!);
  // The name is added above the text only where the note lacked it, as with "Why:\nso". The other
  // texts stay as they were, with the reply appended.
  expect(note).toBe(`${text.startsWith("Why") ? "Анна:\n" : ""}${text}\n\nБорис:\nyes`);
});

test("the note of a comment that begins with its author's name contains the name once", async () => {
  const model = edit(await openWorkbook(), (context) => addCommentFromAuthor(context, [0, 0, 0], "Анна:\nwhy"));
  // A note consists of the name, a colon and the text on the next line, so a plain combination
  // would give "Анна:\nАнна:\nwhy".
  expect(textOfRichText(model.worksheet[0]!.comments.commentList.comment[0]!.text!)).toBe("Анна:\nwhy");
});

test("a sheet whose block of shape ids is full gets another block that no other sheet uses", async () => {
  const model = edit(await openWorkbook({ sheets: { One: "", Two: "" } }), (context) => {
    setNote(context, [0, 0, 0], "a");
    setNote(context, [1, 0, 0], "b");
    // A block has 1024 ids, so 2047 is the last of block 1 (1024 to 2047). The next number, 2048,
    // belongs to block 2, which the second sheet uses. The new note therefore gets block 3, whose
    // first id here is 3 * 1024 + 1 = 3073.
    context.update(["worksheet", 0, "legacyDrawing", "vml", "shapes", 0], "id", "_x0000_s2047");
    setNote(context, [0, 1, 0], "c");
  });
  const drawings = model.worksheet.map((sheet) => sheet!.legacyDrawing.vml);
  expect(
    drawings.map(({ shapelayout, shapetypes, shapes }) => [
      shapelayout!.idmap!.data,
      shapetypes.length,
      shapes.at(-1)!.id,
    ]),
  ).toEqual([
    ["1,3", 1, "_x0000_s3073"],
    ["2", 1, "_x0000_s2049"],
  ]);
});

test("threads, notes and their shapes stay consistent after random changes", async () => {
  // The rules are checked once, after all 400 changes and a round trip through the file.
  const { edited } = editAtRandom(await commented(), { seed: 1, count: 400, operations: randomCommentOperations });
  expectInStep(await saveAndReopen(edited));
});
