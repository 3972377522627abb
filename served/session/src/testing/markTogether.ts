/*
 * Plays a script of edits by three users of one shared text, then reads the same paragraph as each
 * of them sees it, with the letters that bear a tracked change behind a colon. Edits between two
 * meetings are made without knowledge of each other, which is how the conflicts of the table
 * arise. The table holds one line for a script while the function returns one for each user, so
 * pages that disagree show up as different lines.
 */
import { commandManager } from "@zorvy/document-editor/editing";
import { deleteBackward, randomCommands, settleSelection, typeText } from "@zorvy/document-editor/testing";
import { localSession } from "@zorvy/editor-shared";
import { Dice } from "@zorvy/utils/testing";
import { marksOf } from "./MarkAccount.ts";
import type { SharedText } from "./SharedText.ts";

const acts = {
  // Capitals keep typed letters apart from the lowercase ones of the text, which matters because
  // marks are looked up by letter: a struck "z" elsewhere does not count as a typed "Z".
  type: () => typeText("XYZ"),
  // The space in front is a tracked letter like the others, so it shows up among the marked ones,
  // as in "XYZ AB".
  typeMore: () => typeText(" AB"),
  strike: deleteBackward,
  // A new `Dice` for each call, so that the choice does not depend on how many turns came before.
  format: () => randomCommands.toggleFontStyle!.run(new Dice(1)),
  accept: () => settleSelection("accept"),
  reject: () => settleSelection("reject"),
  undo: () => commandManager.undo(),
};

/**
 * An index into the users that `markTogether` opens, so both have to change together.
 */
type User = 0 | 1 | 2;

/** What one of three users does, and where. Or else two of them hear of each other, and with nothing in its place, all do. */
type Turn =
  readonly [user: User, act: keyof typeof acts, selection?: string] | readonly [first: User, second: User] | undefined;

/** What they do, and what the line "mnopqr" says then, with those of its letters that bear a tracked change. */
export const trackedTurns: readonly (readonly [name: string, turns: readonly Turn[], line: string])[] = [
  [
    "a format that one gives to more letters while the other rejects it for some",
    [[0, "format", "[mn]o"], undefined, [0, "reject", "[mn]o"], [1, "reject", "[mn]o"], [0, "format", "[mnopqr]"]],
    "mnopqr: mnopqr",
  ],
  [
    "no change where both reject what has none",
    [
      [0, "reject", "m[no]p"],
      [1, "reject", "n[op]q"],
    ],
    "mnopqr: ",
  ],
  [
    "no change of words that the other has accepted, whose author undoes them then with those that he has deleted himself",
    [
      [0, "type", "mno|pqr"],
      [0, "strike", "mno[XY]Z"],
      undefined,
      [1, "accept", "mno[Z]pqr"],
      undefined,
      [0, "undo"],
      [0, "undo"],
    ],
    "mnoZpqr: ",
  ],
  [
    "a letter struck out of which the typing was accepted by one and rejected by another",
    [[0, "type", "mno|pqr"], undefined, [0, "accept", "Y[Z]p"], [1, "strike", "Y[Z]p"], [2, "reject", "o[XYZ]p"]],
    "mnoZpqr: Z",
  ],
  [
    "no change of a letter that is back, though what was typed in its place is struck out since",
    [[0, "type", "n[o]p"], undefined, [1, "accept", "n[oXYZ]p"], [1, "strike", "n[XYZ]p"], [0, "undo"]],
    "mnopqr: ",
  ],
  [
    "a deletion that is proposed again while another rejects what was proposed first",
    [[0, "strike", "n[o]p"], undefined, [1, "reject", "n[o]p"], [0, "undo"], [0, "strike", "n[o]p"]],
    "mnopqr: o",
  ],
  [
    "no letter of which the deletion is accepted once more, after that was undone and proposed again at once",
    [
      [0, "strike", "n[o]p"],
      undefined,
      [1, "accept", "n[o]p"],
      [0, "undo"],
      undefined,
      [0, "strike", "m[no]p"],
      [1, "undo"],
      undefined,
      [1, "accept", "m[no]p"],
    ],
    "mpqr: ",
  ],
  [
    "a letter again when its second deletion is undone while another accepts it, of which the first was rejected",
    [
      [0, "strike", "n[o]p"],
      [0, "reject", "n[o]p"],
      [0, "strike", "n[o]p"],
      undefined,
      [1, "accept", "n[o]p"],
      [0, "undo"],
    ],
    "mnopqr: ",
  ],
  [
    "a letter struck out of which the accepted deletion is undone, while another rejects that of those beside it",
    [[0, "strike", "o[pqr]"], undefined, [0, "accept", "p[q]r"], undefined, [1, "reject", "o[pr]"], [0, "undo"]],
    "mnopqr: q",
  ],
  [
    "letters struck out that come back in front of others of their text, of which another has rejected the deletion",
    [
      [0, "strike", "[mn]o"],
      undefined,
      [1, "accept", "[mn]o"],
      [0, "strike", "[opq]r"],
      undefined,
      [0, "reject", "[opq]r"],
      [1, "undo"],
    ],
    "mnopqr: mn",
  ],
  [
    "no insertion of a letter between typed ones, whose deletion is undone while another accepts it",
    [
      [0, "type", "n|o"],
      [0, "type", "o|p"],
      undefined,
      [1, "strike", "Z[o]X"],
      undefined,
      [2, "accept", "Z[o]X"],
      [1, "undo"],
    ],
    "mnXYZoXYZpqr: XYZXYZ",
  ],
  [
    "letters again whose deletion is undone, though they had come back beside others that another user keeps",
    [
      [0, "strike", "[mn]o"],
      undefined,
      [1, "strike", "y[z]"],
      [1, "accept", "[mn]o"],
      [0, "strike", "[opq]r"],
      undefined,
      [0, "reject", "[opq]r"],
      [1, "undo"],
      undefined,
      [1, "accept", "[m]n"],
      [0, "undo"],
      [0, "undo"],
      [0, "undo"],
    ],
    "mnopqr: ",
  ],
  [
    "letters typed where they were, though the deletion of those in front was rejected by one and accepted by another, who undoes that",
    [
      [0, "strike", "[mnop]q"],
      undefined,
      [0, "reject", "[mnop]q"],
      [1, "accept", "[mno]p"],
      undefined,
      [0, "type", "p|q"],
      [1, "undo"],
    ],
    "mnopXYZqr: XYZ",
  ],
  [
    "no format of a letter that stood apart when one gave it to those in front, of which another strikes one out at that moment",
    [
      [0, "strike", "p[q]r"],
      undefined,
      [2, "strike", "y[z]"],
      [2, "type", "m|n"],
      [0, "reject", "p[q]r"],
      [2, 0],
      [0, "format", "n[opq]r"],
      [1, "strike", "n[o]p"],
    ],
    "mXYZnopqr: XYZopq",
  ],
  [
    "a word in one piece of which one strikes out the beginning with all around it while its author goes on",
    [
      [0, "type", "mno|pqr"],
      undefined,
      [0, "type"],
      [1, "strike", "[mnoXYZpqr¶]"],
      undefined,
      [2, "accept", "[mnoXYZXYZpqr¶]"],
    ],
    "XYZXYZ: ",
  ],
  ...(
    [
      [
        "while its author goes on",
        [
          [0, "typeMore"],
          [1, "reject", "[mnoXYZpqr]"],
        ],
        "mnoXYZ ABpqr: XYZ AB",
      ],
      ["before its author goes on", [[1, "reject", "[mnoXYZpqr]"], undefined, [0, "typeMore"]], "mnoXYZ ABpqr: XYZ AB"],
      [
        "while its author goes on, and another the rest, which he has ended with",
        [
          [0, "typeMore"],
          [0, 2],
          [1, "reject", "[mnoXYZpqr]"],
          [0, 1],
          [2, "reject", "[mnoXYZ ABpqr]"],
        ],
        "mnopqr: ",
      ],
    ] as const
  ).map(([name, turns, line]): (typeof trackedTurns)[number] => [
    `a sentence in one piece or not at all of which one rejects the beginning ${name}`,
    [[0, "type", "mno|pqr"], undefined, ...turns],
    line,
  ]),
  // All pages put edits that are made at once into one order. Whoever has done more is the later one.
  ...([0, 1] as const).map((later): (typeof trackedTurns)[number] => [
    `a deletion of both that one accepts and the other undoes, once the accepting is undone (user ${later} is later)`,
    [
      [later, "strike", "y[z]"],
      [0, "strike", "n[o]p"],
      [1, "strike", "n[o]p"],
      undefined,
      [0, "accept", "n[o]p"],
      undefined,
      [1, "undo"],
      [1, "strike", "q[r]¶"],
      undefined,
      [0, "undo"],
    ],
    "mnopqr: or",
  ]),
];

/** Returns what each reads in that line. */
export async function markTogether(text: SharedText, turns: readonly Turn[]): Promise<string[]> {
  // All three are opened even if a script names fewer. Whoever does nothing still has to read the
  // same line as the others.
  const users = [text.open(), text.open(), text.open()] as const;
  for (const [index, user] of users.entries()) {
    // Runs among the services of that user, since each has a `localSession` of their own. The
    // names are given before the first turn, so that no edit is made without one.
    user.run(() => {
      localSession.userName = `User ${index}`;
    });
  }
  // In the first script, user 0 formats "mn" and all meet, so user 1 knows of it. The two
  // rejections and the wider format that follow are made with no meeting between them, and reach
  // the others only at the end.
  for (const turn of turns) {
    // Has to be asked first, because the next condition reads `turn[1]`. A number there means a
    // meeting of two, as in `[2, 0]`, from which the third user learns nothing; a string is the
    // name of an act.
    if (!turn) await text.meet(...users);
    else if (typeof turn[1] === "number") await text.meet(users[turn[0]], users[turn[1]]);
    else users[turn[0]].edit(turn[2] ?? "", acts[turn[1]]);
  }
  // Scripts may end with edits that nobody else has heard of. Without this last meeting, the users
  // would still read different lines.
  await text.meet(...users);
  const read = users.map((user) =>
    user.run(() => {
      // The paragraphs before are "abcdef" and "ghijkl", so index 2 is the line "mnopqr". Scripts
      // must leave the ends of those two in place, or another line would be read. Letters that are
      // merely proposed for deletion are still part of the text: striking out "o" gives "mnopqr:
      // o", and only accepting that takes it from the line.
      const line = user.text.split("¶")[2]!;
      // Covers the whole document and keeps just the letter of each key, not its place.
      const marked = Array.from(marksOf(user.editor.document).keys(), ([letter]) => letter);
      // Goes through the line, so the marked letters come in the order of the text, and marks
      // elsewhere drop out: with "o", "r" and "z" marked, "mnopqr" gives "mnopqr: or". A letter
      // that occurs twice is listed twice if either one is marked. With no marks, the space behind
      // the colon remains.
      return `${line}: ${[...line].filter((letter) => marked.includes(letter)).join("")}`;
    }),
  );
  // The lines are plain strings by now, so nothing needs the users any more. The text is forgotten
  // after they are closed, and the next script can start again from "mnopqr" with the same
  // `SharedText`.
  for (const user of users) user.close();
  text.forget();
  return read;
}
