import { commandManager, editorSelection } from "@zorvy/document-editor/editing";
import {
  cutToMove,
  moveTextRange,
  pasteMoved,
  selectedRect,
  selectRect,
  settleAllRevisions,
  typeText,
} from "@zorvy/document-editor/testing";
import { localSession } from "@zorvy/editor-shared";
import type { SharedText } from "./SharedText.ts";

/** What one writes into words, and what is there once the other has moved these to the top, undone the paste, and undone the cut. */
export const writtenIntoMoved = [
  ["g[hij]kl", "h[i]j", "4", ["h4jabcdef¶gkl", "abcdef¶g4kl", "abcdef¶gh4jkl"]],
  ["gh[ijkl¶mno]pqr", "k[l]¶", "4", ["ijk4¶mnoabcdef¶ghpqr", "abcdef¶gh4pqr", "abcdef¶ghijk4"]],
  ["[ghijkl¶]", "g[hi]jkl", "45", ["g45jkl¶abcdef", "abcdef¶45", "abcdef¶g45jkl"]],
  ["[ghijkl¶]", "jkl|", "!", ["ghijkl!¶abcdef", "abcdef¶!", "abcdef¶ghijkl!"]],
  ["[ghijkl¶]", "|ghi", "7", ["7ghijkl¶abcdef", "abcdef¶7", "abcdef¶7ghijkl"]],
  ["[ghijkl¶]", "ghi|jkl", "\n", ["ghi¶jkl¶abcdef", "abcdef", "abcdef¶ghi¶jkl"]],
  ["[ghijkl¶]", "[ghijkl]", "8", ["8¶abcdef", "abcdef¶8", "abcdef¶8"]],
] as const;

const hearings = ["of nothing", "of the cut", "of both"] as const;

/**
 * Returns which texts users see while one cuts out words and pastes them further in front, and undoes both, and the other writes there,
 * whatever he has heard by then, and whoever comes first at the server.
 */
export async function writeWhileMoved(
  text: SharedText,
  moved: string,
  place: string,
  typed: string,
): Promise<string[][]> {
  const courses: string[][] = [];
  for (const heard of hearings) {
    for (const first of [0, 1] as const)
      courses.push(await moveOnce(text, moved, () => typeText(typed), place, heard, first));
  }
  return courses;
}

async function moveOnce(
  text: SharedText,
  moved: string,
  write: () => void,
  place: string,
  heard: (typeof hearings)[number],
  first: 0 | 1,
): Promise<string[]> {
  const users = [text.open(), text.open()] as const;
  const [anna, boris] = users;
  const meet = () => text.meet(users[first], users[1 - first]!);
  if (heard !== "of both") boris.edit(place, write, false);
  let bringBack!: ReturnType<typeof cutToMove>;
  anna.edit(moved, () => (bringBack = cutToMove(editorSelection.ranges)), false);
  if (heard === "of the cut") await meet();
  anna.edit("|abcdef", () => pasteMoved(bringBack), false);
  await meet();
  if (heard === "of both") boris.edit(place, write, false);
  const seen: string[] = [];
  const look = async () => {
    await meet();
    seen.push(...new Set(users.map((user) => user.text.replace(/(¶mnopqr)?¶st.*/, ""))));
  };
  await look();
  for (const way of ["undo", "undo", "redo", "redo"] as const) {
    anna.run(() => commandManager[way]());
    await look();
  }
  for (const user of users) user.close();
  text.forget();
  return seen;
}

/** What is cut out, and what is there once somebody has written "XY" in its place, and it was moved behind "st". Amid that, only a copy can be pasted. */
export const writtenAtCut = [
  ["ghijkl[¶mnopqr]", "ghijklXY¶st¶mnopqr"],
  ["ghij[kl¶mnopqr]", "ghijXY¶stkl¶mnopqr"],
  ["gh[ijk]l", "ghXYl¶mnopqr¶stijk"],
  ["gh[ijkl¶mnop]qr", "ghXYqr¶st"],
] as const;

/** Returns what is there when the one who has cut it writes, and when another does who knows of the cut. */
export async function writeAtCut(text: SharedText, cut: string): Promise<string[]> {
  const read: string[] = [];
  for (const writer of [0, 1] as const) {
    const users = [text.open(), text.open()] as const;
    const [anna] = users;
    let bringBack!: ReturnType<typeof cutToMove>;
    anna.edit(cut, () => (bringBack = cutToMove(editorSelection.ranges)), false);
    await text.meet(...users);
    users[writer].edit(cut.replace(/\[.*\]/, "|"), () => typeText("XY"), false);
    await text.meet(...users);
    anna.edit("st|", () => pasteMoved(bringBack), false);
    await text.meet(...users);
    read.push(...users.map((user) => user.text.replace(/^abcdef¶|¶uv¶.*/g, "")));
    for (const user of users) user.close();
    text.forget();
  }
  return read;
}

/**
 * Returns what both read when one types into a paragraph or a row, undoes that and types something else, while the other cuts that out and pastes it
 * further in front. He hears of the cut before the last of these letters, or behind it.
 */
export async function writeAnewWhileMoved(text: SharedText, isRow: boolean): Promise<string[]> {
  const read: string[] = [];
  const [place, beside, target] = isRow ? ["w|x", "y|z", "s|t"] : ["ghi|jkl", "[ghijkl¶]", "|abcdef"];
  for (const isEarly of [true, false]) {
    const users = [text.open(), text.open()] as const;
    const [anna, boris] = users;
    let bringBack!: ReturnType<typeof cutToMove>;
    const cut = () => {
      if (isRow) selectRect({ ...selectedRect()!, columns: [0, Infinity] });
      bringBack = cutToMove(editorSelection.ranges);
    };
    boris.run(() => boris.editor.select(place));
    boris.run(() => typeText("A"));
    anna.edit(beside, cut, false);
    if (isEarly) await text.meet(...users);
    boris.run(() => typeText("B"));
    await text.meet(...users);
    boris.run(() => commandManager.undo());
    boris.run(() => typeText("X"));
    anna.edit(target, () => pasteMoved(bringBack), false);
    await text.meet(...users);
    boris.run(() => typeText("Y"));
    await text.meet(...users);
    read.push(...users.map((user) => user.text));
    for (const user of users) user.close();
    text.forget();
  }
  return read;
}

/** What one writes into words that the other moves further in front as a tracked change, and what is there once all is accepted. */
export const proposedInMoved = [
  ["[ghijkl¶]", "gh|i", "gh45ijkl¶abcdef¶mnopqr"],
  ["[ghijkl¶]", "g[hi]j", "g45jkl¶abcdef¶mnopqr"],
  ["g[hijk]l", "hi|j", "hi45jkabcdef¶gl¶mnopqr"],
  ["gh[ijkl¶mno]pqr", "jkl|", "ijkl45¶mnoabcdef¶ghpqr"],
] as const;

/**
 * Returns what the text says once all is accepted, or else rejected, when the words are dragged, when they are cut out and pasted, and when that is done
 * at the end. The other one has begun to write before he hears of that, and goes on.
 */
export async function proposeWhileMoved(text: SharedText, moved: string, place: string): Promise<string[][]> {
  const read: string[][] = [];
  for (const way of ["drag", "paste", "paste later"]) {
    const users = [text.open(), text.open()] as const;
    const [anna, boris] = users;
    let paste = () => {};
    boris.run(() => {
      localSession.userName = "Boris";
    });
    boris.edit(place, () => typeText("4"));
    if (way === "drag") {
      const target = anna.run(() => anna.editor.select("|abcdef") && editorSelection.caret!);
      anna.edit(moved, () => moveTextRange(target, editorSelection.ranges));
    } else {
      let bringBack!: ReturnType<typeof cutToMove>;
      anna.edit(moved, () => (bringBack = cutToMove(editorSelection.ranges)));
      paste = () => anna.edit("|abcdef", () => pasteMoved(bringBack));
    }
    if (way === "paste") paste();
    await text.meet(...users);
    boris.edit("", () => typeText("5"));
    await text.meet(...users);
    if (way === "paste later") paste();
    await text.meet(...users);
    const settled = (["accept", "reject"] as const).map((verdict, index) => {
      users[index]!.run(() => settleAllRevisions(verdict));
      return users[index]!.text.replace(/¶st.*/, "");
    });
    read.push(settled);
    for (const user of users) user.close();
    text.forget();
  }
  return read;
}
