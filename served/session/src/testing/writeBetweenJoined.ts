import { commandManager } from "@zorvy/document-editor/editing";
import { deleteBackward, typeText } from "@zorvy/document-editor/testing";
import type { SharedText } from "./SharedText.ts";

/**
 * Lets one begin a paragraph between two that another joins, write it once the two know of each other, and the other undo the join. Returns
 * what both read before and after that. The new one begins at the end of the first, or else at the start of the second.
 */
export async function writeBetweenJoined(text: SharedText, isAtStart = false): Promise<string[]> {
  const [anna, boris] = [text.open(), text.open()];
  const type = (letters: string) =>
    boris.run(() => {
      typeText(letters);
      commandManager.finishGrouping();
    });
  boris.run(() => boris.editor.select(isAtStart ? "|mno" : "jkl|"));
  type("\n");
  if (isAtStart) boris.run(() => boris.editor.select("jkl¶|¶"));
  anna.run(() => {
    anna.editor.select("|mno");
    deleteBackward();
  });
  await text.meet(anna, boris);
  for (const letter of "XY") type(letter);
  await text.meet(anna, boris);
  const read = [anna.text, boris.text];
  anna.undoAll();
  await text.meet(anna, boris);
  read.push(anna.text, boris.text);
  for (const user of [anna, boris]) user.close();
  text.forget();
  return read;
}
