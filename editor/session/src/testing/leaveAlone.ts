import { EventCommandManager } from "@zorvy/document-crdt";
import { commandManager } from "@zorvy/document-editor/editing";
import { deleteBackward, removeSelectedTableRows, typeText } from "@zorvy/document-editor/testing";
import type { SharedText } from "./SharedText.ts";

/** Where Anna types "XY" while Boris deletes something, and which words she is told to be alone then. */
export const leftAlone: readonly (readonly [written: string, deleted: string, told: string])[] = [
  ["gh|i", "[ghijkl¶]", "XY"],
  ["gh[i]j", "[ghijkl]", "XY"],
  ["s|t", "row", "XY"],
  ["[st]", "row", "XY"],
  ["gh|i", "g[hijkl]", ""],
  ["gh|i", "[abcdef¶]", ""],
  ["ghijkl|", "ghijkl|", ""],
  ["[ghijkl]", "[abcdef¶]", ""],
];

/** Returns what she is told when hers is the first edit at the server, and when his is. */
export async function leaveAlone(text: SharedText, written: string, deleted: string): Promise<string[]> {
  const told: string[] = [];
  for (const isFirst of [true, false]) {
    const [anna, boris] = [text.open(), text.open()];
    const manager = () => commandManager.as(EventCommandManager);
    let isTold = false;
    anna.run(() => manager().news.leftAlone(() => (isTold = true)));
    // He knows that these are her words, too.
    for (const typed of ["ghijkl", "uv"]) anna.edit(`[${typed}]`, () => typeText(typed), false);
    await text.meet(anna, boris);
    anna.edit(written, () => typeText("X"), false);
    anna.edit("", () => typeText("Y"), false);
    if (deleted === "row") boris.edit("u|v", removeSelectedTableRows, false);
    else boris.edit(deleted, deleteBackward, false);
    await (isFirst ? text.meet(anna, boris) : text.meet(boris, anna));
    told.push(isTold ? anna.run(() => manager().takeLoneWords().join()) : "");
    for (const user of [anna, boris]) user.close();
    text.forget();
  }
  return told;
}

/** Returns what Anna is told when she undoes her correction of a word, after Boris has deleted all around it. */
export async function undoAlone(text: SharedText): Promise<string> {
  const [anna, boris] = [text.open(), text.open()];
  anna.edit("g[hij]k", () => typeText("X"), false);
  await text.meet(anna, boris);
  boris.edit("[gXkl¶]", deleteBackward, false);
  await text.meet(anna, boris);
  const told = anna.run(() => {
    commandManager.undo();
    return commandManager.as(EventCommandManager).takeLoneWords().join();
  });
  for (const user of [anna, boris]) user.close();
  text.forget();
  return told;
}
