/*
 * Runs a list of turns for two users and records what Anna reads after each undo or redo. Edits go
 * to the user they name, and the two meet at a "meet" turn and before each undo or redo. A mark
 * set by Anna's listener is added to the reading of that step and then cleared.
 */
import { EventCommandManager } from "@zorvy/document-crdt";
import { commandManager } from "@zorvy/document-editor/editing";
import { deleteBackward, randomCommands, typeText } from "@zorvy/document-editor/testing";
import { Dice } from "@zorvy/utils/testing";
import type { SharedText } from "./SharedText.ts";

/** Who types these letters, or deletes with none, and where, and whether that is tracked. Or else Anna undoes or redoes, or both hear of each other. */
type Turn =
  | readonly [user: "Anna" | "Boris", selection: string, letters: string, isTracked?: boolean]
  | "undo"
  | "redo"
  | "meet"
  | "unformat";

/**
 * The second X goes in front of the first, so its selection already contains that one.
 */
const [X, moreX] = [
  ["Anna", "|abc", "X"],
  ["Anna", "|Xabc", "X"],
] as const;
/**
 * One turn for each user with the same selection: index 0 is Anna's and index 1 is Boris's.
 */
const deleted = (["Anna", "Boris"] as const).map((user) => [user, "g[hij]kl", ""] as const);
/**
 * The added true makes the deletion tracked, which is why the expected texts still contain "hij".
 */
const struck = deleted.map((turn) => [...turn, true] as const);
const joined = (["Anna", "Boris"] as const).map((user) => [user, "f[¶]ghi", ""] as const);
/**
 * In the expected readings, one undo covers both letters, and the next one takes back the X.
 */
const typed = [
  ["Anna", "g|h", "A"],
  ["Anna", "k|l", "B"],
] as const;

/** What Anna reads after each undo and redo, with a mark where she is told that it has changed nothing. */
export const vainUndos: readonly (readonly [name: string, turns: readonly Turn[], read: readonly string[]])[] = [
  [
    "both have deleted the same words",
    [X, ...deleted, "undo", "undo", "redo", "undo", "redo", "redo"],
    ["Xabcdef¶gkl !", "abcdef¶gkl", "Xabcdef¶gkl", "abcdef¶gkl", "Xabcdef¶gkl", "Xabcdef¶gkl !"],
  ],
  ["both have struck out the same words", [X, ...struck, "undo", "undo"], ["Xabcdef¶ghijkl !", "abcdef¶ghijkl"]],
  ["both have joined the same paragraphs", [X, ...joined, "undo", "undo"], ["Xabcdefghijkl !", "abcdefghijkl"]],
  [
    "Boris has deleted all that Anna typed last",
    [X, ...typed, "meet", ["Boris", "[gAhijkBl¶]", ""], "undo", "undo", "redo"],
    ["Xabcdef !", "abcdef", "Xabcdef"],
  ],
  [
    "Boris has deleted what Anna deletes again",
    [deleted[0]!, X, moreX, "undo", "undo", "undo", "meet", deleted[1]!, "redo", "redo"],
    ["Xabcdef¶gkl", "abcdef¶gkl", "abcdef¶ghijkl", "abcdef¶gkl !", "Xabcdef¶gkl"],
  ],
  [
    "Anna herself has changed nothing with her last step",
    [X, "unformat", ["Boris", "|ghi", "Y"], "undo"],
    ["abcdef¶Yghijkl"],
  ],
];

export async function undoInVain(text: SharedText, turns: readonly Turn[]): Promise<string[]> {
  const users = { Anna: text.open(), Boris: text.open() };
  const { Anna: anna, Boris: boris } = users;
  const seen: string[] = [];
  let told = "";
  anna.run(() => commandManager.as(EventCommandManager).news.inVain(() => (told = " !")));
  for (const turn of turns) {
    // This step takes no undo of its own: in the case above, the single undo after it already
    // removes the X.
    if (turn === "meet") await text.meet(anna, boris);
    else if (turn === "unformat") anna.edit("g[hi]j", () => randomCommands.clearFormatting!.run(new Dice(1)), false);
    else if (typeof turn === "string") {
      // Anna has to know of Boris's edits before she undoes, or the undo could not turn out to be
      // in vain because of them.
      await text.meet(anna, boris);
      anna.run(() => commandManager[turn]());
      // The mark takes the place of the third paragraph and what follows it, so
      // "Xabcdef¶gkl¶mnopqr" with a mark is read as "Xabcdef¶gkl !".
      seen.push(anna.text.replace(/¶mnopqr.*/, told));
      told = "";
    } else {
      const [user, selection, letters, isTracked = false] = turn;
      // Empty letters mean deleting the selection.
      users[user].edit(selection, () => (letters ? typeText(letters) : deleteBackward()), isTracked);
    }
  }
  for (const user of [anna, boris]) user.close();
  text.forget();
  return seen;
}
