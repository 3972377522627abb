/*
 * Checks what users who keep an event history see after editing the same text at once. Most tests
 * follow one course: users are opened on a shared text, edit without knowing of each other, meet,
 * and must then show the expected text. Longer courses live in helpers, many of which return a
 * list of what went wrong, so that an empty list is a pass and a failure prints its cases. In the
 * texts ¶ ends a paragraph, | is the caret and brackets enclose a selection.
 */
import "@zorvy/mapper/testing";
import { keepEventHistory } from "@zorvy/document-crdt";
import { commandManager } from "@zorvy/document-editor/editing";
import {
  addComment,
  answerComment,
  commentStore,
  deleteBackward,
  deleteTable,
  mixedBody,
  mixedParts,
  removeSelectedTableColumns,
  removeSelectedTableRows,
  selectedRect,
  settleSelection,
  textToComment,
  typeText,
} from "@zorvy/document-editor/testing";
import { documentPackage } from "@zorvy/zizove/testing";
import { describe, expect, it } from "vitest";
import { commentedTexts, commentWhileDeleted } from "../testing/commentWhileDeleted.ts";
import { editTablesAtRandom } from "../testing/editTablesAtRandom.ts";
import { findCaretFaults, findUndoneCaretFaults } from "../testing/findCaretFaults.ts";
import { findCommentFaults } from "../testing/findCommentFaults.ts";
import { findDeletedWords } from "../testing/findDeletedWords.ts";
import { findEmptiedFaults } from "../testing/findEmptiedFaults.ts";
import { findEmptyTextFaults } from "../testing/findEmptyTextFaults.ts";
import { findGroupFaults } from "../testing/findGroupFaults.ts";
import { findJumpedWords } from "../testing/findJumpedWords.ts";
import { findLinkFaults } from "../testing/findLinkFaults.ts";
import { findMergeFaults, writeBesideDeletedHalf } from "../testing/findMergeFaults.ts";
import { findMixedLines } from "../testing/findMixedLines.ts";
import { linkedTexts, linkTogether } from "../testing/linkTogether.ts";
import { markEnds, markedEnds } from "../testing/markEnds.ts";
import { markTogether, trackedTurns } from "../testing/markTogether.ts";
import { markedWords, markWord } from "../testing/markWord.ts";
import { openWithoutEnd } from "../testing/openWithoutEnd.ts";
import { beginnings, findBeginningFaults, findContinuedFaults } from "../testing/pairsOfBeginnings.ts";
import { edits, findPairFaults, pairsDocument, shareTextIn } from "../testing/pairsOfEdits.ts";
import {
  besideChanges,
  findUndoneVerdictFaults,
  findVerdictFaults,
  shareTrackedText,
  trackedChanges,
  writeBesideChange,
} from "../testing/pairsOfVerdicts.ts";
import { proposals, proposeTogether } from "../testing/proposeTogether.ts";
import { rejectOneLink } from "../testing/rejectOneLink.ts";
import { SharedText, type TextUser } from "../testing/SharedText.ts";
import { shareDocumentAtRandom } from "../testing/shareDocumentAtRandom.ts";
import { trackedDeletions, undoAccepted } from "../testing/undoAccepted.ts";
import {
  findUpdateFaults,
  shortenings,
  shortenUpdatedContents,
  undoUpdatedContents,
  updates,
} from "../testing/updateTogether.ts";
import { writeBetweenJoined } from "../testing/writeBetweenJoined.ts";
import { writeOn } from "../testing/writeOn.ts";
import { writeOnWhileAccepted } from "../testing/writeOnWhileAccepted.ts";

// Has to come before any text is opened, as it chooses how edits are kept. The command exchange
// tests run the same random sharing without this call.
keepEventHistory();

it.each([1, 2, 3])("users who keep events end with one document over a bad network (seed %i)", async (seed) => {
  await shareDocumentAtRandom(await documentPackage(mixedBody, mixedParts), { seed });
});

// The seed pins one random course, with `isWriting` set, in which such a paragraph occurs.
it("a paragraph that was added behind a table comes back as a user has left it", async () => {
  await shareDocumentAtRandom(await pairsDocument(), { seed: 1702252, isWriting: true });
});

// The callback is async because the texts have to be there before the tests are declared. Many
// tests use the same `text`, so those that open users on it close them and call `forget` before
// the next one begins.
describe("two users who keep events", async () => {
  const text = new SharedText(await pairsDocument());
  const tracked = await shareTrackedText();

  it.each(Object.keys(edits))("keep all words that nobody deletes when one %s", async (edit) => {
    expect(await findPairFaults(text, edit)).toEqual([]);
  });

  it.each(Object.keys(beginnings))("both have %s that they have begun at once", async (name) => {
    expect(await findBeginningFaults(text, name)).toEqual([]);
  });

  it("keep what they have added to a header, a list or a comment that another has begun, and undoes", async () => {
    expect(await findContinuedFaults(text)).toEqual([]);
  });

  it("see answers that they give at the same moment in one order", async () => {
    const users = [text.open(), text.open()] as const;
    users[0].edit("[gh]i", () => addComment(textToComment(), "X"), false);
    await text.meet(...users);
    // Both answer between two meetings, so neither has seen the other's answer, and the order has
    // to come out of the merge.
    for (const user of users) user.edit("", () => answerComment(commentStore.threads[0]!, "Y"), false);
    await text.meet(...users);
    const [answers, same] = users.map((user) => user.run(() => [...commentStore.threads[0]!.answerComments]));
    // The count is checked by itself, since two lists that lack the same answer would also be
    // equal.
    expect(answers).toHaveLength(2);
    expect(answers).toEqual(same);
    for (const user of users) user.close();
    text.forget();
  });

  it.each(Object.entries(trackedChanges))(
    "keep %s when one accepts it and the other rejects it",
    async (_, selection) => {
      expect(await findVerdictFaults(tracked, selection)).toEqual([]);
    },
  );

  it.each(Object.entries(trackedChanges))(
    "have %s again when a verdict is undone, whatever another has done there since",
    async (_, selection) => {
      expect(await findUndoneVerdictFaults(tracked, selection)).toEqual([]);
    },
  );

  it.each(besideChanges)(
    "keep the marks of words that who settles or strikes out their text doesn't know yet: %j",
    async (edits, expected) => {
      expect(await writeBesideChange(...edits)).toEqual(expected);
    },
  );

  it.each(trackedTurns)("see %s", async (_, turns, marked) => {
    // One entry for each of the two users: the marks on the third paragraph have to be the same
    // for both.
    expect(await markTogether(text, turns)).toEqual(Array(2).fill(`mnopqr: ${marked}`));
  });

  it.each(markedEnds)("see the mark of a paragraph %s", async (_, first, second, marks) => {
    expect(await markEnds(text, first, second)).toEqual(Array(4).fill(marks));
  });

  it.each(proposals)("each have what they propose for the same words: %s", async (_, turns, expected) => {
    expect(await proposeTogether(turns)).toEqual(expected);
  });

  it.each(shortenings)(
    "have all lines of contents that one has updated while the other has deleted %j",
    async (lines, left) => {
      const whole = "One Two Three! ";
      // The outcome may not depend on `later`: both rounds expect the whole text twice and then,
      // twice, what the deletion leaves.
      for (const later of [0, 1] as const)
        expect(await shortenUpdatedContents(lines, later)).toEqual([whole, whole, left, left]);
    },
  );

  it.each(updates)("have whole fields when %s", async (_, first, second, isHeadingChanged) => {
    expect(await findUpdateFaults(first, second, isHeadingChanged)).toEqual([]);
  });

  it("have rows that are as long as each other, whatever they do to them", async () => {
    // There is no expectation here, so only an error thrown by the helper can fail the test.
    for (let seed = 1; seed <= 20; seed++) await editTablesAtRandom(text, seed);
  });

  it("keep the lines of each together when three write at one place", async () => {
    expect(await findMixedLines(text)).toEqual([]);
  });

  it("keep words in their order when one writes on while another accepts the first of them", async () => {
    // Exactly one text may come out. A to F stay in order, with the paragraph mark that was
    // written between D and E.
    expect([...(await writeOnWhileAccepted(text))]).toEqual(["abcdef¶ghijklABCD¶EF¶mnopqr¶st¶uv¶wx¶yz¶¶"]);
  });

  it("keep words in their place that one writes into what another takes back", async () => {
    expect(await findJumpedWords(text)).toEqual([]);
  });

  it("keep words behind a new paragraph that one writes into deleted ones while the other accepts their deletion", async () => {
    const users = [text.open(), text.open()] as const;
    const [anna, boris] = users;
    // The deletion is tracked: the letters stay in the text, which is why Anna can still write
    // between them and Boris can select them again below.
    boris.edit("[ghijkl¶]", deleteBackward);
    await text.meet(...users);
    anna.edit("ghi|j", () => typeText("X"));
    await text.meet(...users);
    boris.edit("[ghiXjkl¶]", () => settleSelection("accept"));
    // The empty place leaves the caret where it was, behind X. Boris's acceptance is unknown to
    // Anna here, so she also still finds "jk" to write between.
    anna.edit("", () => typeText("\nY"));
    anna.edit("j|k", () => typeText("Z"));
    await text.meet(...users);
    // Accepting removes "ghi", "jkl" and their paragraph mark, but nothing that Anna wrote. X, the
    // new mark, Y and Z remain in that order, and "mnopqr" moves up behind Z because the mark
    // before it is gone.
    expect(users.map((user) => user.text)).toEqual(Array(2).fill("abcdef¶X¶YZmnopqr¶st¶uv¶wx¶yz¶¶"));
    for (const user of users) user.close();
    text.forget();
  });

  it("keep a new paragraph between two that one of them joins, and parts again", async () => {
    // The two outcomes differ by one paragraph mark, that between "XY" and "mnopqr".
    const [joined, parted] = ["XYmnopqr", "XY¶mnopqr"].map((lines) => `abcdef¶ghijkl¶${lines}¶st¶uv¶wx¶yz¶¶`);
    expect(await writeBetweenJoined(text)).toEqual([joined, joined, parted, parted]);
    expect(await writeBetweenJoined(text, true)).toEqual(Array(4).fill(parted));
  });

  it("have their words in one piece though what stood beside them was deleted meanwhile", async () => {
    // Once "jk" is deleted, either user's words may stand first, but each in one piece: "ABCDXY"
    // and "XYABCD" pass, "ABXYCD" does not.
    const [back, deleted] = ["ghiABCDjkl", expect.stringMatching(/^ghi(ABCDXY|XYABCD)l$/)];
    expect(await writeOn(text)).toEqual([back, back, deleted, deleted]);
  });

  it("keep the words that one writes into a deleted row, column or table when its tracked deletion is accepted", async () => {
    expect(await findDeletedWords()).toEqual([]);
  });

  it.each(trackedDeletions)(
    "have %s back when its author undoes that, though another has accepted it",
    async (_, steps) => {
      // All four texts have to be the one that the shared document starts with.
      expect(await undoAccepted(text, steps)).toEqual(Array(4).fill("abcdef¶ghijkl¶mnopqr¶st¶uv¶wx¶yz¶¶"));
    },
  );

  it("have no text that is left without letters, whatever they track at once", async () => {
    expect(await findEmptyTextFaults()).toEqual([]);
  });

  // The names decide what counts as one change. For Anna and Boris the deletions and the insertion
  // are listed apart; when both are called "User", the neighbouring ones are listed as one,
  // "del,ins abcd¶Xefgh". The second list, of what went wrong, has to be empty.
  it.each([
    [
      ["Anna", "Boris"],
      ["del abcd", "ins cd¶Xef", "del efgh"],
    ],
    [
      ["User", "User"],
      ["del,ins abcd¶Xefgh", "ins cd", "ins ef"],
    ],
  ] as const)("see the same changes, and settle what they see, when they are called %j", async (names, changes) => {
    expect(await findGroupFaults(names)).toEqual([changes, []]);
  });

  it("stay where their text was when somebody deletes it with a table, or joins its paragraph with the next", async () => {
    expect(await findCaretFaults()).toEqual([]);
  });

  it("find their carets where they have edited when they undo that after another's join of paragraphs", async () => {
    expect(await findUndoneCaretFaults()).toEqual([]);
  });

  it("have a paragraph at the end of each stored text that has none", async () => {
    expect(await openWithoutEnd()).toEqual(Array(3).fill("a¶a¶a¶¶b¶"));
  });

  it("see all words of a table in which both have merged cells that overlap", async () => {
    expect(await findMergeFaults()).toEqual([]);
  });

  it("see a cell of its own beside what one writes when the other deletes that row and the one above, which shared the cell", async () => {
    // The empty paragraph in front of X is the cell that the row has of its own.
    expect(await writeBesideDeletedHalf()).toEqual(Array(2).fill("¶X¶e¶f¶¶"));
  });

  // The table has the rows "st", "uv" and "wx", "yz". The same typing meets three ways of
  // deleting: by row, by table and by a selection that reaches into the table. X keeps its row
  // each time, with "uv" emptied beside it; "wx" and "yz" stay only where just the first row was
  // deleted.
  it("leave of a deleted table the row in which one has typed meanwhile, as they do of a deleted row", async () => {
    const seen: string[] = [];
    for (const [selection, remove] of [
      ["s|t", () => removeSelectedTableRows()],
      ["s|t", () => deleteTable(selectedRect()!.table)],
      ["mno[pqr¶st¶uv¶wx¶yz¶]", deleteBackward],
    ] as const) {
      const users = [text.open(), text.open()] as const;
      act(users[0], selection, remove);
      act(users[1], "s|t", () => typeText("X"));
      await text.meet(...users);
      // Only the text of the user who typed is recorded, the one into whose row the deletion
      // arrives.
      seen.push(users[1].text);
      for (const user of users) user.close();
      text.forget();
    }
    expect(seen).toEqual(["abcdef¶ghijkl¶mnopqr¶X¶¶wx¶yz¶¶", "abcdef¶ghijkl¶mnopqr¶X¶¶¶", "abcdef¶ghijkl¶mno¶X¶¶¶"]);
  });

  it("leave nothing else of a table that one deletes, and writes on, while the other types in it", async () => {
    const users = [text.open(), text.open()] as const;
    act(users[0], "mno[pqr¶st¶uv¶wx¶yz¶]", () => {
      deleteBackward();
      typeText("Y");
    });
    act(users[1], "w|x", () => typeText("X"));
    await text.meet(...users);
    // Y follows "mno", where the deletion began. Of the table only the second row is left, with X
    // in one cell and the other empty; the row "st", "uv" is gone as nobody wrote in it.
    expect(users.map((user) => user.text)).toEqual(Array(2).fill("abcdef¶ghijkl¶mnoY¶X¶¶¶"));
    for (const user of users) user.close();
    text.forget();
  });

  it("have a paragraph behind a table in a cell that one deletes while the other types in that table", async () => {
    // This text belongs to this test alone and hides the outer one, so there is nothing to forget
    // at the end.
    const text = await shareTextIn("a cell");
    const users = [text.open(), text.open()] as const;
    act(users[0], "gh|i", () => deleteTable(selectedRect()!.table));
    act(users[1], "s|t", () => typeText("X"));
    await text.meet(...users);
    // The deleted table is the outer one, whose cell holds all the other text. Behind X come the
    // emptied "uv", the paragraph that the cell needs behind its inner table, and the last
    // paragraph of the document.
    expect(users.map((user) => user.text)).toEqual(Array(2).fill("X¶¶¶¶"));
    users[0].undoAll();
    await text.meet(...users);
    // Undoing brings back what the first user deleted and leaves the other's X where it was typed,
    // between "s" and "t".
    expect(users.map((user) => user.text)).toEqual(Array(2).fill("abcdef¶ghijkl¶mnopqr¶sXt¶uv¶wx¶yz¶¶¶"));
    for (const user of users) user.close();
  });

  it("can write in all cells that show once others have deleted each column", async () => {
    const users = [text.open(), text.open(), text.open()] as const;
    const [anna, boris, clara] = users;
    // Anna and Boris each delete one of the two columns, so together they delete the whole table,
    // while Clara writes in both cells of the first row.
    act(anna, "s|t", () => removeSelectedTableColumns());
    act(boris, "u|v", () => removeSelectedTableColumns());
    act(clara, "s|t", () => typeText("X"));
    act(clara, "u|v", () => typeText("Y"));
    // Clara comes last, so the others' deletions have been sent before she synchronizes. Her next
    // selections count on that, since they look for X and Y without the letters that stood around
    // them.
    for (const user of users) await user.synchronize();
    act(clara, "X¶Y¶|", () => typeText("V"));
    act(clara, "X¶Y¶V¶|", () => typeText("W"));
    await text.meet(...users);
    // V and W went into the cells of the second row, which are empty but still show. They have to
    // reach all three users, not only Clara.
    expect(users.map((user) => user.text)).toEqual(Array(3).fill("abcdef¶ghijkl¶mnopqr¶X¶Y¶V¶W¶¶"));
    for (const user of users) user.close();
    text.forget();
  });

  it.each(commentedTexts)("keep a place for a new %s on %j while the other deletes %j: %j", async (...course) => {
    // The first three entries are passed on to the helper; the last two are the readings while the
    // text is deleted and once it is back, each expected from both users.
    const [, , , gone, back] = course;
    expect(await commentWhileDeleted(text, course)).toEqual([gone, gone, back, back]);
  });

  it("are offered what they have written into a comment that the other has deleted meanwhile", async () => {
    expect(await findCommentFaults(text)).toEqual([]);
  });

  it("see a word as a link for as long as one of the two is left that they have made of it at once", async () => {
    expect(await rejectOneLink()).toEqual([]);
  });

  it.each(["|One", "Intro|¶"])(
    "see no contents that one has updated once the other has undone them: %j",
    async (place) => {
      expect(await undoUpdatedContents(place)).toEqual(Array(2).fill("Intro¶One¶Two!¶¶"));
    },
  );

  it.each(linkedTexts)("see one link on each word when they make links of %j and %j: %j", async (...course) => {
    const [first, second, links] = course;
    // Takes the part between the brackets: "ab[cd]ef" becomes "cd", and `own` becomes "A:cd", the
    // link as its author made it.
    const own = `A:${first.replace(/.*\[|\].*/g, "")}`;
    // If the merged links don't begin with that whole link, A has lost at least a part of it, and
    // the helper has to report this before its readings.
    const lost = links.startsWith(own) ? [] : ["lost A"];
    // After any such report come the merged links for both users, then A's link alone, then no
    // link at all, each twice.
    expect(await linkTogether(text, first, second)).toEqual([...lost, links, links, own, own, "", ""]);
  });

  it("lose a link or a comment with its text, of which each has deleted a part, and have it back with that", async () => {
    expect(await findEmptiedFaults(text)).toEqual([]);
  });

  it.each(markedWords)("keep a %s on %j when the other types at %j: %j", async (mark, word, place, typed, expected) => {
    expect(await markWord(text, mark, word, place, typed)).toEqual(expected);
  });

  it("are offered the address that they have given to a link that the other has deleted meanwhile", async () => {
    expect(await findLinkFaults(text)).toEqual([]);
  });
});

/**
 * Makes one edit at a place in the user's own zone, where the editor and the command manager are
 * those of that user. Finishing the group keeps the next edit out of this one's undo step.
 */
function act(user: TextUser, selection: string, edit: () => void): void {
  user.run(() => {
    user.editor.select(selection);
    edit();
    commandManager.finishGrouping();
  });
}
