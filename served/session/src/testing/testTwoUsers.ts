import { deleteBackward, randomCommands, typeText } from "@zorvy/document-editor/testing";
import { Dice } from "@zorvy/utils/testing";
import { expect, it } from "vitest";
import { edits, findPairFaults } from "./pairsOfEdits.ts";
import type { SharedText } from "./SharedText.ts";

const type = (text: string) => () => typeText(text);
const makeBold = () => randomCommands.toggleFontStyle!.run(new Dice(1));

type Act = readonly [selection: string, edit: () => unknown];

/**
 * The first two paragraphs, "abcdef" and "ghijkl", after two users have edited them at the same time, and after the
 * second user has undone their edit.
 */
const RULES: readonly [rule: string, first: Act, second: Act, after: string, undone: string][] = [
  ["both texts stand there", ["abc|", type("X")], ["abc|", type("Y")], "abcXYdef¶", "abcXdef¶"],
  ["what both delete is gone", ["a[bcd]ef", deleteBackward], ["ab[cde]f", deleteBackward], "af¶", "aef¶"],
  ["a word stays whose surroundings are deleted", ["a[bcde]f", deleteBackward], ["bc|d", type("Y")], "aYf¶", "af¶"],
  ["so does one in a deleted paragraph", ["[abcdef¶]", deleteBackward], ["bc|d", type("Y")], "Y¶ghijkl¶", "ghijkl¶"],
  ["what both replace has both new words", ["[abc]", type("X")], ["[abc]", type("Y")], "XYdef¶", "Xdef¶"],
  [
    "a new paragraph takes along what is typed behind it",
    ["abc|", type("\n")],
    ["def|", type("Y")],
    "abc¶defY¶",
    "abc¶def¶",
  ],
  ["a format goes with its words", ["[abc]", makeBold], ["b|c", type("Y")], "abYcdef¶", "abcdef¶"],
];

/** Defines the tests for two users of a text document, for any kind of history. */
export function testTwoUsers(text: SharedText): void {
  it.each(RULES)("find that %s", async (_, first, second, after, undone) => {
    const users = [text.open(), text.open()] as const;
    const seen: string[] = [];
    for (const [at, [selection, edit]] of [first, second].entries()) users[at]!.edit(selection, edit, false);
    for (const { length } of [after, undone]) {
      await text.meet(...users);
      // The order of two characters at the same position is random.
      for (const user of users) seen.push(user.text.slice(0, length).replace("YX", "XY"));
      users[1].undoAll();
    }
    for (const user of users) user.close();
    text.forget();
    expect(seen).toEqual([after, after, undone, undone]);
  });

  it.each(Object.keys(edits))(
    "have one text, with all words, when one %s while the other does anything else",
    async (name) => {
      expect(await findPairFaults(text, name)).toEqual([]);
    },
  );
}
