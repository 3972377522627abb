import { deleteBackward, randomCommands, typeText } from "@zorvy/document-editor/testing";
import { SeededRandom } from "@zorvy/utils/testing";
import { expect, it } from "vitest";
import { findPairFaults, pairedEdits } from "./pairsOfEdits.ts";
import type { SharedText } from "./SharedText.ts";

const type = (text: string) => () => typeText(text);
const makeBold = () => randomCommands.toggleFontStyle!.run(new SeededRandom(1));

type Act = readonly [selection: string, edit: () => unknown];

/**
 * The first two paragraphs, "abcdef" and "ghijkl", after two users have edited them at the same time, and after the
 * second user has undone their edit.
 */
const RULES: readonly [rule: string, first: Act, second: Act, after: string, undone: string][] = [
  ["they type at the same position", ["abc|", type("X")], ["abc|", type("Y")], "abcXYdef¶", "abcXdef¶"],
  ["they delete overlapping text", ["a[bcd]ef", deleteBackward], ["ab[cde]f", deleteBackward], "af¶", "aef¶"],
  ["one types within text that the other deletes", ["a[bcde]f", deleteBackward], ["bc|d", type("Y")], "aYf¶", "af¶"],
  [
    "one types in a paragraph that the other deletes",
    ["[abcdef¶]", deleteBackward],
    ["bc|d", type("Y")],
    "Y¶ghijkl¶",
    "ghijkl¶",
  ],
  ["they replace the same text", ["[abc]", type("X")], ["[abc]", type("Y")], "XYdef¶", "Xdef¶"],
  [
    "one splits a paragraph and the other types at its end",
    ["abc|", type("\n")],
    ["def|", type("Y")],
    "abc¶defY¶",
    "abc¶def¶",
  ],
  ["one types within text that the other makes bold", ["[abc]", makeBold], ["b|c", type("Y")], "abYcdef¶", "abcdef¶"],
];

/** Defines the tests for two users of a text document, for any kind of history. */
export function testTwoUsers(text: SharedText): void {
  it.each(RULES)("have the same text if %s", async (_, first, second, after, undone) => {
    const users = [text.open(), text.open()] as const;
    const seen: string[] = [];
    for (const [at, [selection, edit]] of [first, second].entries()) users[at]!.edit(selection, edit, false);
    for (const { length } of [after, undone]) {
      await text.exchangeEdits(...users);
      // The order of two characters at the same position is random.
      for (const user of users) seen.push(user.text.slice(0, length).replace("YX", "XY"));
      users[1].undoAll();
    }
    for (const user of users) user.close();
    text.forget();
    expect(seen).toEqual([after, after, undone, undone]);
  });

  it.each(Object.keys(pairedEdits))(
    "have the same text without lost words if one %s while the other makes any other edit",
    async (name) => {
      expect(await findPairFaults(text, name)).toEqual([]);
    },
  );
}
