import { commandManager } from "@zorvy/document-editor/editing";
import { deleteBackward, randomCommands, settleSelection, typeText } from "@zorvy/document-editor/testing";
import { Dice } from "@zorvy/utils/testing";
import { marksOf } from "./MarkAccount.ts";
import type { SharedText } from "./SharedText.ts";

const acts = {
  type: () => typeText("XYZ"),
  strike: deleteBackward,
  format: () => randomCommands.toggleFontStyle!.run(new Dice(1)),
  accept: () => settleSelection("accept"),
  reject: () => settleSelection("reject"),
  undo: () => commandManager.undo(),
};

/** What one of two users does, and where. With nothing in its place, they hear of each other. */
type Turn = readonly [user: 0 | 1, act: keyof typeof acts, selection?: string] | undefined;

/** What they do, and which letters of "mnopqr" bear a tracked change then. */
export const trackedTurns: readonly (readonly [name: string, turns: readonly Turn[], marked: string])[] = [
  [
    "a format that one gives to more letters while the other rejects it for some",
    [[0, "format", "[mn]o"], undefined, [0, "reject", "[mn]o"], [1, "reject", "[mn]o"], [0, "format", "[mnopqr]"]],
    "mnopqr",
  ],
  [
    "no change where both reject what has none",
    [
      [0, "reject", "m[no]p"],
      [1, "reject", "n[op]q"],
    ],
    "",
  ],
  [
    "no change of what stands behind words that one types, and undoes once the other has accepted what was left of them",
    [
      [0, "type", "mno|pqr"],
      [0, "strike", "mno[XY]Z"],
      undefined,
      [1, "accept", "mno[Z]pqr"],
      undefined,
      [0, "undo"],
      [0, "undo"],
    ],
    "",
  ],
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
    "or",
  ]),
];

/** Returns what both read then, and which letters bear a tracked change. */
export async function markTogether(text: SharedText, turns: readonly Turn[]): Promise<string[]> {
  const users = [text.open(), text.open()] as const;
  for (const turn of turns) {
    if (!turn) {
      await text.meet(...users);
      continue;
    }
    const [index, act, selection] = turn;
    users[index].edit(selection ?? "", acts[act]);
  }
  await text.meet(...users);
  const read = users.map((user) =>
    user.run(() => {
      const line = user.text.split("¶")[2]!;
      const marked = Array.from(marksOf(user.editor.document), ([letter]) => letter);
      return `${line}: ${[...line].filter((letter) => marked.includes(letter)).join("")}`;
    }),
  );
  for (const user of users) user.close();
  text.forget();
  return read;
}
