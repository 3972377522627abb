/*
 * Checks that joinNotes makes a sheet's notes, boxes and threads agree after users have changed
 * different lists of them. Each case writes the lists as short texts, which workbookWith turns
 * into workbooks. The test carries the changed lists over into a draft of the old workbook, runs
 * the steps of joinNotes on it, and compares what listsOf writes back as text.
 */
import { executeInstruction } from "@zorvy/instructions";
import { workbookOf } from "@zorvy/instructions/testing";
import { cellText, fromA1Text } from "@zorvy/ranges";
import { isEqual } from "@zorvy/utils";
import { type SpreadsheetModel, valueAt, WorkbookDraft } from "@zorvy/workbook";
import { expect, test } from "vitest";
import { joinNotes } from "./joinNotes.ts";

/** The cells of what is said, each with the name of the note or the thread, or with that of the comment that it answers. */
type Lists = readonly [notes: string, boxes: string, threads?: string];

const LISTS = [
  ["worksheet", 0, "comments", "commentList", "comment"],
  ["worksheet", 0, "legacyDrawing", "vml", "shapes"],
  ["worksheet", 0, "threadedComments", "threadedComment"],
];

/**
 * Splits "A1:r:t B2" into [["A1", "r", "t"], ["B2"]]. An empty text gives no items, where split
 * alone would give one empty item.
 */
const itemsIn = (text: string) => text.split(" ").flatMap((item) => (item ? [item.split(":")] : []));

function workbookWith([notes, boxes, threads = ""]: Lists): SpreadsheetModel {
  const shapes = itemsIn(boxes).map(([ref]) => {
    const [row, col] = fromA1Text(ref!)!;
    return { clientData: { ObjectType: "Note", row: { v_: row }, column: { v_: col } } };
  });
  return workbookOf({
    Data: {
      comments: { commentList: { comment: itemsIn(notes).map(([ref, uid]) => ({ ref, uid })) } },
      legacyDrawing: { vml: { shapes } },
      threadedComments: {
        threadedComment: itemsIn(threads).map(([ref, id, parentId]) => ({ ref: ref || undefined, id, parentId })),
      },
    },
  });
}

/**
 * Writes the lists in the form that itemsIn reads. Missing parts are dropped, so a thread that has
 * lost its cell reads "t" and not ":t".
 */
function listsOf({ worksheet }: SpreadsheetModel): string[] {
  const { comments, legacyDrawing, threadedComments } = worksheet[0]!;
  const boxes = legacyDrawing.vml.shapes.map(({ clientData: data }) => cellText(data!.row!.v_!, data!.column!.v_!));
  return [
    comments.commentList.comment.map(({ ref, uid }) => [ref, uid].filter(Boolean).join(":")),
    boxes,
    threadedComments.threadedComment.map(({ ref, id, parentId }) => [ref, id, parentId].filter(Boolean).join(":")),
  ].map((items) => items.join(" "));
}

// Each row has a name, the lists before, those after the edits, and those expected. In the first,
// the notes end at A1 and C3 but the boxes at B2 and A1. The box at B2 has no note, so it goes to
// C3, and the boxes read "C3 A1".
test.each<[string, Lists, Lists, Lists]>([
  ["a box goes to the note without one", ["A1 B2", "A1 B2"], ["A1 C3", "B2 A1"], ["A1 C3", "C3 A1"]],
  ["a box goes with its note", ["A1 B2", "A1 B2"], ["A1", "A1 B2"], ["A1", "A1"]],
  ["the note that was there stays", ["A1:old", "A1"], ["A1:new A1:old", "A1 A1"], ["A1:old", "A1"]],
  [
    "a note returns to its cell from that of another",
    ["A1:a B2:b", "A1 B2"],
    ["B2:a B2:b", "B2 B2"],
    ["A1:a B2:b", "B2 A1"],
  ],
  [
    "a thread stays with the note that says the same",
    ["A1:t B2", "A1 B2", "A1:t"],
    ["A1:t B2", "A1 B2", "B2:t"],
    ["A1:t B2", "A1 B2", "A1:t"],
  ],
  [
    "a thread follows its note",
    ["A1:t", "A1", "A1:t A1:r:t"],
    ["B2:t", "B2", "A1:t A1:r:t"],
    ["B2:t", "B2", "B2:t B2:r:t"],
  ],
  ["a thread without a note loses its cell", ["A1:t", "A1", "A1:t A1:r:t"], ["", "", "A1:t A1:r:t"], ["", "", "t r:t"]],
  ["a cell has one thread", ["A1:t", "A1", "A1:t"], ["A1:t", "A1", "A1:t A1:u"], ["A1:t", "A1", "A1:t u"]],
  [
    "threads of one id go to notes of their own",
    ["A1:t", "A1", "A1:t"],
    ["A1:t B2:t", "A1 B2", "A1:t A1:t A1:t"],
    ["A1:t B2:t", "A1 B2", "A1:t B2:t t"],
  ],
  ["what a file came with stays", ["A1", "B2", "C3:t"], ["A1 D4", "B2 D4", "C3:t"], ["A1 D4", "B2 D4", "C3:t"]],
])("where users have changed different lists, %s", (_, before, after, joined) => {
  const [old, changed] = [workbookWith(before), workbookWith(after)];
  const draft = new WorkbookDraft(old);
  for (const list of LISTS) {
    const items = draft.writable(list)!;
    const known = [...(items as Iterable<unknown>)];
    const now = valueAt(changed, list) as unknown[];
    // Items equal to former ones go back in as the same objects, because joinNotes tells known
    // notes by identity. With copies, "A1:new A1:old" would lose the old note instead of the new
    // one.
    items.splice(0, known.length, ...now.map((item) => known.find((other) => isEqual(other, item)) ?? item));
  }
  for (const step of joinNotes(old, draft)) executeInstruction(draft, step);
  expect(listsOf(draft.finish())).toEqual([joined[0], joined[1], joined[2] ?? ""]);
});
