import { EventCommandManager, type Overruling } from "@zorvy/document-crdt";
import { commandManager, editorSelection } from "@zorvy/document-editor/editing";
import {
  cutToMove,
  deleteBackward,
  pasteMoved,
  removeSelectedTableRows,
  settleAllRevisions,
  settleSelection,
  typeText,
} from "@zorvy/document-editor/testing";
import type { SharedText, TextUser } from "./SharedText.ts";

/**
 * Where Anna types "XY", or "X" before that elsewhere, while Boris deletes or cuts out something, or undoes that he has written "VW", and which words
 * she is told to be alone then. With "undo later" he knows hers, and with "undo paste" he takes back that he has put their text at the top.
 */
export const leftAlone: readonly (readonly [written: string, deleted: string, told: string])[] = [
  ["gh|i", "[ghijkl¶]", "XY"],
  ["gh[i]j", "[ghijkl]", "XY"],
  ["s|t", "row", "XY"],
  ["[st]", "row", "XY"],
  ["gh[i]j & [st]", "[ghijkl¶]", "X"],
  ["gh|i", "g[hijk]l", "XY"],
  ["gh[i]j", "g[hijk]l", "XY"],
  ["g|h", "g[hijk]l", ""],
  ["i|j", "g[h]i & k[l]", ""],
  ["gh|i", "[abcdef¶]", ""],
  ["ghijkl|", "ghijkl|", ""],
  ["[ghijkl]", "[abcdef¶]", ""],
  ["gh|i", "cut g[hijk]l", "XY"],
  ["h[i]j", "cut abc[def¶ghijk]l", "XY"],
  ["gh|i", "cut [ghijkl¶]", "XY"],
  ["g|h", "cut g[hijk]l", ""],
  ["ijk|l", "cut g[hijk]l", ""],
  ["V|W", "undo", "XY"],
  ["V|W", "undo later", "XY"],
  ["W|", "undo", ""],
  ["gh|i", "undo paste g[hijk]l", "XY"],
];

/** Returns what she is told when hers is the first edit at the server, and when his is. */
export async function leaveAlone(text: SharedText, written: string, deleted: string): Promise<string[]> {
  const told: string[] = [];
  for (const isFirst of [true, false]) {
    const [anna, boris] = [text.open(), text.open()];
    const manager = () => commandManager.as(EventCommandManager);
    let bringBack!: ReturnType<typeof cutToMove>;
    let isTold = false;
    anna.run(() => manager().news.leftAlone(() => (isTold = true)));
    // He knows that these are her words, too.
    for (const typed of ["ghijkl", "uv"]) anna.edit(`[${typed}]`, () => typeText(typed), false);
    await text.meet(anna, boris);
    const isUndone = deleted.startsWith("undo");
    if (isUndone) {
      boris.run(() => boris.editor.select("ghijkl|"));
      for (const letter of "VW") {
        boris.run(() => typeText(letter));
        await text.meet(anna, boris);
      }
    }
    const replaceAll = () => {
      for (const place of written.split(" & ")) {
        anna.editor.select(place);
        typeText("X");
      }
    };
    anna.edit("", () => commandManager.change({ actionName: "replaceAll" }, replaceAll), false);
    anna.edit("", () => typeText("Y"), false);
    if (deleted === "undo later") await text.meet(anna, boris);
    if (deleted.startsWith("undo paste ")) {
      boris.edit(deleted.slice("undo paste ".length), () => (bringBack = cutToMove(editorSelection.ranges)), false);
      boris.edit("|abc", () => pasteMoved(bringBack), false);
      await text.meet(anna, boris);
    }
    remove(boris, deleted);
    await (isFirst ? text.meet(anna, boris) : text.meet(boris, anna));
    const words = isTold ? anna.run(() => manager().takeRemainingWords()) : [];
    const say = () => anna.run(() => words.map((some) => some.text).join());
    told.push(say());
    if (told.at(-1)!.endsWith("Y")) {
      anna.edit("", () => typeText("Z"), false);
      if (say() !== `${told.at(-1)}Z`) told.push("tears her word");
      anna.run(() => commandManager.undo());
    }
    anna.run(() => commandManager.undo());
    if (say() !== told.at(-1)!.replace("Y", "")) told.push("names what she has undone");
    boris.run(() => commandManager[isUndone ? "redo" : "undo"]());
    await text.meet(anna, boris);
    if (anna.run(() => words.some(({ range }) => range))) told.push("still alone");
    for (const user of [anna, boris]) user.close();
    text.forget();
  }
  return told;
}

/**
 * What Anna deletes or replaces by "X" in one step, what Boris deletes after that, and which words she is told to be alone when she undoes hers. With
 * "redo" she has undone it before he deletes something, and does it again. With "undo" he takes back what he had written behind her words.
 */
export const returning: readonly (readonly [
  removed: readonly string[],
  written: "" | "X" | "redo",
  deleted: string,
  told: string,
])[] = [
  [["g[hij]k"], "X", "[gXkl¶]", "hij"],
  [["g[hij]k"], "", "[gkl¶]", "hij"],
  [["g[hij]k"], "", "[gkl]", "hij"],
  [["g[hij]k"], "", "g[kl]", ""],
  [["[ghijkl¶]"], "", "[abcdef¶]", ""],
  [["[st]"], "", "row", "st"],
  [["g[hij]k", "[uv]"], "X", "[gXkl¶]", "hij"],
  [["g[hij]k"], "redo", "[ghijkl¶]", "X"],
  [["[ghijkl]"], "redo", "split", ""],
  [["[ghijkl]"], "X", "undo", ""],
];

/** Returns what she is told, and that she is led there until he has undone his deletion. */
export async function bringBackAlone(
  text: SharedText,
  [removed, written, deleted]: (typeof returning)[number],
): Promise<readonly [told: string, isSeen: boolean, isSeenLater: boolean]> {
  const [anna, boris] = [text.open(), text.open()];
  if (deleted === "undo") {
    boris.edit("ghijkl|", () => typeText("Y"), false);
    await text.meet(anna, boris);
  }
  const takeAway = () => {
    for (const pattern of removed) {
      anna.editor.select(pattern);
      if (written) typeText("X");
      else deleteBackward();
    }
  };
  anna.edit("", () => commandManager.change({ actionName: "replaceAll" }, takeAway), false);
  if (written === "redo") anna.run(() => commandManager.undo());
  await text.meet(anna, boris);
  remove(boris, deleted);
  await text.meet(anna, boris);
  const words = anna.run(() => {
    if (written === "redo") commandManager.redo();
    else commandManager.undo();
    return commandManager.as(EventCommandManager).takeRemainingWords();
  });
  const isSeen = () => anna.run(() => words.some(({ range }) => range));
  const wasSeen = isSeen();
  await text.meet(anna, boris);
  boris.run(() => commandManager.undo());
  await text.meet(anna, boris);
  const result = [words.map((some) => some.text).join(), wasSeen, isSeen()] as const;
  for (const user of [anna, boris]) user.close();
  text.forget();
  return result;
}

/** Returns what Anna is told when she has taken back that she moved a paragraph, and Boris what he had written there. */
export async function takeBackMove(text: SharedText): Promise<string> {
  const [anna, boris] = [text.open(), text.open()];
  let paste = () => false;
  const cut = () => {
    const bringBack = cutToMove(editorSelection.ranges);
    paste = () => pasteMoved(bringBack);
  };
  anna.edit("[ghijkl¶]", cut, false);
  anna.edit("|abc", () => paste(), false);
  await text.meet(anna, boris);
  boris.edit("i|j", () => typeText("X"), false);
  await text.meet(anna, boris);
  anna.undoAll();
  await text.meet(anna, boris);
  boris.undoAll();
  await text.meet(anna, boris);
  const words = anna.run(() => commandManager.as(EventCommandManager).takeRemainingWords());
  const told = anna.run(() => words.map((some) => some.text).join());
  for (const user of [anna, boris]) user.close();
  text.forget();
  return told;
}

/**
 * Returns what Anna is told to be alone when Boris rejects the beginning of her sentence while she goes on with that, and whether he is told that it
 * stays, and that this is settled: before and after he has rejected it once more.
 */
export async function rejectWhileWritten(text: SharedText): Promise<readonly [string, ...boolean[]]> {
  const [anna, boris] = [text.open(), text.open()];
  let isTold = false;
  const overrulings: Overruling[] = [];
  boris.run(() => commandManager.as(EventCommandManager).news.overruled((overruling) => overrulings.push(overruling)));
  anna.edit("gh|i", () => typeText(" No"));
  await text.meet(anna, boris);
  anna.run(() => {
    commandManager.as(EventCommandManager).news.leftAlone(() => (isTold = true));
    typeText(" more");
  });
  boris.edit("[gh No]i", () => settleSelection("reject"));
  await text.meet(anna, boris);
  anna.run(() => typeText(" than"));
  const words = isTold ? anna.run(() => commandManager.as(EventCommandManager).takeRemainingWords()) : [];
  const told = anna.run(() => words.map((some) => some.text).join());
  await text.meet(anna, boris);
  const areSettled = () => boris.run(() => overrulings.map(({ isSettled }) => isSettled));
  const settled = areSettled();
  boris.edit("", () => settleAllRevisions("reject"));
  settled.push(...areSettled());
  for (const user of [anna, boris]) user.close();
  text.forget();
  return [told, ...settled];
}

function remove(user: TextUser, deleted: string): void {
  if (deleted === "row") user.edit("u|v", removeSelectedTableRows, false);
  else if (deleted.startsWith("undo")) user.run(() => commandManager.undo());
  else if (deleted === "split") user.edit("ghi|jkl", () => typeText("\n"), false);
  else if (deleted.startsWith("cut ")) user.edit(deleted.slice(4), () => cutToMove(editorSelection.ranges), false);
  else user.edit("", () => commandManager.change({ actionName: "delete" }, () => deleteEach(user, deleted)), false);
}

function deleteEach({ editor }: TextUser, selections: string): void {
  for (const selection of selections.split(" & ")) {
    editor.select(selection);
    deleteBackward();
  }
}
