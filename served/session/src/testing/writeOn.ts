import { commandManager } from "@zorvy/document-editor/editing";
import { deleteBackward, typeText } from "@zorvy/document-editor/testing";
import type { SharedText, TextUser } from "./SharedText.ts";

/**
 * Lets one write a word in two parts, and what stood behind it be deleted in between: by another who takes that back later, or by the
 * writer, while another writes there, too. Returns what both read then.
 */
export async function writeOn(text: SharedText): Promise<string[]> {
  const read: string[] = [];
  const act = (user: TextUser, work: () => unknown) =>
    user.run(() => {
      work();
      commandManager.finishGrouping();
    });
  for (const isOwnDeletion of [false, true]) {
    const [anna, boris] = [text.open(), text.open()];
    const type = (user: TextUser, letters: string) => act(user, () => typeText(letters));
    boris.run(() => boris.editor.select("ghi|jkl"));
    type(boris, "AB");
    if (isOwnDeletion) {
      act(boris, () => {
        boris.editor.select("AB[jk]l");
        deleteBackward();
      });
      anna.run(() => anna.editor.select("ghi|jkl"));
      type(anna, "XY");
    } else {
      act(anna, () => {
        anna.editor.selectAt(0, anna.text.length - 1);
        deleteBackward();
      });
      await text.meet(anna, boris);
    }
    type(boris, "CD");
    await text.meet(boris, anna);
    if (!isOwnDeletion) anna.undoAll();
    await text.meet(anna, boris);
    read.push(...[anna, boris].map((user) => user.text.split("¶")[1]!));
    for (const user of [anna, boris]) user.close();
    text.forget();
  }
  return read;
}
