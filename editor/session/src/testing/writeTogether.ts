import { commandManager } from "@zorvy/document-editor/editing";
import { deleteBackward, typeText } from "@zorvy/document-editor/testing";
import type { SharedText } from "./SharedText.ts";

/**
 * What one of two users does, and where: types these letters, deletes with none, or undoes. With nothing in its place, they hear of each other.
 * Of edits that are made at once, those of who has done more come later.
 */
type Turn =
  readonly [user: 0 | 1, selection: string, letters: string] | readonly [user: 0 | 1, act: "undo"] | undefined;

/** What they do, and what both read then. */
export const writtenTurns: readonly (readonly [name: string, turns: readonly Turn[], expected: string])[] = [
  [
    "typed into an empty paragraph while the other begins the next one anew from the end before it",
    [[0, "abcd[ef]¶", "\n"], undefined, [1, "y[z]", ""], [0, "abcd[¶¶]ghi", "\n"], [1, "abcd¶|¶ghi", "X"]],
    "abcd¶Xghijkl¶mnopqr¶st¶uv¶wx¶y¶¶",
  ],
  [
    "typed behind a table that the other deletes, while undo brings back a word in that",
    [[0, "[uv]", ""], undefined, [0, "undo"], [0, "yz¶|¶", "X"], [1, "mnopqr[¶st¶¶wx¶yz¶]¶", ""]],
    "abcdef¶ghijkl¶mnopqr¶¶uv¶X¶",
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
];

/** Returns what both read in the end. */
export async function writeTogether(text: SharedText, turns: readonly Turn[]): Promise<string[]> {
  const users = [text.open(), text.open()] as const;
  for (const turn of turns) {
    if (!turn) await text.meet(...users);
    else if (turn[1] === "undo") users[turn[0]].run(() => commandManager.undo());
    else {
      const [index, selection, letters = ""] = turn;
      users[index].edit(selection, () => (letters ? typeText(letters) : deleteBackward()), false);
    }
  }
  await text.meet(...users);
  const read = users.map((user) => user.text);
  for (const user of users) user.close();
  text.forget();
  return read;
}
