/*
 * Plays scripted scenes of simultaneous editing on one shared text and returns what each user
 * reads at the end. A scene is a list of turns: small builders put recurring sequences together,
 * the big table pairs each scene with the text it must lead to, and writeTogether carries out the
 * turns strictly in order. The command manager and the selection are single imports, so work on
 * them goes through the run or edit of the user concerned. Edits count as simultaneous when no
 * meeting stands between them, so a turn can only select letters its user has already received.
 * Pauses move a faked performance clock instead of waiting. The last two functions play one fixed
 * scene each with the same means.
 */
import { commandManager, editorSelection } from "@zorvy/document-editor/editing";
import {
  copyRangesToModelFragment,
  cutToMove,
  deleteBackward,
  handleEnterKey,
  pasteFragment,
  pasteMoved,
  removeSelectedTableRows,
  selectedRect,
  selectRect,
  toggleFontStyle,
  typeText,
} from "@zorvy/document-editor/testing";
import { localSession } from "@zorvy/editor-shared";
import { CursorDirection } from "@zorvy/zizove";
import { documentPackage } from "@zorvy/zizove/testing";
import { vi } from "vitest";
import { SharedText } from "./SharedText.ts";

/** By then, who has typed sees what others have done. */
const PAUSE_MS = 3_000;

/**
 * An index into the three users that writeTogether opens, and into its list of pastes. Because it
 * is a number, a second number in a turn marks a meeting of two, while a string in that place is
 * an act or a selection.
 */
type User = 0 | 1 | 2;

/**
 * What a user does, and where: types these letters, deletes with none, presses Enter, just goes there, pauses, undoes, or does again what was undone.
 * What he types on belongs to the same step of undo.
 * Or else two of them hear of each other, and with nothing in its place, all do. Of edits that are made at once, those of who has done more come
 * later.
 */
type Turn =
  | readonly [user: User, selection: string, letters: string]
  | readonly [user: User, act: "undo" | "redo" | "enter" | "pause"]
  | readonly [user: User, act: "go" | "cut" | "cutRow" | "deleteRow" | "paste" | "embolden", selection: string]
  | readonly [user: User, act: "typeOn", letters: string]
  | readonly [first: User, second: User]
  | undefined;

/**
 * Repeats one and the same turn object, which is harmless since turns are readonly and only read.
 * The fill matters: an unfilled array spread into a scene would give undefined entries, and each
 * of those means that all users meet. So times(5, [0, "undo"]) is five undos in a row with no
 * exchange in between, and the others hear of them together at the next meeting.
 */
const times = (count: number, turn: Turn): Turn[] => Array<Turn>(count).fill(turn);

/** One puts paragraphs beside others, and cuts one in two. Another writes into all of them, and the first undoes them. */
const undoneParagraphs: readonly Turn[] = [
  [0, "|ghi", "AB"],
  [0, "AB|", "\n"],
  [0, "pqr|", "\nCD"],
  [0, "|uv", "EF\nGH\n"],
  [0, "y|z", "\n"],
  undefined,
  [1, "A|B", "1"],
  [1, "C|D", "2"],
  [1, "G|H", "3"],
  [1, "|z", "4"],
  undefined,
  ...times(5, [0, "undo"]),
  undefined,
];

/** One puts three paragraphs in front of another one, in their order. Another user writes into the last. */
const writtenInOrder: readonly Turn[] = [
  [0, "|mn", "AB"],
  [0, "AB|", "\n"],
  [0, "|mn", "CD"],
  [0, "CD|", "\n"],
  [0, "|mn", "EF\n"],
  undefined,
  [1, "E|F", "X"],
];

/** One joins two paragraphs with a space between them. Once another knows that, and has written there, the first undoes it. */
const writtenIntoJoined = (selection: string): readonly Turn[] => [
  [0, "f[¶]ghi", ""],
  [0, "f|ghi", " "],
  undefined,
  [1, selection, "X"],
  undefined,
  ...times(2, [0, "undo"]),
];

/** One cuts out a paragraph and pastes it further in front, while another joins those around it. */
const joinedAroundCut = (whileCut: Turn): readonly Turn[] => [
  [0, "cut", "[ghijkl¶]"],
  undefined,
  [1, "f[¶]mno", ""],
  whileCut,
  [0, "paste", "|abc"],
  undefined,
];

/** One types in a paragraph that another cuts out then, and hears of it. */
const cutWhereTyped = (hasPause: boolean): readonly Turn[] => [
  [1, "ghi|jkl", "X"],
  undefined,
  ...(hasPause ? [[1, "pause"] as const] : []),
  [0, "cut", "[ghiXjkl¶]"],
  undefined,
];

/** One edits a clause, also once another has cut it out, undoes that in one step, and types on before it is pasted. */
const undoneInCut = (edit: Turn, ...goesOn: readonly Turn[]): readonly Turn[] => [
  [1, "hi|j", "X"],
  undefined,
  edit,
  [0, "cut", "g[hiXj]kl"],
  undefined,
  ...goesOn,
  [1, "undo"],
  [1, "", "Z"],
  undefined,
  [0, "paste", "s|t"],
];

/**
 * Ends a scene in which user 0 has cut something. The meeting comes first so that he receives what
 * was typed since the cut: after cutWhereTyped(false) with Y, W, Enter and Z by user 1, the paste
 * in front of abc reads ghiXYWjkl¶abcdef¶Z. Without an earlier cut by user 0 there would be
 * nothing to call for the paste. No meeting is needed behind it, as writeTogether holds one after
 * the last turn.
 */
const pastedInFront: readonly Turn[] = [undefined, [0, "paste", "|abc"]];

/** One joins two paragraphs. Another begins a new one between them, writes into that, and the first undoes the join. */
const begunAtSeam: readonly Turn[] = [
  [0, "f[¶]ghi", ""],
  undefined,
  [1, "f|ghi", "\n"],
  [1, "f¶|ghi", "X"],
  [1, "X|ghi", "Y"],
  undefined,
  [0, "undo"],
];

/** One joins two paragraphs. Another begins a new one further behind, and the first undoes the join, before he hears of that or once he has. */
const begunBehindSeam = (selection: string, isKnown: boolean): readonly Turn[] => [
  [0, "l[¶]mno", ""],
  undefined,
  [1, selection, "\nX"],
  ...(isKnown ? [undefined] : []),
  [0, "undo"],
];

/** One begins a paragraph between two others. Once another has joined it with one of them or both, the first undoes that. */
const joinedNew = (begins: readonly Turn[], ...joined: readonly string[]): readonly Turn[] => [
  ...begins,
  undefined,
  ...joined.map((selection): Turn => [1, selection, ""]),
  undefined,
  ...times(begins.length, [0, "undo"]),
];
/**
 * The line break is typed at the end of the first paragraph: abcdef¶ghijkl becomes abcdef¶¶ghijkl,
 * and then abcdef¶X¶ghijkl. Each turn must make exactly one step of undo, because joinedNew takes
 * the length of this list as the number of undos. With X¶ghi joined by user 1, the two undos
 * remove X and the new break and leave abcdef¶ghijkl.
 */
const begunBehind: readonly Turn[] = [
  [0, "f|¶", "\n"],
  [0, "f¶|¶", "X"],
];
/**
 * Reads the same as begunBehind afterwards, abcdef¶X¶ghijkl, but the break is typed at the start
 * of the second paragraph instead of the end of the first. That makes it a case of its own, since
 * joining and undoing must give the right result from either side. Here too, one turn has to be
 * one step of undo.
 */
const begunInFront: readonly Turn[] = [
  [0, "|ghi", "\n"],
  [0, "f¶|¶ghi", "X"],
];

/** One cuts a line in two, and begins an empty one between the halves. Once others have edited that, the first undoes all. */
const editedBehindEmpty = (...edits: readonly Turn[]): readonly Turn[] => [
  [0, "g|hi", "\n"],
  [0, "g|¶", "\n"],
  undefined,
  ...edits,
  undefined,
  ...times(2, [0, "undo"]),
];
/**
 * The second turn has an empty selection so that X lands at the very caret where bold was switched
 * on. Within editedBehindEmpty, user 0 has made g¶¶hijkl out of ghijkl, X turns that into
 * g¶¶Xhijkl, and the two undos by user 0 then have to leave gXhijkl: X keeps its place in front of
 * h although both breaks before it vanish.
 */
const boldInFront: readonly Turn[] = [
  [1, "embolden", "|hij"],
  [1, "", "X"],
];

/** One deletes a word in a table, and another the whole table with the end before it, by which he joins what stands around that. */
const joinedAroundTable: readonly Turn[] = [
  [0, "yz¶|", "X"],
  undefined,
  [1, "[st]", ""],
  undefined,
  [0, "pqr[¶¶uv¶wx¶yz¶]X", ""],
];
/**
 * Follows joinedAroundTable, where user 1 has deleted st and user 0 then the whole table. The
 * leading meeting lets user 1 learn that the table is gone before he moves away, waits and undoes.
 * Moving is no step of undo, so the undo reaches his deletion and st comes back, with its row: the
 * text then reads mnopqr¶st¶¶X, where the empty cell is the one that held uv.
 */
const seenBack: readonly Turn[] = [undefined, [1, "go", "|abc"], [1, "pause"], [1, "undo"]];

/** One deletes a table. Another, who has done more by then, writes into that. */
const writtenIntoGone = (...turns: readonly Turn[]): readonly Turn[] => [
  [0, "yz¶|", "\n"],
  undefined,
  ...turns,
  ...times(4, [1, "|abc", "!"]),
  [1, "u|v", "Z"],
];
/**
 * Each selection is matched against what the turn before has left, so the order is fixed.
 * writtenIntoGone has added an empty paragraph at the end, so the first deletion leaves
 * abcdef¶ghijkl¶¶¶, the second takes one paragraph end away, and the third leaves abcdef¶¶. User 1
 * hears of none of this before he types Z into uv, which is why that row has to return as ¶Z¶
 * behind abcdef.
 */
const goneWithTable: readonly Turn[] = [
  [0, "[mnopqr¶st¶uv¶wx¶yz¶]¶", ""],
  [0, "kl[¶]¶", ""],
  [0, "[ghijkl¶]¶", ""],
];

/** What they do, and what all read then. */
export const writtenTurns: readonly (readonly [name: string, turns: readonly Turn[], expected: string])[] = [
  [
    "typed right behind a word that takes the place of another, which comes back",
    [[0, "g[hij]k", "XY"], undefined, [1, "XY|", " Z"], undefined, [0, "undo"]],
    "abcdef¶ghij Zkl¶mnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "typed right in front of a word that takes the place of another, which comes back",
    [[0, "g[hij]k", "XY"], undefined, [1, "|XY", "Z "], undefined, [0, "undo"]],
    "abcdef¶gZ hijkl¶mnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  ...([0, 1] as const).flatMap((user): [string, readonly Turn[], string][] => [
    [
      `typed behind a word that user ${user} replaces at that moment`,
      [
        [user, "g[hij]k", "X"],
        [user, "X|", "Y"],
        [user ? 0 : 1, "hij|", " Z"],
      ],
      "abcdef¶gXY Zkl¶mnopqr¶st¶uv¶wx¶yz¶¶",
    ],
    [
      `typed behind all that a paragraph says while user ${user} replaces that`,
      [
        [user, "[ghijkl]", "X"],
        [user, "X|", "Y"],
        [user ? 0 : 1, "ghijkl|", " Z"],
      ],
      "abcdef¶XY Z¶mnopqr¶st¶uv¶wx¶yz¶¶",
    ],
    [
      `begun behind a word that user ${user} replaces at that moment`,
      [
        [user, "g[hij]k", "X"],
        [user, "X|", "Y"],
        [user ? 0 : 1, "hij|", "\n"],
      ],
      "abcdef¶gXY¶kl¶mnopqr¶st¶uv¶wx¶yz¶¶",
    ],
  ]),
  ...[false, true].flatMap((isKnown): [string, readonly Turn[], string][] => [
    [
      `begun behind two joined paragraphs that come apart ${isKnown ? "then" : "at that moment"}`,
      begunBehindSeam("opqr|", isKnown),
      "abcdef¶ghijkl¶mnopqr¶X¶st¶uv¶wx¶yz¶¶",
    ],
    [
      `begun in the second of two joined paragraphs that come apart ${isKnown ? "then" : "at that moment"}`,
      begunBehindSeam("mno|pqr", isKnown),
      "abcdef¶ghijkl¶mno¶Xpqr¶st¶uv¶wx¶yz¶¶",
    ],
  ]),
  ...(
    [
      ["begun behind the second half of a line", "ghi|jkl", "jkl|", "\nX", "hijkl¶X¶mno"],
      ["begun behind an empty line", "jkl|", "jkl¶|¶", "\nX", "hijkl¶X¶mno"],
      ["joined with the second half of a line", "ghi|jkl", "jkl[¶]mno", "", "hijklmno"],
    ] as const
  ).map(([name, cut, selection, letters, read]): [string, readonly Turn[], string] => [
    `${name}, whose author undoes that once another line begins further in front`,
    [[0, cut, "\n"], undefined, [1, "g|hi", "\n"], [1, selection, letters], undefined, [0, "undo"]],
    `abcdef¶g¶${read}pqr¶st¶uv¶wx¶yz¶¶`,
  ]),
  [
    "typed into an empty paragraph while the other begins the next one anew from the end before it",
    [[0, "abcd[ef]¶", "\n"], undefined, [1, "y[z]", ""], [0, "abcd[¶¶]ghi", "\n"], [1, "abcd¶|¶ghi", "X"]],
    "abcd¶Xghijkl¶mnopqr¶st¶uv¶wx¶y¶¶",
  ],
  [
    "typed in front of others that are undone, in a new line, once what that had taken the place of is back",
    [[1, "u[v]", "\n"], undefined, [0, "st¶u¶|", "X"], [1, "undo"], undefined, [2, "|X", "Y"], [0, "undo"]],
    "abcdef¶ghijkl¶mnopqr¶st¶uYv¶wx¶yz¶¶",
  ],
  ...(
    [
      ["brought back by who has seen that", seenBack, "st¶"],
      ["brought back before that is undone and done again", [...seenBack, undefined, [0, "undo"], [0, "redo"]], "st¶"],
      [
        "typed while that is undone",
        [undefined, [0, "undo"], undefined, [1, "u|v", "Y"], undefined, [0, "redo"]],
        "¶Y",
      ],
      [
        "typed beside a word that is undone",
        [[1, "u|v", "Y"], undefined, [2, "|Y", "Z"], undefined, [1, "undo"]],
        "¶Z",
      ],
    ] as const
  ).map(([name, turns, left]): [string, readonly Turn[], string] => [
    `in a table that another deletes, joining what stands around it, and is ${name}`,
    [...joinedAroundTable, ...turns],
    `abcdef¶ghijkl¶mnopqr¶${left}¶X¶`,
  ]),
  [
    "typed behind a table that the other deletes, while undo brings back a word in that",
    [[0, "[uv]", ""], undefined, [0, "undo"], [0, "yz¶|¶", "X"], [1, "mnopqr[¶st¶¶wx¶yz¶]¶", ""]],
    "abcdef¶ghijkl¶mnopqr¶¶uv¶X¶",
  ],
  [
    "typed where somebody has deleted the end of a paragraph and the start of the next, in which another was writing and goes on",
    [
      [0, "|ghi", "A"],
      undefined,
      [1, "abc[def¶Ag]hi", ""],
      [0, "", "B"],
      undefined,
      [0, "", "C"],
      undefined,
      [1, "", "1"],
    ],
    "abc1ABChijkl¶mnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "typed behind a table, and then into that, while another deletes both and joins what stands around them",
    writtenIntoGone([0, "[mnopqr¶st¶uv¶wx¶yz¶¶]¶", ""], [0, "kl[¶]¶", ""], [1, "yz¶|¶", "X"]),
    "!!!!abcdef¶ghijkl¶¶Z¶X¶¶",
  ],
  [
    "typed behind a table, and then into that, while another deletes it, joins what stands around it, and deletes that",
    writtenIntoGone(...goneWithTable, [1, "yz¶|¶", "X"]),
    "!!!!abcdef¶¶Z¶X¶¶",
  ],
  [
    "typed into a table while another deletes that, joins what stands around it, and deletes that",
    writtenIntoGone(...goneWithTable),
    "!!!!abcdef¶¶Z¶¶",
  ],
  ...(
    [
      ["cuts the line in front once more", false, "op|qr", "\n", "nop¶qr¶X¶¶AB"],
      ["cuts the line behind", false, "A|B", "\n", "nopqr¶X¶¶A¶B"],
      ["cuts the joined line", true, "A|B", "\n", "nopqr¶X¶¶A¶B"],
      ["begins one behind the joined line", true, "AB|", "\nC", "nopqr¶X¶¶AB¶C"],
    ] as const
  ).map(([act, isKnown, selection, letters, read]): [string, readonly Turn[], string] => [
    `typed into a table while one cuts the line in front, deletes the table and joins what stands around it, and another ${act}`,
    [
      [0, "yz¶|", "AB"],
      undefined,
      [0, "m|nopqr", "\n"],
      [0, "qr[¶st¶uv¶wx¶yz¶]AB", ""],
      ...times(2, [1, "|abc", "!"]),
      ...(isKnown ? [[0, 1] as const] : []),
      [1, selection, letters],
      ...times(4, [2, "|ghi", "?"]),
      [2, "s|t", "X"],
    ],
    `!!abcdef¶????ghijkl¶m¶${read}¶`,
  ]),
  [
    "typed into both halves of a line that another deletes with the empty one before it, the making of which is undone, while they are joined with the line before",
    [
      [0, "|ghi", "\n"],
      undefined,
      [1, "f¶[¶ghijkl¶]mno", ""],
      [2, "k|l", "\n"],
      [2, "|ghi", "X"],
      [2, "|l", "Y"],
      [2, "f[¶¶]X", ""],
      [0, "undo"],
    ],
    "abcdefX¶Y¶mnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "typed into words that the other cuts off and deletes, after one has parted them further in front and undone that",
    [
      [0, "ghi|jkl", "\n"],
      [1, "g|hijkl", "\n"],
      [1, "undo"],
      [1, "ghijk|l", "X"],
      [0, "ghi[¶jkl¶]mnopqr", "Y"],
    ],
    "abcdef¶ghiYXmnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "typed into an empty paragraph in front of one that both others begin anew, from different ends before it",
    [
      [1, "ghi|jkl", "\n"],
      undefined,
      [1, "ghi¶|jkl", "\n"],
      [0, 1],
      [0, "ab[cdef¶ghi¶¶jk]l", "\n"],
      [2, "mn|o", "Y"],
      [2, "mnY|o", "Z"],
      [2, "ghi[¶jk]l", "\n"],
      [1, 2],
      [1, "ghi¶¶|¶l", "X"],
    ],
    "ab¶X¶l¶mnYZopqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "typed into an empty paragraph behind a table, of which one deletes the end before that and another keeps a cell",
    [
      [1, "yz¶|", "\n"],
      undefined,
      [0, "yz¶¶|", "X"],
      [0, "ab|c", "1"],
      [0, "ab1|c", "2"],
      [0, "s|t", "Z"],
      [1, "gh|i", "3"],
      [1, "gh3|i", "4"],
      [1, "yz¶¶|", "Y"],
      [2, "mn|o", "5"],
      [2, "pqr[¶st¶uv¶wx¶yz¶¶]¶", ""],
    ],
    "ab12cdef¶gh34ijkl¶mn5opqr¶Z¶¶YX¶",
  ],
  [
    "typed behind a bold word whose author undoes that and the new line behind it, while another line begins there, too",
    [
      [1, "embolden", "p|q"],
      [1, "", "V"],
      [1, "enter"],
      [0, "p|q", "\n"],
      undefined,
      [0, "V|", "X"],
      undefined,
      ...times(2, [1, "undo"]),
    ],
    "abcdef¶ghijkl¶mnop¶X¶qr¶st¶uv¶wx¶yz¶¶",
  ],
  ...(
    [
      ["|ghijkl", "|ghi", "12ABghijkl"],
      ["gh|ijkl", "gh|i", "gh12ABijkl"],
      ["ghijkl|", "ghijkl|", "ghijkl12AB"],
      ["gh|ijkl", "[ghijkl]", "AB12"],
      ["ghijkl|", "[ghijkl]", "AB12"],
    ] as const
  ).map(([place, selection, line]): [string, readonly Turn[], string] => [
    `typed at ${place} while the other is in the midst of a word at ${selection}`,
    [
      [1, "go", place],
      [0, selection, "A"],
      undefined,
      [1, "typeOn", "1"],
      [0, "typeOn", "B"],
      undefined,
      [1, "typeOn", "2"],
    ],
    `abcdef¶${line}¶mnopqr¶st¶uv¶wx¶yz¶¶`,
  ]),
  ...(
    [
      [0, "ghijkl|", "ghijklABCD12"],
      [1, "ghijkl|", "ghijklABCD12"],
      [0, "gh|ijkl", "ghABCD12ijkl"],
      [1, "gh|ijkl", "ghABCD12ijkl"],
    ] as const
  ).map(([user, selection, line]): [string, readonly Turn[], string] => [
    `typed behind what user ${user} is in the midst of writing at ${selection}`,
    [
      [user, selection, "A"],
      undefined,
      [user ? 0 : 1, "go", "A|"],
      [user, "typeOn", "B"],
      undefined,
      [user ? 0 : 1, "typeOn", "1"],
      [user, "typeOn", "C"],
      undefined,
      [user, "typeOn", "D"],
      [user ? 0 : 1, "typeOn", "2"],
    ],
    `abcdef¶${line}¶mnopqr¶st¶uv¶wx¶yz¶¶`,
  ]),
  [
    "typed behind what another goes on writing, in place of words that are undone there",
    [
      [0, "ghijkl|", "A"],
      undefined,
      [1, "A|", "1"],
      undefined,
      [0, "typeOn", "B"],
      undefined,
      [1, "undo"],
      [1, "", "2"],
    ],
    "abcdef¶ghijklAB2¶mnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  ...(
    [
      ["writes over", "[AB]"],
      ["deletes, and writes anew", "AB|"],
    ] as const
  ).flatMap(([act, selection]) =>
    (
      [
        ["ghijkl|", true],
        ["gh|ijkl", true],
        ["gh|ijkl", false],
      ] as const
    ).map(([place, isSeen]): [string, readonly Turn[], string] => [
      `typed behind a word that another ${act}, which was typed at ${place}${isSeen ? " a while ago" : ""}`,
      [
        [0, place, "AB"],
        undefined,
        ...(selection === "AB|"
          ? ([[1, "AB|", ""], [1, "A|", ""], undefined, [1, "", "1"]] as const)
          : ([[1, selection, "1"]] as const)),
        undefined,
        ...(isSeen ? [[0, "pause"] as const] : []),
        [0, "typeOn", "C"],
        [1, "typeOn", "2"],
      ],
      `abcdef¶${place.replace("|", isSeen ? "12C" : "12ABC")}¶mnopqr¶st¶uv¶wx¶yz¶¶`,
    ]),
  ),
  [
    "typed behind a word for which another writes one that begins like it",
    [
      [1, "ghij|kl", "1"],
      [1, "", ""],
      undefined,
      [0, "[ghij]kl", "g"],
      undefined,
      [1, "typeOn", "2"],
      [0, "typeOn", "A"],
    ],
    "abcdef¶gA2kl¶mnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "typed at the end of a line while the other writes a word over that end",
    [
      [1, "ghijkl|", "1"],
      [0, "k[l¶m]n", "A"],
      [0, "typeOn", "B"],
    ],
    "abcdef¶ghijkAB1nopqr¶st¶uv¶wx¶yz¶¶",
  ],
  ["typed into new paragraphs that are undone", undoneParagraphs, "abcdef¶1¶ghijkl¶mnopqr¶2¶st¶3¶uv¶wx¶y4z¶¶"],
  [
    "typed into new paragraphs that are undone and done again",
    [...undoneParagraphs, ...times(5, [0, "redo"])],
    "abcdef¶A1B¶ghijkl¶mnopqr¶C2D¶st¶EF¶G3H¶uv¶wx¶y¶4z¶¶",
  ],
  [
    "left of new paragraphs once all who have written there undo that",
    [...undoneParagraphs, ...times(4, [1, "undo"])],
    "abcdef¶ghijkl¶mnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "typed into a new paragraph while its author undoes that, with another one from which words were deleted before",
    [
      [0, "|ghi", "AB\n"],
      [0, "pqr|", "\nCD"],
      undefined,
      [1, "C|D", "Y"],
      [1, "C[Y]D", ""],
      undefined,
      [1, "A|B", "X"],
      ...times(2, [0, "undo"]),
    ],
    "abcdef¶X¶ghijkl¶mnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "deleted in a new paragraph, and brought back once its author has undone that",
    [[0, "|ghi", "AB\n"], undefined, [1, "A|B", "X"], [1, "A[X]B", ""], undefined, [0, "undo"], undefined, [1, "undo"]],
    "abcdef¶X¶ghijkl¶mnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "deleted in a new paragraph, brought back, and deleted again, once its author has undone that",
    [
      [0, "|ghi", "AB\n"],
      undefined,
      [1, "A|B", "X"],
      [1, "A[X]B", ""],
      undefined,
      [0, "undo"],
      undefined,
      [1, "undo"],
      undefined,
      [1, "redo"],
    ],
    "abcdef¶ghijkl¶mnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "brought back in a new paragraph at the moment in which its author undoes that",
    [
      [0, "pqr|", "\nAB"],
      undefined,
      [1, "A|B", "X"],
      [1, "A[X]B", ""],
      undefined,
      [0, "undo"],
      [1, "undo"],
      undefined,
      [0, "redo"],
      undefined,
      [0, "undo"],
    ],
    "abcdef¶ghijkl¶mnopqr¶X¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "typed into a new paragraph whose author undoes its end first, which stays",
    [[0, "|ghi", "AB"], [0, "AB|", "\n"], undefined, [1, "A|B", "X"], undefined, ...times(2, [0, "undo"])],
    "abcdef¶X¶ghijkl¶mnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "typed into a new paragraph between two others of its author, who undoes only that",
    [[0, "|mn", "AB\nCD\n"], [0, "AB|", "\nEF"], undefined, [1, "E|F", "X"], undefined, [0, "undo"]],
    "abcdef¶ghijkl¶AB¶X¶CD¶mnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "deleted in a new paragraph between two others of its author, and brought back once that is undone",
    [
      [0, "|mn", "AB\nCD\n"],
      [0, "AB|", "\nEF"],
      undefined,
      [1, "E|F", "X"],
      [1, "E[X]F", ""],
      undefined,
      [0, "undo"],
      undefined,
      [1, "undo"],
    ],
    "abcdef¶ghijkl¶AB¶X¶CD¶mnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "deleted in a new paragraph between two others while its author undoes that, and brought back",
    [
      [0, "|mn", "AB\nCD\n"],
      [0, "AB|", "\nEF"],
      undefined,
      [1, "E|F", "X"],
      undefined,
      [1, "E[X]F", ""],
      [0, "undo"],
      undefined,
      [1, "undo"],
    ],
    "abcdef¶ghijkl¶AB¶X¶CD¶mnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "brought back where a new paragraph was between two others of its author, of which the first is empty by then",
    [
      [0, "|mn", "AB\nCD\n"],
      [0, "AB|", "\nEF"],
      undefined,
      [1, "E|F", "X"],
      [1, "X|F", "Z"],
      undefined,
      [2, "[AB]", ""],
      [1, "E[XZ]F", ""],
      undefined,
      [0, "undo"],
      undefined,
      [1, "undo"],
    ],
    "abcdef¶ghijkl¶XZ¶CD¶mnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "typed into the last of three new paragraphs, which their author undoes one by one",
    [...writtenInOrder, undefined, ...times(5, [0, "undo"])],
    "abcdef¶ghijkl¶X¶mnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "typed into the last of three new paragraphs while their author undoes all",
    [...writtenInOrder, ...times(5, [0, "undo"])],
    "abcdef¶ghijkl¶X¶mnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "typed into the last of three new paragraphs while their author undoes all, who does them again, and undoes one",
    [...writtenInOrder, ...times(5, [0, "undo"]), undefined, ...times(5, [0, "redo"]), undefined, [0, "undo"]],
    "abcdef¶ghijkl¶AB¶CD¶X¶mnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "typed in front of a paragraph that was joined with the one before, until that is undone",
    writtenIntoJoined(" |ghi"),
    "abcdef¶Xghijkl¶mnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "typed in place of all words of a joined paragraph until the join is undone",
    writtenIntoJoined(" [ghijkl]"),
    "abcdef¶X¶mnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "typed in place of all words of a joined paragraph, also when the join is undone and done again",
    [...writtenIntoJoined(" [ghijkl]"), undefined, ...times(2, [0, "redo"])],
    "abcdef X¶mnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "typed in place of the last word in front of a joined paragraph until the join is undone",
    writtenIntoJoined("[f] ghi"),
    "abcdeX¶ghijkl¶mnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "typed at the end of a paragraph while another joins the next one with it, and behind that since, until the join is undone",
    [[0, "f[¶]ghi", ""], [1, "f|¶", "X"], undefined, [1, "X|ghi", "Y"], undefined, [0, "undo"]],
    "abcdefXY¶ghijkl¶mnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "typed while another deletes what follows up to the midst of the next paragraph, and then on, until that is undone",
    [[1, "gh|ijkl", "X"], [0, "gh[ijkl¶mno]pqr", ""], undefined, [1, "", "Y"], [1, "", "Z"], undefined, [0, "undo"]],
    "abcdef¶ghXYZijkl¶mnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "joined around a paragraph that is cut out, also once that is pasted elsewhere",
    joinedAroundCut(undefined),
    "ghijkl¶abcdefmnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "joined around a paragraph while that is pasted elsewhere, until the join is undone",
    [...joinedAroundCut([0, 2]), [1, "undo"]],
    "ghijkl¶abcdef¶mnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "joined with a paragraph that another cuts out at that moment, and pastes elsewhere",
    [[0, "cut", "[ghijkl¶]"], [1, "l[¶]mno", ""], undefined, [0, "paste", "|abc"]],
    "ghijkl¶abcdef¶mnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "joined with a paragraph that another, who knows that, cuts out and pastes elsewhere",
    [[1, "l[¶]mno", ""], undefined, [0, "cut", "[ghijklmnopqr¶]"], undefined, [0, "paste", "|abc"]],
    "ghijklmnopqr¶abcdef¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "typed where one joins a paragraph with the next, which another deletes at that moment",
    [
      [0, "[ghijkl¶]", ""],
      [1, "|st", "X"],
      [1, "f[¶]ghi", ""],
      [1, "", " "],
    ],
    "abcdef ¶mnopqr¶Xst¶uv¶wx¶yz¶¶",
  ],
  [
    "joined on both sides with a paragraph that another has cut out and pasted elsewhere at that moment",
    [
      [0, "cut", "[ghijkl¶]"],
      [0, "paste", "|abc"],
      [1, "f[¶]ghi", ""],
      [1, "l[¶]mno", ""],
    ],
    "ghijkl¶abcdefmnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "replaced in a paragraph and, once another has cut that out while it was joined with the one before, and pasted it elsewhere, undone",
    [
      [1, "j[k]l", "X"],
      undefined,
      [0, "cut", "[ghijXl¶]"],
      [1, "f[¶]ghi", ""],
      undefined,
      [0, "paste", "|abc"],
      undefined,
      ...times(2, [1, "undo"]),
    ],
    "ghijkl¶abcdef¶mnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "joined with a paragraph that another has cut out and brought back before, and does so again to paste it elsewhere",
    [
      [0, "cut", "[ghijkl¶]"],
      [0, "undo"],
      [1, "l[¶]mno", ""],
      undefined,
      [0, "cut", "[ghijklmnopqr¶]"],
      undefined,
      [0, "paste", "|abc"],
    ],
    "ghijklmnopqr¶abcdef¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "joined in the midst of paragraphs that another cuts out at that moment, and pastes elsewhere",
    [[0, "cut", "[ghijkl¶mnopqr¶]"], [1, "l[¶]mno", ""], undefined, [0, "paste", "|abc"]],
    "ghijklmnopqr¶abcdef¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "parted by a new paragraph in a clause that another cuts out at that moment, and pastes elsewhere",
    [
      [1, "hi|j", "1\n2"],
      [0, "cut", "g[hij]kl"],
      [0, "paste", "abc|def"],
    ],
    "abchi12jdef¶g¶kl¶mnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "left of a paragraph out of which one has cut a clause that he pastes elsewhere once another has deleted the rest",
    [[0, "cut", "g[hij]kl"], undefined, [1, "[gkl¶]", ""], undefined, [0, "paste", "abc|def"]],
    "abchijdef¶mnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "pasted of a clause that another has deleted with its paragraph meanwhile",
    [[0, "cut", "g[hij]kl"], [1, "[ghijkl¶]", ""], undefined, [0, "paste", "abc|def"]],
    "abchijdef¶mnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "typed on in a paragraph that another cuts out in between, and pastes elsewhere",
    [
      [1, "ghi|jkl", "X"],
      undefined,
      [0, "cut", "[ghiXjkl¶]"],
      undefined,
      [1, "", "Y"],
      [1, "", "Z"],
      [2, "|mno", "Q"],
      undefined,
      [0, "paste", "|abc"],
      undefined,
      [1, "", "!"],
    ],
    "ghiXYZ!jkl¶abcdef¶Qmnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "typed, after a pause, where another has cut out the paragraph, which is pasted elsewhere",
    [...cutWhereTyped(true), [1, "", "Y"], [1, "enter"], [1, "", "Z"], ...pastedInFront],
    "ghiXjkl¶abcdef¶Y¶Z¶mnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "typed, a while after another has cut out the paragraph in which somebody was writing, which is pasted elsewhere",
    [...cutWhereTyped(false), [1, "pause"], [1, "", "Y"], ...pastedInFront],
    "ghiXjkl¶abcdef¶Y¶mnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "left a while after another has deleted the paragraph of the caret, which deletes where it is now",
    [[1, "go", "ghi|jkl"], [0, "[ghijkl¶]", ""], undefined, [1, "pause"], [1, "", ""]],
    "abcdefmnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "typed behind the paragraph in which somebody goes on while another has cut it out",
    [...cutWhereTyped(false), [1, "", "Y"], [1, "", "W"], [1, "enter"], [1, "", "Z"], ...pastedInFront],
    "ghiXYWjkl¶abcdef¶Z¶mnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "typed into the next paragraph, which somebody begins while another has cut out his",
    [...cutWhereTyped(false), [1, "enter"], [1, "", "Z"], ...pastedInFront],
    "ghiXjkl¶abcdef¶Z¶mnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "typed on in a paragraph that another has cut out, around which a third one joins the others, until it is pasted elsewhere",
    [
      [2, "ghi|jkl", "X"],
      undefined,
      [0, "cut", "[ghiXjkl¶]"],
      undefined,
      [1, "f[¶]mno", ""],
      undefined,
      [2, "", "Y"],
      undefined,
      [0, "paste", "|abc"],
    ],
    "ghiXYjkl¶abcdefmnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "typed on in a paragraph that another has cut out and pasted elsewhere in between",
    [
      [1, "ghi|jkl", "X"],
      undefined,
      [0, "cut", "[ghiXjkl¶]"],
      undefined,
      [0, "paste", "|abc"],
      undefined,
      [1, "", "Y"],
    ],
    "ghiXYjkl¶abcdef¶mnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "joined around two paragraphs that are cut out and pasted elsewhere, all of which is undone and done again",
    [
      [2, "|ghi", "AB\n"],
      undefined,
      [0, "cut", "[AB¶ghijkl¶]"],
      undefined,
      [1, "f[¶]mno", ""],
      undefined,
      [0, "paste", "|abc"],
      undefined,
      [1, "undo"],
      [0, "undo"],
      undefined,
      [1, "redo"],
      [0, "redo"],
    ],
    "AB¶ghijkl¶abcdefmnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "typed into a new paragraph in front of one that was joined with the one before, until that is undone",
    begunAtSeam,
    "abcdef¶XY¶ghijkl¶mnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "typed into a new paragraph in front of a joined one, also when the join is undone and done again",
    [...begunAtSeam, undefined, [0, "redo"]],
    "abcdef¶XYghijkl¶mnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "typed into a new paragraph in front of a joined one that begins with bold words, until the join is undone",
    [[0, "embolden", "[ghi]jkl"], ...begunAtSeam],
    "abcdef¶XY¶ghijkl¶mnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "typed into the second new paragraph in front of a joined one that looks different, until the join is undone",
    [
      [0, "embolden", "[ghijkl]"],
      [0, "f[¶]ghi", ""],
      undefined,
      [1, "f|ghi", "\n"],
      [1, "f¶|ghi", "\n"],
      [1, "f¶¶|ghi", "X"],
      undefined,
      [0, "undo"],
    ],
    "abcdef¶¶X¶ghijkl¶mnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "typed in place of the first word of a joined paragraph, in front of which an empty one was begun, until the join is undone",
    [
      [0, "f[¶]ghi", ""],
      undefined,
      [1, "f|ghi", "\n"],
      [1, "f¶[ghi]jkl", "X"],
      [1, "X|jkl", "Y"],
      undefined,
      [0, "undo"],
    ],
    "abcdef¶¶XYjkl¶mnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "typed in place of the bold words in front of a joined paragraph until the join is undone",
    [
      [0, "embolden", "[ghi]jkl"],
      [0, "f[¶]ghi", ""],
      undefined,
      [1, "f[ghi]jkl", "X"],
      [1, "X|jkl", "Y"],
      undefined,
      [0, "undo"],
    ],
    "abcdef¶XYjkl¶mnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "put in front of a paragraph that another joins with the one before, and of which he deletes the first letters",
    [
      [0, "embolden", "[ghij]kl"],
      undefined,
      [0, "f[¶]ghi", ""],
      [0, "embolden", "gh[ij]kl"],
      [0, "[gh]ijkl", ""],
      ...times(4, [1, "|yz", "!"]),
      [1, "embolden", "|ghi"],
      [1, "", "X"],
    ],
    "abcdefXijkl¶mnopqr¶st¶uv¶wx¶!!!!yz¶¶",
  ],
  [
    "put in front of the first letter of a paragraph, and behind it, while another joins that with the one before and deletes the letter",
    [
      [0, "embolden", "m[n]o"],
      undefined,
      [0, "l[¶mn]o", ""],
      ...times(3, [1, "|yz", "!"]),
      [1, "embolden", "m|n"],
      [1, "", "Y"],
      [1, "embolden", "|mY"],
      [1, "", "X"],
    ],
    "abcdef¶ghijklXYopqr¶st¶uv¶wx¶!!!yz¶¶",
  ],
  [
    "put in front of the second half of a line, behind an empty one, once the halves are one again",
    editedBehindEmpty(...boldInFront),
    "abcdef¶gXhijkl¶mnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "put in front of the second half of a line, where an empty one was deleted, once the halves are one again",
    editedBehindEmpty([1, "g¶[¶]hij", ""], ...boldInFront),
    "abcdef¶gXhijkl¶mnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "begun in front of the second half of a line, behind an empty one, and of words there that are undone, too",
    editedBehindEmpty(...boldInFront, undefined, [2, "|X", "\n"], [1, "undo"]),
    "abcdef¶g¶hijkl¶mnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "typed into a new paragraph behind one with which another joins the next one at that moment",
    [
      [0, "f[¶]ghi", ""],
      [1, "f|¶", "\n"],
      [1, "f¶|¶", "X"],
    ],
    "abcdef¶X¶ghijkl¶mnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "left of a line that one parts, and joins again, while another begins a new one behind it",
    [...times(3, [0, "|yz", "!"]), [0, "pqr|", "\n"], [1, "m|n", "\n"], [1, "m[¶]n", ""]],
    "abcdef¶ghijkl¶mnopqr¶¶st¶uv¶wx¶!!!yz¶¶",
  ],
  [
    "typed in place of a line, behind what another writes into that, while a third one parts it and deletes the second half",
    [...times(3, [0, "|yz", "!"]), [0, "[mnopqr]", "X"], [1, "q|r", "Y"], [2, "m|n", "\n"], [2, "m¶[nopqr¶]st", ""]],
    "abcdef¶ghijkl¶¶YX¶st¶uv¶wx¶!!!yz¶¶",
  ],
  [
    "beside words that one has cut out and pastes elsewhere, while another has deleted them",
    [[0, "cut", "g[hij]kl"], [1, "g[hij]kl", ""], undefined, [0, "paste", "|abc"]],
    "hijabcdef¶gkl¶mnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "beside words of two paragraphs that one has cut out and pastes elsewhere, while another has written anew",
    [[0, "cut", "gh[ijkl¶mno]pqr"], [1, "gh[ijkl¶mno]pqr", "X"], undefined, [0, "paste", "|abc"]],
    "ijkl¶mnoabcdef¶ghXpqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "typed into a clause and a paragraph that another cuts out at that moment, and pastes in a table",
    [
      [1, "h|i", "X"],
      [1, "n|o", "Y"],
      [0, "cut", "g[hij]kl"],
      [0, "paste", "s|t"],
      [0, "cut", "[mnopqr¶]"],
      [0, "paste", "|uv"],
    ],
    "abcdef¶gkl¶shXijt¶mnYopqr¶uv¶wx¶yz¶¶",
  ],
  [
    "typed into a clause where one has just gone when another cuts it out, who pastes it in a table",
    [
      [1, "u|v", "X"],
      [1, "go", "hi|j"],
      [0, "cut", "g[hijk]l"],
      undefined,
      [1, "", ""],
      [1, "", "Y"],
      undefined,
      [0, "paste", "s|t"],
    ],
    "abcdef¶gl¶mnopqr¶shYjkt¶uXv¶wx¶yz¶¶",
  ],
  ...(
    [
      ["which is pasted in a table before he goes on", [0, "paste", "s|t"], [1, "", "Z"]],
      ["which is pasted in a table while he goes on", [1, "", "Z"], [0, "paste", "s|t"]],
    ] as const
  ).map(([name, ...turns]): [string, readonly Turn[], string] => [
    `of a word that somebody is writing in front of all that another cuts out of a paragraph, ${name}`,
    [[1, "|ghi", "X"], undefined, [0, "cut", "[ghijkl]"], [1, "", "Y"], undefined, ...turns, undefined, [1, "", "!"]],
    "abcdef¶XYZ!¶mnopqr¶sghijklt¶uv¶wx¶yz¶¶",
  ]),
  ...(
    [
      ["typed into a clause that another has just cut out", true, false],
      ["typed where another has cut out a clause a while ago", true, true],
      ["typed where another has cut out a clause a while ago in which somebody was writing", false, true],
    ] as const
  ).map(([name, hasRested, isSeen]): [string, readonly Turn[], string] => [
    name,
    [
      [1, "hi|j", "X"],
      undefined,
      ...(hasRested ? [[1, "pause"] as const] : []),
      [0, "cut", "g[hiXj]kl"],
      undefined,
      ...(isSeen ? [[1, "pause"] as const] : []),
      [1, "", "Y"],
      undefined,
      [0, "paste", "s|t"],
    ],
    isSeen ? "abcdef¶gYkl¶mnopqr¶shiXjt¶uv¶wx¶yz¶¶" : "abcdef¶gkl¶mnopqr¶shiXYjt¶uv¶wx¶yz¶¶",
  ]),
  ...(
    [
      ["[ghiXjkl¶]", "X|", "abcdef¶ghiXYZjkl¶mnopqr¶st¶uv¶wx¶yz¶¶"],
      ["g[hiXj]kl", "X|", "abcdef¶gkl¶hiXYZjmnopqr¶st¶uv¶wx¶yz¶¶"],
      ["g[hiXj]kl", "|hiX", "abcdef¶gkl¶YZhiXjmnopqr¶st¶uv¶wx¶yz¶¶"],
      ["g[hiXj]kl", "[hiXj]", "abcdef¶gkl¶YZmnopqr¶st¶uv¶wx¶yz¶¶"],
    ] as const
  ).map(([cut, place, read]): [string, readonly Turn[], string] => [
    `typed at ${place} where another has pasted ${cut}, who undoes it, and pastes it elsewhere once its author has gone on`,
    [
      [1, "hi|j", "X"],
      undefined,
      [0, "cut", cut],
      [0, "paste", "|abc"],
      undefined,
      [1, place, "Y"],
      undefined,
      [0, "undo"],
      undefined,
      [1, "pause"],
      [1, "", "Z"],
      undefined,
      [0, "paste", "|mno"],
    ],
    read,
  ]),
  ...(
    [
      ["the clause as it is", [], "hiXYZj", "hiXYZj"],
      ["what was cut out, having changed a word", [[0, "[h]iX", "H"]], "HiXYZj", "hiXj"],
    ] as const
  ).map(([pasted, turns, first, second]): [string, readonly Turn[], string] => [
    `typed into a clause that another cuts out at that moment, who pastes it, and then once more ${pasted}`,
    [
      [1, "hi|j", "X"],
      undefined,
      [0, "cut", "g[hiXj]kl"],
      [1, "", "Y"],
      [0, "paste", "|abc"],
      undefined,
      [1, "", "Z"],
      undefined,
      ...turns,
      [0, "paste", "s|t"],
    ],
    `${first}abcdef¶gkl¶mnopqr¶s${second}t¶uv¶wx¶yz¶¶`,
  ]),
  [
    "typed in place of words that are selected again by undo, the first of which another has deleted",
    [
      [0, "embolden", "gh[ijkl¶mno]pqr"],
      [0, "go", "|abc"],
      undefined,
      [1, "gh[ijkl]", ""],
      undefined,
      [0, "undo"],
      [0, "", "X"],
    ],
    "abcdef¶ghXpqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "typed once a word is undone in a clause that another has cut out in its midst, who pastes it in a table",
    undoneInCut([1, "typeOn", "Y"], [1, "typeOn", "V"]),
    "abcdef¶gkl¶mnopqr¶shiXZjt¶uv¶wx¶yz¶¶",
  ],
  [
    "typed once a letter is back in a clause that another has cut out, who pastes it in a table",
    undoneInCut([1, "", ""]),
    "abcdef¶gkl¶mnopqr¶shiXZjt¶uv¶wx¶yz¶¶",
  ],
  [
    "typed into a cell, all text of which another cuts out at that moment, and pastes in the next one",
    [
      [1, "w|x", "X"],
      [0, "cut", "[wx¶]"],
      [0, "paste", "y|z"],
    ],
    "abcdef¶ghijkl¶mnopqr¶st¶uv¶¶ywXxz¶¶",
  ],
  [
    "typed into a row that another cuts out in between, and pastes further up",
    [
      [1, "w|x", "X"],
      undefined,
      [0, "cutRow", "y|z"],
      [1, "", "Y"],
      undefined,
      [1, "", "Z"],
      [0, "paste", "s|t"],
      [0, "", "?"],
      undefined,
      [1, "", "!"],
    ],
    "abcdef¶ghijkl¶mnopqr¶wXYZ!x¶yz¶s?t¶uv¶¶",
  ],
  [
    "typed behind a table, a while after another has cut out the last row, where the caret was, which is pasted further up",
    [
      [1, "w|x", "X"],
      undefined,
      [0, "cutRow", "y|z"],
      undefined,
      [1, "pause"],
      [1, "", "Y"],
      undefined,
      [0, "paste", "s|t"],
    ],
    "abcdef¶ghijkl¶mnopqr¶wXx¶yz¶st¶uv¶Y¶",
  ],
  [
    "typed in place of a cell's text that was selected long before another cuts out its row",
    [[1, "go", "[wx]"], [2, "a|b", "Z"], undefined, [1, "pause"], [0, "cutRow", "y|z"], undefined, [1, "", "X"]],
    "aZbcdef¶ghijkl¶mnopqr¶st¶uv¶X¶¶¶",
  ],
  [
    "in the last row, which another cuts out, pastes at once, and goes on behind",
    [
      [0, "cutRow", "y|z"],
      [1, "w|x", "X"],
      [0, "paste", ""],
      [0, "", "!"],
    ],
    "abcdef¶ghijkl¶mnopqr¶st¶uv¶wXx¶yz¶!¶",
  ],
  [
    "left of a row that another deletes while one cuts it out, and pastes it further up",
    [[0, "cutRow", "y|z"], [1, "cutRow", "w|x"], undefined, [0, "paste", "s|t"]],
    "abcdef¶ghijkl¶mnopqr¶wx¶yz¶st¶uv¶¶",
  ],
  [
    "of a row that is pasted where another has deleted all others",
    [[0, "cutRow", "w|x"], [1, "cutRow", "s|t"], undefined, [0, "paste", ""]],
    "abcdef¶ghijkl¶mnopqr¶wx¶yz¶¶",
  ],
  ...(
    [
      ["pastes it elsewhere once its author has gone on", [1, "", "Y"], [0, "paste", "|abc"]],
      ["pastes it elsewhere before its author goes on", [0, "paste", "|abc"], [1, "", "Y"]],
    ] as const
  ).map(([name, ...turns]): [string, readonly Turn[], string] => [
    `of one word, of which another cuts out the beginning and ${name}`,
    [[1, "h[i]j", "X"], undefined, [0, "cut", "g[hXjk]l"], undefined, turns[0], undefined, turns[1]],
    "hXYjkabcdef¶gl¶mnopqr¶st¶uv¶wx¶yz¶¶",
  ]),
  ...(
    [
      ["its author goes on, and who undoes that and does it again", [[0, "undo"], undefined, [0, "redo"]], "g XYkl"],
      ["its author goes on, who takes back all of it", times(2, [1, "undo"]), "gkl"],
    ] as const
  ).map(([name, turns, read]): [string, readonly Turn[], string] => [
    `of one word, of which another deletes the beginning while ${name}`,
    [[1, "ghi|jkl", " X"], undefined, [1, "", "Y"], [0, "g[hi Xj]kl", ""], undefined, ...turns],
    `abcdef¶${read}¶mnopqr¶st¶uv¶wx¶yz¶¶`,
  ]),
  [
    "of one word, of which another deletes the beginning while its author goes on, though somebody else knows all of it",
    [[1, "ghi|jkl", " X"], undefined, [1, "", "Y"], [1, 2], [2, "a|b", "Z"], [1, 2], [0, "g[hi Xj]kl", ""]],
    "aZbcdef¶g XYkl¶mnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "of one word, of which another deletes the beginning before its author goes on",
    [[1, "ghi|jkl", " X"], undefined, [0, "[ghi Xjkl¶]", ""], undefined, [1, "", "Y"], [1, "", "Z"]],
    "abcdef¶ XYZ¶mnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  ...(
    [
      ["all of it", [0, "deleteRow", "wA| b"], " No 5 t. of it¶¶¶"],
      ["a word", [0, "5[ t.]x", ""], "wA b. No 5 of itx¶yz¶¶"],
    ] as const
  ).map(([name, turn, read]): [string, readonly Turn[], string] => [
    `of a sentence, of which another deletes ${name} while its author goes on`,
    [[1, "w|x", "A b. No 5 t."], undefined, [1, "", " of it"], turn],
    `abcdef¶ghijkl¶mnopqr¶st¶uv¶${read}`,
  ]),
  ...(
    [
      ["A[B]C", "", "AC", "D"],
      ["[ABC]", "XYZ", "XYZ", " D"],
      ["[ABC]", "XYZ", "XYZ", ", D"],
    ] as const
  ).map(([selection, letters, word, next]): [string, readonly Turn[], string] => [
    `of a word that another corrects to ${word} while its author goes on with "${next}"`,
    [[1, "ghi|jkl", " ABC"], undefined, [1, "", next], [0, selection, letters]],
    `abcdef¶ghi ${word}${next}jkl¶mnopqr¶st¶uv¶wx¶yz¶¶`,
  ]),
  [
    "left beside a new paragraph that another joins with the next one, once its author undoes it",
    joinedNew(begunBehind, "X[¶]ghi"),
    "abcdef¶ghijkl¶mnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "left beside a new paragraph that another joins with the one before, once its author undoes it",
    joinedNew(begunInFront, "f[¶]X"),
    "abcdef¶ghijkl¶mnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "left beside a new paragraph that another joins with the next two, once its author undoes it",
    joinedNew(begunBehind, "X[¶]ghi", "l[¶]mno"),
    "abcdef¶ghijklmnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "left on both sides of a new paragraph that another joins with both, once its author undoes it",
    joinedNew(begunBehind, "X[¶]ghi", "f[¶]X"),
    "abcdefghijkl¶mnopqr¶st¶uv¶wx¶yz¶¶",
  ],
  [
    "left on both sides of a new paragraph while another joins them, once both undo that, and do it again",
    [
      ...begunBehind,
      [1, "f[¶]ghi", ""],
      undefined,
      ...times(2, [0, "undo"]),
      undefined,
      [1, "undo"],
      undefined,
      ...times(2, [0, "redo"]),
      undefined,
      [1, "redo"],
    ],
    "abcdef¶X¶ghijkl¶mnopqr¶st¶uv¶wx¶yz¶¶",
  ],
];

/** Returns what they read in the end. */
export async function writeTogether(text: SharedText, turns: readonly Turn[]): Promise<string[]> {
  // Three users are opened for every scene, also for those in which only two act. The third then
  // takes part in each full meeting and has to arrive at the same text merely by receiving. The
  // result therefore has three entries whatever the turns are.
  const users = [text.open(), text.open(), text.open()] as const;
  // One slot per user, filled by his cut and called by his paste, so nobody can paste what another
  // has cut. A slot is kept after a paste, which lets a scene paste the same cut twice, and a
  // later cut by the same user replaces it: in one scene user 0 cuts and pastes hij, then cuts
  // mnopqr¶ and pastes that.
  const pastes: (() => unknown)[] = [];
  // Only the performance clock is faked, so it stands still between turns and moves by PAUSE_MS at
  // a pause turn. Otherwise the time between two keystrokes would depend on how fast the machine
  // runs. Timers and promises stay real, because the meetings are awaited and faked timers could
  // keep them from finishing.
  vi.useFakeTimers({ toFake: ["performance"] });
  // Turns run one after another, and each meeting is awaited before the next turn begins. Most
  // acts go through edit with a selection, which is empty for Enter to stay at the caret, and "go"
  // passes work that does nothing. "typeOn" goes through run instead and can share a step of undo:
  // in undoneInCut, X comes by edit and Y and V by "typeOn", so a single undo removes Y and V,
  // keeps X, and the following Z gives hiXZj.
  for (const turn of turns) {
    // This test has to come first, since the others index into the turn and undefined has no
    // members. What lies between two such meetings is done in ignorance of the others. So when one
    // user replaces hij by X and goes on with Y, the other can still select hij| and type " Z"
    // behind it, and the outcome for all must be gXY Zkl.
    if (!turn) await text.meet(...users);
    else if (typeof turn[1] === "number") await text.meet(users[turn[0]], users[turn[1]]);
    else if (turn[1] === "pause") vi.advanceTimersByTime(PAUSE_MS);
    else if (turn[1] === "enter") users[turn[0]].edit("", () => handleEnterKey(), false);
    else if (turn[1] === "typeOn") users[turn[0]].run(() => typeText(turn[2]!));
    else if (turn[1] === "undo" || turn[1] === "redo") {
      // The word in the turn is also the name of the method, so both directions share one branch.
      // Renaming the act in Turn without renaming the method would break the lookup.
      const [index, way] = turn;
      // Uses run because undo takes no place from the scene: it begins from whatever selection the
      // user has. One call takes back one step. In writtenIntoJoined user 0 first deletes the
      // paragraph end and then types a space, so it takes two undos, the first for the space and
      // the second to part the paragraphs again.
      users[index].run(() => commandManager[way]());
    } else if (turn[1] === "go") users[turn[0]].edit(turn[2]!, () => {}, false);
    else if (turn[1] === "deleteRow") users[turn[0]].edit(turn[2]!, removeSelectedTableRows, false);
    else if (turn[1] === "embolden") {
      // Scenes use this in two ways. With a range such as [ghi]jkl it gives part of a paragraph a
      // look of its own before the paragraph is joined or retyped. With a bare caret such as p|q
      // it comes right before a typing turn with an empty selection, so that the new letters start
      // at this caret.
      users[turn[0]].edit(turn[2]!, () => toggleFontStyle("bold", true, false), false);
    } else if (turn[1] === "cut" || turn[1] === "cutRow" || turn[1] === "paste") {
      // The selection may be empty, as in the scene that cuts the last row and pastes it at once:
      // the paste then happens where the cut has left the caret. The act is kept in a constant of
      // its own because the closures below have to tell a cut of cells from a cut of whole rows.
      const [index, act, selection = ""] = turn;
      // Runs inside edit, when the selection of the turn has been made for this user, so the
      // ranges read here are his. The order of the steps counts: widen the selection to whole rows
      // if asked, copy it, cut it, and only then store how to paste.
      const cut = () => {
        // Keeps the rows of the current rectangle and stretches its columns from the first one
        // without an upper limit, so it needs no knowledge of the table's width. A caret at y|z
        // thus selects wx and yz together, and pasting at s|t afterwards gives wx¶yz¶st¶uv. The
        // caret has to stand in a table, as selectedRect is taken to return a rectangle.
        if (act === "cutRow") selectRect({ ...selectedRect()!, columns: [0, Infinity] });
        // Has to be taken before the cut, while the ranges still hold their content. It keeps the
        // state of this moment: letters that others type into the cut words later are not in it.
        const copy = copyRangesToModelFragment(editorSelection.ranges)!;
        // Removes the selected content and returns what a later paste needs to bring that same
        // content back rather than a copy of it. The ranges are read again here, after a possible
        // widening to whole rows, so that the cut and the copy cover the same stretch.
        const bringBack = cutToMove(editorSelection.ranges);
        // Tries to move the cut content itself first, so that what others have typed into it since
        // comes along, and falls back on the copy when pasteMoved returns something falsy. One
        // scene shows the difference: hiXj is cut, Y and Z are added, and after the first paste h
        // is changed to H. The first place then reads HiXYZj, while a second paste gives hiXj,
        // exactly what the copy held at the cut.
        pastes[index] = () => pasteMoved(bringBack) || pasteFragment(copy);
      };
      // A paste calls what the latest cut of the same user has stored, so a scene must let him cut
      // before he pastes; with an empty slot the call would throw. The stored function runs inside
      // edit, after the target has been selected, and therefore pastes at the place this turn
      // names and not where the cut was.
      users[index].edit(selection, act === "paste" ? () => pastes[index]!() : cut, false);
    } else {
      // Whatever is no meeting and no known act ends up here, with its second member taken as a
      // selection. A selection spelled like an act would be caught by a branch above. The scenes
      // avoid that, as their selections carry a caret mark or brackets or are empty.
      const [index, selection, letters = ""] = turn;
      // Empty letters stand for a deletion: with a range, as in f[¶]ghi, the range goes and the
      // paragraphs join, and with a bare caret the letter before it goes, so typing 1 and then
      // giving two empty strings removes the 1. A line break among the letters is typed like any
      // other letter, so "\nCD" at pqr| gives mnopqr¶CD, while the "enter" act takes the way of
      // the key handler.
      users[index].edit(selection, () => (letters ? typeText(letters) : deleteBackward()), false);
    }
  }
  // The real clock returns once no more pauses can follow, so that it is in place for whatever
  // test runs next.
  vi.useRealTimers();
  // Makes up for scenes that end with an edit or an undo nobody else knows of yet. Builders such
  // as begunBehindSeam rely on it and end with the undo itself. It also has to come before
  // reading, or the users could still differ.
  await text.meet(...users);
  // One text per user and not just one for all, so that the caller can see whether they agree as
  // well as whether the text is the expected one.
  const read = users.map((user) => user.text);
  for (const user of users) user.close();
  // Comes after all users are closed, and makes the same SharedText usable for another scene.
  // writeOn depends on that: it looks for ghi|jkl afresh in its second round, on the same object.
  // Leaving this out would let one scene start from the result of another.
  text.forget();
  return read;
}

/** One writes a word with tracked changes, and goes on a while after another has put a different one in its place. Returns what both read. */
export async function writeOnBehindReplaced(text: SharedText, names: readonly [string, string]): Promise<string[]> {
  // Two users suffice here, which also matches the pair of names: index 0 writes the word first,
  // index 1 replaces it.
  const users = [text.open(), text.open()] as const;
  for (const [index, user] of users.entries()) {
    // The session is a single import while each user needs a name of his own, so it is set inside
    // his run. Both names are given before the first edit, so that the edits below are made under
    // them. The caller chooses them and may pass the same name twice.
    user.run(() => {
      localSession.userName = names[index]!;
    });
  }
  // Turns ghijkl into ghABijkl. The last argument is true here and at the replacement below,
  // whereas writeTogether passes false for its edits; that is what sets this scene apart from the
  // similar ones in the table.
  users[0].edit("gh|ijkl", () => typeText("AB"), true);
  // User 1 has to know AB before he can select it two steps further down.
  await text.meet(...users);
  // The clock is stopped before the replacement, so that the time between that and the next
  // letters is PAUSE_MS and nothing else. Meetings still work, since nothing but the performance
  // clock is faked.
  vi.useFakeTimers({ toFake: ["performance"] });
  users[1].edit("[AB]", () => typeText("1"), true);
  // User 0 has to hear of the replacement before the pause begins. If the clock moved first, the
  // time would pass before there was anything for him to notice, and the scene would be that of
  // someone who is still in the midst of his word.
  await text.meet(...users);
  // The pause decides what the next letters belong to. The matching scenes in the table, where 1
  // replaces AB at gh|ijkl and both go on with 2 and C, end in gh12Cijkl after such a pause, but
  // in gh12ABCijkl without it, because the word of someone who is still writing it comes back.
  vi.advanceTimersByTime(PAUSE_MS);
  // Goes through run without a selection, so C lands wherever the replacement has left this user's
  // caret; selecting a place would hide what the scene is about. The next line types for the other
  // user in the same way, and with no meeting between the two, neither knows the other's letter.
  users[0].run(() => typeText("C"));
  users[1].run(() => typeText("2"));
  vi.useRealTimers();
  // Only now do C and 2 meet, and both users have to put them in the same order. The texts are
  // read after that for this reason.
  await text.meet(...users);
  const read = users.map((user) => user.text);
  for (const user of users) user.close();
  // Leaves the text ready for the next call, for instance with other names. It follows the closing
  // of both users, as in writeTogether.
  text.forget();
  return read;
}

/** One writes a bookmarked heading anew while another has clicked behind it, and goes on there. Returns what both read, also once the first undoes it. */
export async function writeOnBehindHeading(): Promise<string[]> {
  // A WordprocessingML paragraph with three children: the start of a bookmark, the run with the
  // letters, and the end of the bookmark. Both marks share the id 1, which is what makes them a
  // pair. They stand directly around the run, so replacing abc happens between two elements that
  // hold no text of their own.
  const heading = '<w:p><w:bookmarkStart w:id="1" w:name="a"/><w:r><w:t>abc</w:t></w:r><w:bookmarkEnd w:id="1"/></w:p>';
  // This scene needs its own document, so it takes no SharedText from the caller, unlike the other
  // functions. The text is used for this one scene and dropped, which is why the end closes the
  // users but does not call forget.
  const text = new SharedText(await documentPackage(heading));
  const users = [text.open(), text.open()] as const;
  // The caret is placed before the other user writes anything, and user 1 does not hear of that
  // until the next meeting. It therefore has to be carried through a change that replaces all the
  // letters beside it.
  users[1].run(() => {
    // Serves to get a caret at all: the next line takes its node for granted and would fail
    // without one.
    users[1].editor.select("|abc");
    const { node } = editorSelection.caret!;
    // Keeps the node and changes just the index and the direction. Setting the caret by node and
    // index reaches the exact position this scene needs, which the selection in front of abc does
    // not give.
    editorSelection.setCaret({ node, index: 2, direction: CursorDirection.RIGHT });
  });
  // Replaces all the text between the bookmark marks, while user 1 still has abc and his caret
  // beside it. This is the single edit of user 0, so the undo further down takes back exactly
  // this.
  users[0].edit("[abc]", () => typeText("X"), false);
  // Brings X to user 1 and removes the letters by which his caret stood. Where it ends up now
  // decides where the next letters go.
  await text.meet(...users);
  // Typed through run and without a selection, because the place of the caret after the meeting is
  // what is being tried. Selecting a place here would make the scene pass regardless of that.
  users[1].run(() => typeText(" Y"));
  await text.meet(...users);
  // Taken before the undo, as the texts change after it. These are the first two entries of the
  // result, in the order of the users.
  const read = users.map((user) => user.text);
  // Takes back the replacement of abc by X. The letters of user 1 are no part of that step, though
  // they were typed behind X, so this shows what becomes of them when the words they followed give
  // way to the old ones.
  users[0].run(() => commandManager.undo());
  // The undo is known to user 0 alone until this meeting; read before it, the two texts would
  // belong to different states.
  await text.meet(...users);
  // Appends to the same list, so the caller gets four texts: entries 0 and 1 from before the undo,
  // and 2 and 3 from after it. Within each pair both should be equal.
  read.push(...users.map((user) => user.text));
  for (const user of users) user.close();
  return read;
}
