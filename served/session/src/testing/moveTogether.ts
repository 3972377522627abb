import { commandManager, editorSelection } from "@zorvy/document-editor/editing";
import { cutToMove, moveTextRange, pasteMoved, settleAllRevisions, typeText } from "@zorvy/document-editor/testing";
import type { SharedText, TextUser } from "./SharedText.ts";

const verdicts = { accept: "accept", reject: "reject", undo: "accept" } as const;

/**
 * What one moves as a tracked change, and where to, while the other moves less of the same text, or what is beside it. What is there once all is
 * accepted, and once it is after the first has undone his move.
 */
export const movedTogether: readonly (readonly [
  words: string,
  place: string,
  otherWords: string,
  otherPlace: string,
  accepted: string,
  undone: string,
])[] = [
  ["[ghijkl¶]", "|abcdef", "g[hi]jkl", "|mnopqr", "ghijkl¶abcdef¶mnopqr", "abcdef¶gjkl¶himnopqr"],
  ["g[hijk]l", "|abcdef", "ghi[jkl]", "mnopqr|", "hijkabcdef¶gl¶mnopqr", "abcdef¶ghi¶mnopqrjkl"],
  ["gh[ijkl¶mno]pqr", "|abcdef", "[mnopqr¶]", "|ghijkl", "ijkl¶mnoabcdef¶ghpqr", "abcdef¶mnopqr¶ghijkl"],
  ["[ghijkl¶]", "|abcdef", "[mnopqr¶]", "abc|def", "ghijkl¶abcmnopqr¶def", "abcmnopqr¶def¶ghijkl"],
  ["ghi[jkl¶]", "|abcdef", "g[hi]jkl", "|mnopqr", "jkl¶abcdef¶ghimnopqr", "abcdef¶gjkl¶himnopqr"],
];

/** Returns what both read once all is accepted, once all is rejected, and once it is accepted after the first has undone his move. */
export async function moveTogether(
  text: SharedText,
  [words, place, otherWords, otherPlace]: (typeof movedTogether)[number],
): Promise<string[]> {
  const read: string[] = [];
  for (const end of ["accept", "reject", "undo"] as const) {
    const users = [text.open(), text.open()] as const;
    move(users[0], words, place);
    move(users[1], otherWords, otherPlace);
    await text.meet(...users);
    if (end === "undo") users[0].run(() => commandManager.undo());
    await text.meet(...users);
    read.push(...finish(text, users, verdicts[end]));
  }
  return read;
}

/** How one settles his move of two letters, and what is there once all is rejected, as the other has moved their paragraph. */
export const settledMoves = [
  ["accept", "abcdef¶gjkl¶himnopqr"],
  ["reject", "abcdef¶ghijkl¶mnopqr"],
] as const;

/** Returns what both read when he hears of the other move only afterwards, and when that was undone, and is done again afterwards. */
export async function moveWhatIsSettled(text: SharedText, verdict: "accept" | "reject"): Promise<string[]> {
  const read: string[] = [];
  for (const isUndone of [false, true]) {
    const users = [text.open(), text.open()] as const;
    move(users[0], "[ghijkl¶]", "|abcdef");
    move(users[1], "g[hi]jkl", "|mnopqr");
    if (isUndone) {
      await text.meet(...users);
      users[0].undoAll();
      await text.meet(...users);
    }
    users[1].edit("", () => settleAllRevisions(verdict));
    await text.meet(...users);
    if (isUndone) users[0].run(() => commandManager.redo());
    await text.meet(...users);
    read.push(...finish(text, users, "reject"));
  }
  return read;
}

/** Returns what both read when one moves a new paragraph to the top while the other rejects it, and what is left is rejected, too. */
export async function moveWhatIsRejected(text: SharedText): Promise<string[]> {
  const read: string[] = [];
  for (const first of [0, 1] as const) {
    const users = [text.open(), text.open()] as const;
    users[0].edit("ghijkl|", () => typeText("\nnew"));
    await text.meet(...users);
    move(users[0], "[new¶]", "|abcdef");
    users[1].edit("", () => settleAllRevisions("reject"));
    await text.meet(users[first], users[1 - first]!);
    read.push(...finish(text, users, "reject"));
  }
  return read;
}

/** How one moves words with a line break as a tracked change, and what is there once the other has settled that. */
export const undoneMoves: readonly (readonly [
  way: "drag" | "paste",
  verdict: "accept" | "reject",
  words: string,
  settled: string,
])[] = (["drag", "paste"] as const).flatMap(
  (way) =>
    [
      [way, "accept", "[abcdef¶ghi↵jkl¶]", "mnoabcdef¶ghi↵jkl¶pqr"],
      [way, "reject", "[abcdef¶ghi↵jkl¶]", "abcdef¶ghi↵jkl¶mnopqr"],
      [way, "accept", "abc[def¶ghi↵j]kl", "abckl¶mnodef¶ghi↵jpqr"],
      [way, "reject", "abc[def¶ghi↵j]kl", "abcdef¶ghi↵jkl¶mnopqr"],
    ] as const,
);

/** Returns what both read when he undoes it, knowing of the verdict or not, and once he has done it again, and undone that. */
export async function undoWhileSettled(
  text: SharedText,
  [way, verdict, words]: (typeof undoneMoves)[number],
  isKnown: boolean,
): Promise<string[]> {
  const users = [text.open(), text.open()] as const;
  const [anna, boris] = users;
  const place = "mno|pqr";
  anna.edit("ghi|jkl", () => typeText("\v"), false);
  if (way === "drag") move(anna, words, place);
  else {
    let bringBack!: ReturnType<typeof cutToMove>;
    anna.edit(words, () => (bringBack = cutToMove(editorSelection.ranges)));
    anna.edit(place, () => pasteMoved(bringBack));
  }
  await text.meet(...users);
  boris.edit("", () => settleAllRevisions(verdict));
  if (isKnown) await text.meet(...users);
  const read: string[] = [];
  for (const turn of ["undo", "redo", "undo"] as const) {
    for (const _ of way === "drag" ? [0] : [0, 1]) anna.run(() => commandManager[turn]());
    await text.meet(...users);
    read.push(...users.map((user) => user.text.replace(/¶st.*/, "")));
  }
  for (const user of users) user.close();
  text.forget();
  return read;
}

function move(user: TextUser, words: string, place: string): void {
  const target = user.run(() => user.editor.select(place) && editorSelection.caret!);
  user.edit(words, () => moveTextRange(target, editorSelection.ranges));
}

function finish(text: SharedText, users: readonly TextUser[], verdict: "accept" | "reject"): string[] {
  const read = users.map((user) => {
    user.run(() => settleAllRevisions(verdict));
    return user.text.replace(/¶st.*/, "");
  });
  for (const user of users) user.close();
  text.forget();
  return read;
}
