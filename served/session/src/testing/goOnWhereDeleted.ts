import { EventCommandManager } from "@zorvy/document-crdt";
import { commandManager } from "@zorvy/document-editor/editing";
import {
  deleteBackward,
  pasteText,
  removeSelectedTableRows,
  settleAllRevisions,
  typeText,
} from "@zorvy/document-editor/testing";
import type { SharedText } from "./SharedText.ts";

/**
 * What Anna has selected when Boris deletes the paragraph or row, what she types without going elsewhere, pastes if it is longer, or deletes with
 * nothing, and what both read: then, and once he has undone his deletion.
 */
export const typedWhereDeleted: readonly (readonly [
  selection: string,
  typed: string,
  read: string,
  readLater: string,
])[] = [
  ["ghi|jkl", "XY", "abcdef¶XY¶mnopqr¶st¶uv¶wx¶yz¶¶", "abcdef¶XY¶ghijkl¶mnopqr¶st¶uv¶wx¶yz¶¶"],
  ["ghi|jkl", "PASTED", "abcdef¶PASTED¶mnopqr¶st¶uv¶wx¶yz¶¶", "abcdef¶PASTED¶ghijkl¶mnopqr¶st¶uv¶wx¶yz¶¶"],
  ["ghijkl|¶", "X", "abcdef¶X¶mnopqr¶st¶uv¶wx¶yz¶¶", "abcdef¶X¶ghijkl¶mnopqr¶st¶uv¶wx¶yz¶¶"],
  ["[ghijkl¶]", "X", "abcdef¶X¶mnopqr¶st¶uv¶wx¶yz¶¶", "abcdef¶X¶ghijkl¶mnopqr¶st¶uv¶wx¶yz¶¶"],
  ["ghi|jkl", "", "abcdef¶mnopqr¶st¶uv¶wx¶yz¶¶", "abcdef¶ghijkl¶mnopqr¶st¶uv¶wx¶yz¶¶"],
  ["[ghijkl¶]", "", "abcdef¶mnopqr¶st¶uv¶wx¶yz¶¶", "abcdef¶ghijkl¶mnopqr¶st¶uv¶wx¶yz¶¶"],
  ["w|x", "X", "abcdef¶ghijkl¶mnopqr¶st¶uv¶X¶¶¶", "abcdef¶ghijkl¶mnopqr¶st¶uv¶wXx¶yz¶¶"],
];

/**
 * Returns which words Anna is told to be alone, and what they read. With `isLate` she is told, as in a window, some time later, when he has already
 * undone his deletion.
 */
export async function goOnWhereDeleted(
  text: SharedText,
  selection: string,
  typed: string,
  isLate: boolean,
): Promise<string[]> {
  const [anna, boris] = [text.open(), text.open()];
  const manager = () => commandManager.as(EventCommandManager);
  let isTold = false;
  anna.run(() => {
    anna.editor.select(selection);
    manager().news.leftAlone(() => (isTold = true));
  });
  if (selection === "w|x") boris.edit("y|z", removeSelectedTableRows, false);
  else boris.edit("[ghijkl¶]", deleteBackward, false);
  await text.meet(anna, boris);
  if (typed.length > 2) anna.edit("", () => pasteText(typed), false);
  else for (const letter of typed) anna.edit("", () => typeText(letter), false);
  if (!typed) anna.edit("", deleteBackward, false);
  const take = () => (isTold ? anna.run(() => manager().takeRemainingWords()) : []);
  const early = isLate ? [] : take();
  const told = early.map((words) => words.text);
  const read: string[] = [];
  const look = async () => {
    await text.meet(anna, boris);
    read.push(...new Set([anna, boris].map((user) => user.text)));
  };
  await look();
  boris.run(() => commandManager.undo());
  await look();
  if (early.some(({ range }) => range)) told.push("still alone");
  if (isLate) told.push(...take().map((words) => words.text));
  for (const user of [anna, boris]) user.close();
  text.forget();
  return [told.join(), ...read];
}

/** What Boris proposes, and where he goes on with what then, and what both read once Anna has rejected what she knows of it. */
export const writtenIntoRejected: readonly (readonly [
  place: string,
  proposed: string,
  next: string,
  typed: string,
  read: string,
  readLate: string,
])[] = [
  ["ghijkl|", "\nAB.", "", " CD.", "ghijkl¶ CD.", "ghijkl¶AB. CD."],
  ["ghijkl|", "\nAB.", "A|B", " CD.", "ghijkl¶ CD.", "ghijkl¶ CD."],
  ["ghijkl|", "\nAB", "", " CD.", "ghijkl¶AB CD.", "ghijkl¶AB CD."],
  ["ghijkl|", "\n", "", "CD.", "ghijkl¶CD.", "ghijkl¶CD."],
  ["|ghijkl", "AB.\n", "AB.|", " CD.", " CD.¶ghijkl", " CD.¶ghijkl"],
  // The halves of a paragraph belong together.
  ["ghi|jkl", "\nAB.", "", " CD.", "ghi CD.jkl", "ghiAB. CD.jkl"],
];

/** Lets Boris go on before he hears of that, or else right after. Returns what both read, and what they do once he has undone all. */
export async function goOnInRejected(
  text: SharedText,
  [place, proposed, next, typed]: (typeof writtenIntoRejected)[number],
  isLate: boolean,
): Promise<string[]> {
  const users = [text.open(), text.open()] as const;
  const [anna, boris] = users;
  const read: string[] = [];
  const look = async () => {
    await text.meet(...users);
    read.push(...users.map((user) => user.text.replace(/^abcdef¶|¶mnopqr.*/g, "")));
  };
  const goOn = () => {
    for (const letter of typed) boris.edit("", () => typeText(letter));
  };
  boris.edit(place, () => typeText(proposed));
  await text.meet(...users);
  if (next) boris.run(() => boris.editor.select(next));
  if (!isLate) goOn();
  anna.edit("", () => settleAllRevisions("reject"));
  await text.meet(...users);
  if (isLate) goOn();
  await look();
  boris.undoAll();
  await look();
  for (const user of users) user.close();
  text.forget();
  return read;
}
