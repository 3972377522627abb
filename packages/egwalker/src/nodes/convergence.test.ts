/*
 * Plays histories of edits by several writers and checks that all of them end with the same
 * document, for each of three sequence types. The first test leaves both the histories and the
 * checking to checkHistories. The second plays fixed lists of steps, built with the step helper,
 * through a Writers object, and compares the resulting documents with each other before it
 * compares one text with the expected one. What isn't one of the letters a to f in those texts is
 * a character from U+4E00 to U+4E03, so added letters can be told from the others.
 */
import { expect, it } from "vitest";
import type { CollectionType } from "../sequences/createSequence.ts";
import { checkHistories } from "../testing/checkHistories.ts";
import { type Step, StepKind, Writers } from "../testing/Writers.ts";

// Runs as three tests, one for each type, whose name takes the place of %s in the title, so that a
// failure tells which sequence type it belongs to. Count and time limit are both options of
// checkHistories; vitest doesn't see them. What checkHistories returns is passed on, so vitest
// would wait for it if it were a promise.
it.each<CollectionType>(["fugue-tree", "fugue-array", "yata"])(
  "a document with texts of type %s ends the same for all who write in it",
  (type) => checkHistories(type, { count: 300, timeLimit: 60_000 }),
);

/**
 * Fills in what a row leaves out, so that the histories below name only what matters to them. For
 * example, step(StepKind.Enter, 1, { at: 3 }) becomes a step of writer 1 with at 3, index 0 and
 * length 0, while step(StepKind.Meet) belongs to writer 0 and has zeros for all three numbers. To
 * give a place to a step of writer 0, the 0 has to be written out, as the place is the third
 * argument.
 */
const step = (kind: StepKind, writer = 0, place: Partial<Step> = {}): Step => {
  // The place is spread last, since it has to win over the zeros before it: put first, each at,
  // index and length in the rows would be overwritten with 0. A field that is passed as undefined
  // would replace its zero, too, so leave it out instead.
  return { kind, writer, at: 0, index: 0, length: 0, ...place };
};

// Each row holds the end of the test's title, the steps in the order in which they are played, and
// the text that is expected. One text serves all three sequence types, so a history whose result
// depends on the type doesn't fit in here. The order of steps is part of the case: in the row
// about the start of a new paragraph, writer 0 receives the Enter of writer 1, inserts there, and
// only then does writer 1 undo it. The text expected is U+4E00, U+4E01 and abcdef, so the
// insertion has to outlive the paragraph it was made in.
it.each<[string, Step[], string]>([
  [
    "put behind a text that another user joins with those around it",
    [
      step(StepKind.Format),
      step(StepKind.Move, 0, { index: 4, length: 3 }),
      step(StepKind.Meet),
      step(StepKind.Enter, 1, { at: 3 }),
      step(StepKind.JoinTexts, 0, { at: 3 }),
      step(StepKind.JoinTexts),
      step(StepKind.Move, 1, { index: 2 }),
    ],
    "cdabef",
  ],
  [
    "put into a text that another user joins with two before it",
    [
      step(StepKind.Format, 0, { length: 1 }),
      step(StepKind.Meet),
      step(StepKind.JoinTexts, 0, { at: 1 }),
      step(StepKind.Format, 1, { at: 2 }),
      step(StepKind.JoinTexts),
      step(StepKind.InsertNode, 1, { at: 5, length: 1 }),
    ],
    "a\u4e00\u4e01bcdef",
  ],
  [
    "put between two texts that another user joins, over one that is gone for good",
    [
      step(StepKind.Format, 0, { length: 1 }),
      step(StepKind.DeleteNode, 0, { at: 4 }),
      step(StepKind.Meet),
      step(StepKind.Compact, 1),
      step(StepKind.JoinTexts),
      step(StepKind.Type, 1, { at: 2 }),
      step(StepKind.Type, 1, { at: 2 }),
      step(StepKind.InsertNode, 1, { at: 3, length: 1 }),
    ],
    "\u4e02\u4e03b\u4e01\u4e00cdef",
  ],
  [
    "cut off, in a paragraph that another user deletes, from a text whose halves are one again",
    [
      step(StepKind.Enter, 1, { at: 2 }),
      step(StepKind.Undo, 1),
      step(StepKind.Meet),
      step(StepKind.Format, 0, { at: 2 }),
      step(StepKind.Type, 0, { at: 2 }),
      step(StepKind.DeleteNode, 1, { at: 2 }),
    ],
    "abcd\u4e00",
  ],
  [
    "typed where another user deletes the last letters in front of those of a joined text",
    [
      step(StepKind.Move, 1, { at: 11 }),
      step(StepKind.Type),
      step(StepKind.Move, 0, { index: 2 }),
      step(StepKind.JoinTexts),
      step(StepKind.Meet),
      step(StepKind.Load),
      step(StepKind.Type, 0, { index: 1 }),
      step(StepKind.Delete, 1, { length: 2 }),
      step(StepKind.Type, 1),
    ],
    "\u4e02\u4e01\u4e00abcd",
  ],
  [
    "typed at once where an event has failed",
    [
      step(StepKind.Format),
      step(StepKind.InsertParagraph, 1),
      step(StepKind.Fail, 0, { at: 1, length: 1 }),
      step(StepKind.Meet),
      step(StepKind.DeleteNode),
      step(StepKind.Enter, 1, { at: 20 }),
      step(StepKind.Meet),
      step(StepKind.Type, 0, { at: 1 }),
      step(StepKind.Format, 1, { at: 2 }),
      step(StepKind.Type, 1, { at: 9 }),
      step(StepKind.Compact),
    ],
    "\u4e01\u4e02abcdef",
  ],
  [
    "joined and moved twice before another user cuts it in two",
    [
      step(StepKind.Join),
      step(StepKind.JoinTexts),
      step(StepKind.Move, 0, { index: 1 }),
      step(StepKind.Meet),
      step(StepKind.Load),
      step(StepKind.Move, 0, { index: 7 }),
      step(StepKind.Enter, 2, { at: 3, index: 3 }),
      step(StepKind.JoinTexts, 1),
    ],
    "defabc",
  ],
  [
    "cut in two by one user, and joined with the text before it by another",
    [
      step(StepKind.InsertNode, 0, { at: 1, length: 1 }),
      step(StepKind.Receive, 1),
      step(StepKind.JoinTexts),
      step(StepKind.Enter, 1, { at: 2, index: 1 }),
      step(StepKind.Enter, 1, { at: 1 }),
    ],
    "ab\u4e00\u4e01cdef",
  ],
  [
    "put behind a text that another user moves to a new paragraph, with something in front of it",
    [
      step(StepKind.Enter, 0, { at: 1 }),
      step(StepKind.InsertNode, 0, { at: 2 }),
      step(StepKind.Type, 1),
      step(StepKind.InsertNode, 1, { at: 4, length: 1 }),
    ],
    "\u4e00abcd\u4e01\u4e02ef",
  ],
  [
    "put at the start of a new paragraph before that is taken back",
    [
      step(StepKind.Enter, 1),
      step(StepKind.Receive),
      step(StepKind.InsertNode, 0, { at: 1, length: 1 }),
      step(StepKind.Undo, 1),
    ],
    "\u4e00\u4e01abcdef",
  ],
  [
    "put between the halves of a paragraph before its cut is taken back",
    [
      step(StepKind.Enter, 1, { at: 1 }),
      step(StepKind.Receive),
      step(StepKind.Undo, 1),
      step(StepKind.InsertParagraph, 0, { at: 2 }),
    ],
    "ab\u4e00cdef",
  ],
  [
    "put behind joined texts, one of which two users have cut in the same place",
    [
      step(StepKind.Format, 0, { at: 5 }),
      step(StepKind.Undo),
      step(StepKind.Join, 0, { at: 1 }),
      step(StepKind.Format, 1, { at: 2 }),
      step(StepKind.JoinTexts),
      step(StepKind.InsertNode, 0, { at: 3, length: 1 }),
    ],
    "abcdef\u4e00\u4e01",
  ],
  [
    "put into an empty paragraph that another user joins with the one before, and cuts",
    [
      step(StepKind.DeleteNode, 1, { at: 4 }),
      step(StepKind.InsertNode, 1, { at: 1, length: 1 }),
      step(StepKind.Join),
      step(StepKind.Enter),
    ],
    "ab\u4e00\u4e01ef",
  ],
  [
    "cut off from two joined paragraphs, behind which another user deletes the one that was moved there",
    [
      step(StepKind.Join, 0, { at: 1 }),
      step(StepKind.Move, 0, { index: 1, length: 1 }),
      step(StepKind.Meet),
      step(StepKind.DeleteNode, 1, { at: 1 }),
      step(StepKind.Type, 0, { at: 2 }),
      step(StepKind.Enter, 0, { at: 1 }),
    ],
    "cdef\u4e00",
  ],
  [
    "typed into a new paragraph behind one whose cut was taken back long ago, before it is taken back, too",
    [
      step(StepKind.Enter, 1),
      step(StepKind.Undo, 1),
      step(StepKind.Move, 0, { index: 1 }),
      step(StepKind.Meet),
      step(StepKind.InsertParagraph, 1, { at: 1 }),
      step(StepKind.Compact),
      step(StepKind.Receive),
      step(StepKind.Type),
      step(StepKind.Undo, 1),
      step(StepKind.Join, 1),
    ],
    "\u4e01cdabef",
  ],
  [
    "put into the emptied first half of a paragraph, when that is one with the paragraph before again",
    [
      step(StepKind.Enter),
      step(StepKind.Receive, 1),
      step(StepKind.Undo),
      step(StepKind.Enter, 1, { at: 1, index: 1 }),
      step(StepKind.DeleteNode, 1, { at: 6 }),
      step(StepKind.InsertNode, 1, { at: 1, length: 1 }),
    ],
    "\u4e00\u4e01bcdef",
  ],
  [
    "moved with the paragraph that it was joined with, from behind one that another user works on after it was deleted",
    [
      step(StepKind.Join, 0, { at: 1 }),
      step(StepKind.Enter),
      step(StepKind.Meet),
      step(StepKind.Type),
      step(StepKind.Type),
      step(StepKind.DeleteNode, 1, { at: 1 }),
      step(StepKind.Move, 1, { at: 1, length: 1 }),
      step(StepKind.Type),
      step(StepKind.InsertNode, 2, { at: 1 }),
      step(StepKind.Receive),
      step(StepKind.Compact),
      step(StepKind.Move, 0, { index: 1, length: 1 }),
    ],
    "cdef\u4e02\u4e01\u4e00",
  ],
  [
    "typed where a new paragraph begins, and another one did whose cut was taken back for good",
    [
      step(StepKind.Enter),
      step(StepKind.Undo),
      step(StepKind.Meet),
      step(StepKind.Enter, 1),
      step(StepKind.Type),
      step(StepKind.Compact, 1),
    ],
    "\u4e00abcdef",
  ],
  [
    "put behind a paragraph that was joined with the next, and that another user moves behind that",
    [
      step(StepKind.Join, 0, { at: 1 }),
      step(StepKind.Meet),
      step(StepKind.Move, 1, { index: 1, length: 1 }),
      step(StepKind.Compact),
      step(StepKind.Type),
      step(StepKind.Join),
      step(StepKind.InsertParagraph, 0, { at: 1 }),
    ],
    "cdef\u4e01\u4e00ab",
  ],
  [
    "typed into a deleted paragraph, on which others have worked since somebody did who takes that back",
    [
      step(StepKind.Type),
      step(StepKind.DeleteNode, 1),
      step(StepKind.InsertNode, 0, { length: 1 }),
      step(StepKind.Meet),
      step(StepKind.Type),
      step(StepKind.Load, 1),
      step(StepKind.JoinTexts, 1),
      step(StepKind.Undo),
    ],
    "\u4e01\u4e02\u4e00cdef",
  ],
  [
    "joined before a new paragraph begins there, on a page that forgets at that moment what is gone",
    [
      step(StepKind.Format, 1),
      step(StepKind.Enter, 0, { index: 1 }),
      step(StepKind.InsertParagraph),
      step(StepKind.Meet),
      step(StepKind.JoinTexts, 0, { at: 3 }),
      step(StepKind.Compact),
      step(StepKind.Enter, 0, { at: 7 }),
      step(StepKind.JoinTexts, 1),
    ],
    "\u4e00abcdef",
  ],
  [
    "moved away at once with a cut in front of it, whose second half somebody keeps after that was taken back",
    [
      step(StepKind.Enter, 1, { at: 1 }),
      step(StepKind.Move, 0, { at: 1 }),
      step(StepKind.Receive, 0, { index: 8 }),
      step(StepKind.InsertParagraph, 0, { at: 2 }),
      step(StepKind.Undo, 1),
      step(StepKind.Meet),
      step(StepKind.KeepCut),
      step(StepKind.Compact, 1),
    ],
    "abcd\u4e00ef",
  ],
  [
    "joined by somebody while another user begins a paragraph behind the next one",
    [
      step(StepKind.Format),
      step(StepKind.Format, 1, { at: 2 }),
      step(StepKind.Enter, 0, { at: 4 }),
      step(StepKind.Meet),
      step(StepKind.Type),
      step(StepKind.Join, 0, { at: 1 }),
      step(StepKind.Enter, 1, { at: 5, length: 1 }),
    ],
    "\u4e00abcdef",
  ],
  [
    "cut off for a format and by a new paragraph at once, behind deleted letters of joined texts that one page has forgotten",
    [
      step(StepKind.Join, 0, { at: 1 }),
      step(StepKind.JoinTexts),
      step(StepKind.Delete, 0, { at: 1, index: 1, length: 3 }),
      step(StepKind.Enter, 0, { at: 1, index: 1 }),
      step(StepKind.Meet),
      step(StepKind.Format, 1, { at: 2 }),
      step(StepKind.Type),
      step(StepKind.Compact),
      step(StepKind.Enter, 0, { at: 2 }),
    ],
    "\u4e00abc",
  ],
  [
    "moved with joined paragraphs, one of which another user has cut in two and joined with the one before",
    [
      step(StepKind.Join),
      step(StepKind.Enter),
      step(StepKind.DeleteNode, 0, { at: 1 }),
      step(StepKind.Enter, 1, { at: 2 }),
      step(StepKind.Enter),
      step(StepKind.Join, 1, { at: 1 }),
      step(StepKind.Join, 0, { at: 1 }),
      step(StepKind.Move, 0, { at: 1, length: 1 }),
    ],
    "ef",
  ],
  [
    "cut out from between two paragraphs, after it had kept them from being joined, and pasted elsewhere",
    [
      step(StepKind.Type),
      step(StepKind.Join, 0, { at: 1 }),
      step(StepKind.InsertParagraph, 1, { at: 2 }),
      step(StepKind.Meet),
      step(StepKind.Compact),
      step(StepKind.DeleteNode, 0, { at: 2 }),
      step(StepKind.Paste),
    ],
    "\u4e00ab\u4e01cdef",
  ],
])("whoever opens a document later finds in the same place what was %s", (_, steps, text) => {
  // The types are looped over within one test, so the first that fails ends it and the later ones
  // aren't tried. Without "as const", type would be a plain string instead of one of the three
  // names.
  for (const type of ["fugue-tree", "fugue-array", "yata"] as const) {
    // Created anew for each type, so that no document or event of the previous round takes part in
    // this one. Three is the least that works: the rows use writers 0 and 1, two of them also
    // writer 2, and the step added below needs writer 2 in every row.
    const writers = new Writers(3, type);
    // Writer 2 is the one who opens the document later, as the title says: its Load comes after
    // all that the row does, so a row of seven steps is played as eight. No row has writer 2 load
    // by itself. The steps are copied into a new array because the same row is played again for
    // the next type. No row ends with a Meet, so bringing together the last edits is left to
    // Writers.
    writers.play([...steps, step(StepKind.Load, 2)]);
    // A set keeps equal strings once, so three equal documents give the size 1, and a single one
    // that differs makes it 2. This depends on the documents being compared by value: objects with
    // the same content would count as different ones.
    expect(new Set(writers.documents).size).toBe(1);
    // Agreement alone isn't enough, as all the writers could have lost or misplaced the same
    // letters. Since the documents are known to be equal by now, looking at the text of the first
    // writer will do. The order of the two checks also tells failures apart: one here means that
    // the writers agree, but on another text.
    expect(writers.writers[0]!.text).toBe(text);
  }
});
