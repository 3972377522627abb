import { CursorDirection } from "@zorvy/zizove";
import { expect, it } from "vitest";
import { answerWhileMoved, answerWhileProposed } from "./answerWhileMoved.ts";
import { answerInDeletedRow, commentedTexts, commentWhileDeleted, settleCommented } from "./commentWhileDeleted.ts";
import { deleteAfterSwitch } from "./deleteAfterSwitch.ts";
import { editTablesAtRandom } from "./editTablesAtRandom.ts";
import { editsOfMoved, editWhileMoved, waysOfMoving } from "./editWhileMoved.ts";
import { findCaretFaults, findSideOfCaret, findUndoneCaretFaults } from "./findCaretFaults.ts";
import { findCommentFaults } from "./findCommentFaults.ts";
import { findDeletedWords } from "./findDeletedWords.ts";
import { findEmptiedFaults } from "./findEmptiedFaults.ts";
import { findEmptyTextFaults } from "./findEmptyTextFaults.ts";
import { findJumpedWords } from "./findJumpedWords.ts";
import { findLinkFaults } from "./findLinkFaults.ts";
import { bringBackHalf, findMergeFaults, writeBesideDeletedHalf } from "./findMergeFaults.ts";
import { findMixedLines } from "./findMixedLines.ts";
import { goOnInRejected, goOnWhereDeleted, typedWhereDeleted, writtenIntoRejected } from "./goOnWhereDeleted.ts";
import { bringBackAlone, leaveAlone, leftAlone, rejectWhileWritten, returning, takeBackMove } from "./leaveAlone.ts";
import { linkedTexts, linkTogether } from "./linkTogether.ts";
import { markEnds, markedEnds } from "./markEnds.ts";
import { markTogether, trackedTurns } from "./markTogether.ts";
import { markedWords, markWord } from "./markWord.ts";
import {
  movedTogether,
  moveTogether,
  moveWhatIsRejected,
  moveWhatIsSettled,
  settledMoves,
  undoneMoves,
  undoWhileSettled,
} from "./moveTogether.ts";
import { openWithoutEnd } from "./openWithoutEnd.ts";
import { beginnings, findBeginningFaults, findContinuedFaults } from "./pairsOfBeginnings.ts";
import { edits, findPairFaults } from "./pairsOfEdits.ts";
import {
  besideChanges,
  findUndoneVerdictFaults,
  findVerdictFaults,
  trackedChanges,
  undoRejectedStruck,
  writeBesideChange,
} from "./pairsOfVerdicts.ts";
import { proposals, proposeTogether } from "./proposeTogether.ts";
import { rejectKeptParagraph } from "./rejectKeptParagraph.ts";
import {
  corrections,
  correctTogether,
  numbers,
  replaceInThree,
  replacements,
  replaceTogether,
  writeNumbers,
} from "./replaceTogether.ts";
import type { SharedText } from "./SharedText.ts";
import { settleTogether, verdicts } from "./settleTogether.ts";
import {
  trackedDeletions,
  trackedProposals,
  undoInSteps,
  undoOneOfBoth,
  undoPartlyAccepted,
  undoSettled,
} from "./undoAccepted.ts";
import { answeredThreads, undoAnswered } from "./undoAnswered.ts";
import { undoInVain, vainUndos } from "./undoInVain.ts";
import { undoPastedRows, writtenIntoPasted } from "./undoPastedRows.ts";
import {
  editUpdatedContents,
  findUpdateFaults,
  insertions,
  lineEdits,
  listings,
  listTogether,
  pasteOutOfContents,
  renumberTogether,
  secondUpdates,
  undoneUpdates,
  undoUpdatedContents,
  undoUpdateOfBoth,
  undoUpdates,
  updates,
  updateTwice,
  updateUntold,
} from "./updateTogether.ts";
import { writeBetweenJoined } from "./writeBetweenJoined.ts";
import { writeOn } from "./writeOn.ts";
import { writeOnWhileAccepted } from "./writeOnWhileAccepted.ts";
import { writeOnBehindHeading, writeOnBehindReplaced, writeTogether, writtenTurns } from "./writeTogether.ts";
import {
  proposedInMoved,
  proposeWhileMoved,
  writeAnewWhileMoved,
  writeAtCut,
  writeWhileMoved,
  writtenAtCut,
  writtenIntoMoved,
} from "./writeWhileMoved.ts";

/** What holds for two users of a text, in whichever way it is kept. Called in a `describe`. */
export function testTwoUsers(text: SharedText, tracked: SharedText): void {
  it.each(Object.keys(edits))("keep all words that nobody deletes when one %s", async (edit) => {
    expect(await findPairFaults(text, edit)).toEqual([]);
  });

  it.each(Object.keys(beginnings))("both have %s that they have begun at once", async (name) => {
    expect(await findBeginningFaults(text, name)).toEqual([]);
  });

  it("keep what they have added to a header, a list or a comment that another has begun, and undoes", async () => {
    expect(await findContinuedFaults(text)).toEqual([]);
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

  it("see a letter struck out that comes back from being rejected, though its author has typed on behind it", async () => {
    expect(await undoRejectedStruck()).toEqual(Array(3).fill("ghijkl[A]{[B]}[C]¶"));
  });

  it.each(trackedTurns)("see %s", async (_, turns, line) => {
    expect(await markTogether(text, turns)).toEqual(Array(3).fill(line));
  });

  it.each(markedEnds)("see the mark of a paragraph %s", async (_, first, second, marks) => {
    expect(await markEnds(text, first, second)).toEqual(Array(4).fill(marks));
  });

  it("have the old text when all is rejected, though one took a paragraph back in which the other had written", async () => {
    const read = ["ghijkl¶B", "ghijkl¶B", "ghijkl", "ghijkl"];
    expect(await rejectKeptParagraph(text)).toEqual([...read, ...read]);
  });

  it.each(proposals)("each have what they propose for the same words: %s", async (_, turns, expected) => {
    expect(await proposeTogether(turns)).toEqual(expected);
  });

  it.each(lineEdits)("have whole contents that one has updated while the other edits %j", async (...edit) => {
    const [place, lines, left, other] = edit;
    for (const later of [0, 1] as const)
      expect(await editUpdatedContents(place, later, other)).toEqual([lines, lines, left, left]);
  });

  it.each(listings)("find the headings of both in contents that each has updated: %j, %j", async (...listing) => {
    const [first, second, all, own] = listing;
    expect(await listTogether(first, second)).toEqual([all, all, own, own, all, all, all, all]);
  });

  it.each(secondUpdates)("find whole lines in contents that each has updated twice: %j, %j", async (...course) => {
    const [first, second, lines] = course;
    expect(await updateTwice(first, second)).toEqual([lines, lines]);
  });

  it.each([false, true])("find one number for each page in contents (new entries: %s)", async (isHeadingChanged) => {
    const [seen, [first, second]] = await renumberTogether(isHeadingChanged);
    expect(seen).toEqual([first, first, second, second]);
  });

  it.each(undoneUpdates)("see one set of lines in contents whose updates they undo: %s", async (turns, lists) => {
    expect(await undoUpdates(turns)).toEqual(lists.map((list) => [list, list]));
  });

  it("see older lines only in those contents that nobody has updated since", async () => {
    expect(await undoUpdateOfBoth()).toEqual(Array(2).fill("AOne\t1¶BTwo\t1¶AOne¶BTwo¶One\t1¶Two\t1¶¶"));
  });

  it("have contents in their place in front of which one puts what older ones have said", async () => {
    const [said, says, pasted] = await pasteOutOfContents();
    expect([says, pasted]).toEqual([said, said!.slice(0, 5)]);
  });

  it.each(updates)("have whole fields when %s", async (_, first, second, isHeadingChanged) => {
    expect(await findUpdateFaults(first, second, isHeadingChanged)).toEqual([]);
  });

  it.each(replacements)("are told what stands beside their words when %s", async (_, turns, told) => {
    expect(await replaceTogether(text, turns)).toEqual(told);
  });

  it("are told of each of two others who replace a word, as long as his is there", async () => {
    expect(await replaceInThree(text)).toEqual([["2", "3"], ["3"]]);
  });

  it.each(corrections)("have what both have typed in the same place when they %s", async (_, turns, expected) => {
    expect(await correctTogether(text, turns)).toEqual(Array(2).fill(expect.stringMatching(expected)));
  });

  it.each(numbers)("see the numbers of both apart when they %s", async (_, turns, expected) => {
    const both = expect.stringMatching(expected);
    expect(await writeNumbers(text, turns)).toEqual([both, both, both, expect.stringContaining("¶ghijkl¶")]);
  });

  it("are told nothing of their words when both update contents that list these", async () => {
    expect(await updateUntold()).toEqual([]);
  });

  it.each(leftAlone)("are told when all around their words is deleted: %j, %j", async (written, deleted, told) => {
    expect(await leaveAlone(text, written, deleted)).toEqual([told, told]);
  });

  it.each(typedWhereDeleted)(
    "go on where a paragraph was that another has deleted: %j, %j",
    async (selection, typed, ...read) => {
      expect(await goOnWhereDeleted(text, selection, typed, false)).toEqual([typed, ...read]);
      expect(await goOnWhereDeleted(text, selection, typed, true)).toEqual(["", ...read]);
    },
  );

  it.each(writtenIntoRejected)(
    "keep what one goes on writing apart from the paragraph before when another rejects his: %j, %j, %j, %j",
    async (...course) => {
      const [, , , , read, readLate] = course;
      expect(await goOnInRejected(text, course, false)).toEqual([read, read, "ghijkl", "ghijkl"]);
      expect(await goOnInRejected(text, course, true)).toEqual([readLate, readLate, "ghijkl", "ghijkl"]);
    },
  );

  it.each(returning)("are told when words come back where all else is deleted: %j, %j, %j", async (...turns) => {
    expect(await bringBackAlone(text, turns)).toEqual([turns[3], turns[3] !== "", false]);
  });

  it("are told that a sentence stays of which one rejects the beginning while the other goes on", async () => {
    expect(await rejectWhileWritten(text)).toEqual([" No more than", false, true]);
  });

  it("are told nothing of words that one has moved when both take back what they did to them", async () => {
    expect(await takeBackMove(text)).toBe("");
  });

  it.each([true, false])(
    "delete as the switch says now what they have selected before (tracked: %s)",
    async (isTracked) => {
      expect(await deleteAfterSwitch(text, isTracked)).toBe(isTracked ? "ghXijkl" : "gXkl");
    },
  );

  it.each(editsOfMoved)("are told what became of moved words: %j, %j, %j", async (...course) => {
    const [, , pasted, told] = course;
    for (const way of pasted ? waysOfMoving : waysOfMoving.slice(0, 1))
      expect(await editWhileMoved(text, course, way), JSON.stringify(way)).toEqual(told);
  });

  it.each(verdicts)("are told whose verdict doesn't count when %s", async (_, settlements, told) => {
    expect(await settleTogether(tracked, settlements)).toEqual(told);
  });

  it("have rows that are as long as each other, whatever they do to them", async () => {
    for (let seed = 1; seed <= 20; seed++) await editTablesAtRandom(text, seed);
  });

  it("keep the lines of each together when three write at one place", async () => {
    expect(await findMixedLines(text)).toEqual([]);
  });

  it.each(writtenTurns)("keep in its place what is %s", async (_, turns, expected) => {
    expect(await writeTogether(text, turns)).toEqual([expected, expected, expected]);
  });

  it("go on behind a heading that another writes anew, and behind the old one once that is back", async () => {
    expect(await writeOnBehindHeading()).toEqual(["X Y¶", "X Y¶", "abc Y¶", "abc Y¶"]);
  });

  it("go on behind what another has put in place of their tracked word", async () => {
    const read = [
      await writeOnBehindReplaced(text, ["Anna", "Boris"]),
      await writeOnBehindReplaced(text, ["Anna", "Anna"]),
    ];
    const [kept, gone] = ["AB", ""].map((word) => `abcdef¶gh${word}12Cijkl¶mnopqr¶st¶uv¶wx¶yz¶¶`);
    expect(read).toEqual([
      [kept, kept],
      [gone, gone],
    ]);
  });

  it("keep words in their order when one writes on while another accepts the first of them", async () => {
    expect([...(await writeOnWhileAccepted(text))]).toEqual(["abcdef¶ghijklABCD¶EF¶mnopqr¶st¶uv¶wx¶yz¶¶"]);
  });

  it("keep words in their place that one writes into what another takes back", async () => {
    expect(await findJumpedWords(text)).toEqual([]);
  });

  it("keep a new paragraph between two that one of them joins, and parts again", async () => {
    const parted = Array(4).fill("abcdef¶ghijkl¶XY¶mnopqr¶st¶uv¶wx¶yz¶¶");
    for (const isAtStart of [false, true]) expect(await writeBetweenJoined(text, isAtStart)).toEqual(parted);
  });

  it("have their words in one piece though what stood beside them was deleted meanwhile", async () => {
    const [back, deleted] = ["ghiABCDjkl", expect.stringMatching(/^ghi(ABCDXY|XYABCD)l$/)];
    expect(await writeOn(text)).toEqual([back, back, deleted, deleted]);
  });

  it("keep the words that one writes into a deleted row, column or table when its tracked deletion is accepted", async () => {
    expect(await findDeletedWords()).toEqual([]);
  });

  it.each(trackedProposals)("leave %s as the other has settled it when its author undoes that", async (_, steps) => {
    const before = "abcdef¶ghijkl¶mnopqr¶st¶uv¶wx¶yz¶¶";
    for (const verdict of ["accept", "reject"] as const) {
      const { proposed, settled, known, unknown } = await undoSettled(text, steps, verdict);
      expect(known).toEqual([...Array(4).fill(`${settled} !`), proposed, proposed, before, before]);
      expect(unknown).toEqual(Array(2).fill(verdict === "accept" ? `${before} withdrawn` : before));
    }
  });

  it("can undo a new paragraph after its words, though the other has accepted both at that moment", async () => {
    const textWith = (paragraph: string) => `abcdef¶${paragraph}¶mnopqr¶st¶uv¶wx¶yz¶¶`;
    const [left, gone] = [`${textWith("ghi¶jkl")},ins ¶`, textWith("ghijkl")];
    expect(await undoInSteps(text, "ghi|jkl")).toEqual([left, left, gone, gone]);
  });

  it("undo what is left of a replaced word of which the other has accepted some letters", async () => {
    expect(await undoPartlyAccepted(text)).toEqual(Array(2).fill("abcdef¶gjkXYl¶mnopqr¶st¶uv¶wx¶yz¶¶"));
  });

  it.each(trackedDeletions.filter(([, { length }]) => length === 1))(
    "see %s struck out again when one of them takes that back who have both proposed it, while it is accepted",
    async (_, steps) => {
      const [undone, acceptedAgain, accepted] = await undoOneOfBoth(text, steps);
      expect(undone).toEqual(Array(2).fill("abcdef¶ghijkl¶mnopqr¶st¶uv¶wx¶yz¶¶"));
      expect(acceptedAgain).toEqual(accepted);
    },
  );

  it.each(vainUndos)("undo and redo no other step in place of one that is in vain: %s", async (_, turns, read) => {
    expect(await undoInVain(text, turns)).toEqual(read);
  });

  it("have no text that is left without letters, whatever they track at once", async () => {
    expect(await findEmptyTextFaults()).toEqual([]);
  });

  it("stay where their text was when somebody deletes it with a table, or joins its paragraph with the next", async () => {
    expect(await findCaretFaults()).toEqual([]);
  });

  it("have their carets on the same line when another writes in front of them", async () => {
    const sides = [CursorDirection.LEFT, CursorDirection.RIGHT];
    for (const side of sides) expect(await findSideOfCaret(side)).toBe(side);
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
    expect(await writeBesideDeletedHalf()).toEqual(Array(2).fill("¶X¶e¶f¶¶"));
  });

  it("see a cell of its own in a column that comes back without the row above, which shared the cell", async () => {
    expect(await bringBackHalf()).toEqual(Array(2).fill("¶d¶e¶f¶¶"));
  });

  it.each(writtenIntoPasted)(
    "see the rows of a table as before once others are undone in which one has written: %s",
    async (cells, read) => {
      expect(await undoPastedRows(cells)).toEqual([read, read, true, true]);
    },
  );

  it.each(commentedTexts)("keep a place for a new %s on %j while the other deletes %j: %j", async (...course) => {
    const [, , , gone, back] = course;
    expect(await commentWhileDeleted(text, course)).toEqual([gone, gone, back, back]);
  });

  it.each(Object.entries(answeredThreads))("keep a %s that one undoes while the other answers", async (_, thread) => {
    const [, , , kept] = thread;
    const expected = ["Anna", kept, kept, "abcdef 0", "abcdef 0"];
    for (const isKnown of [true, false]) expect(await undoAnswered(text, thread, isKnown)).toEqual(expected);
  });

  it("keep a comment on new words that one accepts while the other rejects them", async () => {
    const read = ["abc{XY}def", "abcdef", "abc{XY}def", "abc{XY}def"];
    for (const accepting of [0, 1] as const) expect(await settleCommented(text, accepting)).toEqual(read);
  });

  it("see in a merged cell the comment that one answers while the other deletes the row below", async () => {
    expect(await answerInDeletedRow(text)).toEqual(Array(2).fill("abcdef¶ghijkl¶mnopqr¶st¶uv{}"));
  });

  it.each([
    [0, false],
    [1, false],
    [0, true],
  ] as const)(
    "find an answer in its thread that the other has moved meanwhile (%i, %j)",
    async (first, isToldOfCut) => {
      const places = ["g{hi}jkl X,Y", "abcdef¶{}mnopqr Y", "abcdef¶g{hi}jkl X,Y"];
      expect(await answerWhileMoved(text, first, isToldOfCut)).toEqual(places.flatMap((place) => [place, place]));
    },
  );

  it.each([
    [true, "accept", "g{hi}jkl"],
    [true, "reject", "abcdef¶g{hi}jkl"],
    [false, "accept", "g{hi}jkl"],
    [false, "reject", "abcdef¶g{hi}jkl"],
  ] as const)(
    "find one thread with all answers that the other has moved as a tracked change (%j, %s)",
    async (isDragged, verdict, place) => {
      const seen = ["g{hi}jkl X,Y", `${place} X,Y,Z`];
      expect(await answerWhileProposed(text, isDragged, verdict)).toEqual(seen.flatMap((thread) => [thread, thread]));
    },
  );

  it.each(writtenIntoMoved)(
    "find in %j what one writes at %j while the other moves that: %j",
    async (words, place, typed, [moved, cut, back]) => {
      // Redo goes on where the cut takes nothing away.
      const course = [moved, cut, back, cut === back ? moved : cut, moved];
      expect(await writeWhileMoved(text, words, place, typed)).toEqual(Array(6).fill(course));
    },
  );

  it.each(proposedInMoved)(
    "find in %j what one proposes at %j while the other moves that as a tracked change",
    async (words, place, accepted) => {
      const settled = [accepted, "abcdef¶ghijkl¶mnopqr"];
      expect(await proposeWhileMoved(text, words, place)).toEqual([settled, settled, settled]);
    },
  );

  it.each(movedTogether)(
    "have all words once when one moves %j to %j as a tracked change, and the other %j to %j",
    async (...course) => {
      const [, , , , accepted, undone] = course;
      const expected = [accepted, "abcdef¶ghijkl¶mnopqr", undone];
      expect(await moveTogether(text, course)).toEqual(expected.flatMap((end) => [end, end]));
    },
  );

  it.each(settledMoves)(
    "lose no word that one moves, and settles that (%s), while the other does, too",
    async (...move) => {
      const [verdict, left] = move;
      expect(await moveWhatIsSettled(text, verdict)).toEqual(Array(4).fill(left));
    },
  );

  it("keep old paragraphs apart when one moves a new one from between them while the other rejects it", async () => {
    const read = await moveWhatIsRejected(text);
    // An empty one may be left where that was moved.
    expect(read.map((words) => words.replace(/^¶/, ""))).toEqual(Array(4).fill("abcdef¶ghijkl¶mnopqr"));
  });

  it.each(undoneMoves)(
    "have all words once when one undoes that he has moved them (%s) while the other settles that (%s): %j",
    async (...move) => {
      const [before, settled] = ["abcdef¶ghi↵jkl¶mnopqr", move[3]];
      expect(await undoWhileSettled(text, move, false)).toEqual([before, before, settled, settled, before, before]);
      if (move[1] === "reject") expect(await undoWhileSettled(text, move, true)).toEqual(Array(6).fill(before));
    },
  );

  it.each(writtenAtCut)("leave what was written in the place of %s there when that is pasted", async (cut, left) => {
    expect(await writeAtCut(text, cut)).toEqual(Array(4).fill(left));
  });

  it.each([
    [false, "ghiXYjkl¶abcdef¶mnopqr¶st¶uv¶wx¶yz¶¶"],
    [true, "abcdef¶ghijkl¶mnopqr¶wXYx¶yz¶st¶uv¶¶"],
  ])("go on in what another moves after undoing what they wrote there (a row: %j)", async (isRow, read) => {
    expect(await writeAnewWhileMoved(text, isRow)).toEqual(Array(4).fill(read));
  });

  it("are offered what they have written into a comment that the other has deleted meanwhile", async () => {
    expect(await findCommentFaults(text)).toEqual([]);
  });

  it.each(insertions)(
    "see no contents that one has updated once the other has undone them: %j, %j",
    async (...course) => {
      const [older, place, left] = course;
      const [undone, redone, before] = await undoUpdatedContents(older, place);
      expect([undone, redone]).toEqual([[left, left], before]);
    },
  );

  it.each(linkedTexts)("see one link on each word when they make links of %j and %j: %j", async (...course) => {
    const [first, second, links] = course;
    const own = `A:${first.replace(/.*\[|\].*/g, "")}`;
    const lost = links.startsWith(own) ? [] : ["lost A"];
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
}
