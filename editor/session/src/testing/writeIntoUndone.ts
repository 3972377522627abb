/*
 * Checks how text typed by one user into another's fresh words survives when those words are
 * undone and redone. For each place, a new pair of users starts over: one writes ABCD, the other
 * adds letters or replaces BC, and then the first undoes and redoes. Both users meet after each
 * step.
 */
import { commandManager } from "@zorvy/document-editor/editing";
import { randomCommands, revisionMode, typeText } from "@zorvy/document-editor/testing";
import { service } from "@zorvy/signals";
import { Dice } from "@zorvy/utils/testing";
import type { SharedText, TextUser } from "./SharedText.ts";

const places = ["gh|AB", "AB|CD", "CD|ij", "A[BC]D"];

/** Lets one user write into words that another one takes back, and then does again. Returns what the paragraph says after both. */
export async function writeIntoUndone(text: SharedText, isTracked: boolean, letters: string): Promise<string[][]> {
  const texts: string[][] = [];
  for (const place of places) {
    const users = [text.open(), text.open()] as const;
    const [anna, boris] = users;
    const act = async (user: TextUser, edit: () => unknown, selection = "") => {
      user.run(() => {
        service.instantiate(revisionMode);
        user.editor.document.settings.trackRevisions = isTracked;
        if (selection) user.editor.select(selection);
        edit();
        // Closes the group of this edit, so that a later one isn't joined to it in the undo
        // history.
        commandManager.finishGrouping();
      });
      await text.meet(...users);
      // Cuts off the neighbouring paragraphs, so "abcdef¶ghijkl¶mnopqr¶st" leaves "ghijkl".
      return boris.text.replace(/^abcdef¶|¶mnopqr.*/g, "");
    };
    const write = () => {
      if (!isTracked) randomCommands.toggleFontStyle!.run(new Dice(1));
      typeText("ABCD");
    };
    await act(anna, write, "gh|ij");
    await act(boris, () => typeText(letters), place);
    // The elements are evaluated in order, so the undo has been exchanged before the redo starts.
    texts.push([await act(anna, () => commandManager.undo()), await act(anna, () => commandManager.redo())]);
    for (const user of users) user.close();
    text.forget();
  }
  return texts;
}
