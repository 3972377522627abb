import { EventCommandManager } from "@zorvy/document-crdt";
import { commandManager } from "@zorvy/document-editor/editing";
import { typeText } from "@zorvy/document-editor/testing";
import type { SharedText } from "./SharedText.ts";

/** Where all begin to write, and what, with a number for each of two lines. */
const writings = [
  ["jkl|", "\n1\n2"],
  ["jkl|", "1\n2"],
  ["jkl|", "\n\n1\n\n2"],
  ["|ghi", "1\n2\n"],
  ["ghi|jkl", "\n1\n2"],
  ["yz¶|", "1\n2"],
  ["yz¶|", "\n1\n2"],
] as const;

const lines = ["AB", "CD", "EF"];

/**
 * Lets three users write two lines each at one place, while every key is an event of its own. Returns what is wrong once they hear of each
 * other: lines of one with those of another in between, copies that differ, and a text that isn't the first one again when all have undone
 * what they did.
 */
export async function findMixedLines(text: SharedText): Promise<string[]> {
  const faults: string[] = [];
  for (const [place, written] of writings) {
    const users = lines.map(() => text.open());
    const start = users[0]!.text;
    const note = (fault: string) => faults.push(`${JSON.stringify(written)} at ${place}: ${fault}`);
    const meet = async () => {
      await text.meet(...users);
      if (new Set(users.map(({ state }) => state)).size > 1) note("The copies differ");
    };
    for (const [index, user] of users.entries()) {
      user.run(() => {
        user.editor.select(place);
        for (const key of written.replace(/\d/g, (number) => lines[index]![Number(number) - 1]!)) {
          typeText(key);
          commandManager.as(EventCommandManager).finishEvent();
        }
      });
    }
    await meet();
    const words = users[0]!.text.replaceAll("¶", "");
    if (!lines.every((both) => words.includes(both))) note(users[0]!.text);
    for (const user of users) user.undoAll();
    await meet();
    if (users[0]!.text !== start) note(`undone to ${users[0]!.text}`);
    for (const user of users) user.close();
    text.forget();
  }
  return faults;
}
