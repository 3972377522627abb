import { commandManager } from "@zorvy/document-editor/editing";
import {
  addComment,
  answerComment,
  commentStore,
  deleteBackward,
  mergeCells,
  randomCommands,
  removeSelectedTableRows,
  selectedRect,
  selectRect,
  settleSelection,
  TestEditor,
  textToComment,
  typeText,
} from "@zorvy/document-editor/testing";
import { createZone } from "@zorvy/signals";
import { Dice } from "@zorvy/utils/testing";
import { type DocumentNode, nodesBetween, ParagraphGlyphIdentity, TextIdentity } from "@zorvy/zizove";
import type { SharedText, TextUser } from "./SharedText.ts";

type Course = readonly [kind: "comment" | "answer", commented: string, deleted: string, gone: string, back: string];

/**
 * What one comments or answers and the other deletes meanwhile, and what the comment is about then, and once that is undone. Where nothing is
 * named, the other deletes the comment.
 */
export const commentedTexts: readonly Course[] = [
  ["comment", "g[hi]j", "g[hi]j", "abcdef¶g{}jkl", "abcdef¶g{hi}jkl"],
  ["comment", "g[hi]j", "[ghijkl¶]", "abcdef¶{}mnopqr", "abcdef¶g{hi}jkl"],
  ["comment", "g[hi]j", "ab[cdef¶ghijkl¶mn]o", "ab{}opqr", "abcdef¶g{hi}jkl"],
  ["comment", "gh[ijkl¶mn]o", "[ghijkl¶]", "abcdef¶{mn}opqr", "abcdef¶gh{ijkl¶mn}opqr"],
  ["comment", "gh[ijkl¶mn]o", "[mnopqr¶]", "abcdef¶gh{ijkl}", "abcdef¶gh{ijkl¶mn}opqr"],
  ["answer", "g[hi]j", "", "abcdef¶g{hi}jkl", "abcdef¶g{hi}jkl"],
  ["answer", "g[hi]j", "g[hij]k", "abcdef¶g{}kl", "abcdef¶g{hi}jkl"],
  ["answer", "g[hi]j", "[ghijkl¶]", "abcdef¶{}mnopqr", "abcdef¶g{hi}jkl"],
];

/** Returns where both save the comment then, first and last. */
export async function commentWhileDeleted(text: SharedText, [kind, commented, deleted]: Course): Promise<string[]> {
  const users = [text.open(), text.open()] as const;
  const [anna, boris] = users;
  const comment = () => addComment(textToComment(), "X");
  if (kind === "answer") {
    anna.edit(commented, comment, false);
    await text.meet(...users);
    boris.edit("", () => answerComment(commentStore.threads[0]!, "Y"), false);
  } else boris.edit(commented, comment, false);
  anna.edit(deleted, () => (deleted ? deleteBackward() : randomCommands.commentDelete!.run(new Dice(1))), false);
  const seen: string[] = [];
  const look = async () => {
    await text.meet(...users);
    for (const user of users) seen.push(savedIn(user));
  };
  await look();
  anna.run(() => commandManager.undo());
  await look();
  for (const user of users) user.close();
  text.forget();
  return seen;
}

/**
 * Where each saves a comment on new words that one accepts while the other rejects them, and once the one, and then the other, has undone that, and
 * both have done it again.
 */
export async function settleCommented(text: SharedText, accepting: 0 | 1): Promise<string[]> {
  const users = [text.open(), text.open()] as const;
  const seen: string[] = [];
  const look = async () => {
    await text.meet(...users);
    seen.push(...new Set(users.map(savedIn)));
  };
  users[0].edit("abc|def", () => typeText("XY"));
  users[0].edit("[XY]", () => addComment(textToComment(), "Z"));
  await text.meet(...users);
  for (const user of users) user.edit("[XY]", () => settleSelection(user === users[accepting] ? "accept" : "reject"));
  await look();
  for (const user of [users[accepting], users[1 - accepting]!]) {
    user.run(() => commandManager.undo());
    await look();
  }
  for (const user of users) user.run(() => commandManager.redo());
  await look();
  for (const user of users) user.close();
  text.forget();
  return seen;
}

/** Where both save a comment that one answers while the other deletes its row. The cells of the row above are merged. */
export async function answerInDeletedRow(text: SharedText): Promise<string[]> {
  const users = [text.open(), text.open()] as const;
  const [anna, boris] = users;
  const mergeRow = () => {
    selectRect({ table: selectedRect()!.table, rows: [0, 0], columns: [0, 1] });
    mergeCells();
  };
  anna.edit("s|t", mergeRow, false);
  anna.edit("[wx]", () => addComment(textToComment(), "X"), false);
  await text.meet(...users);
  boris.edit("", () => answerComment(commentStore.threads[0]!, "Y"), false);
  anna.edit("w|x", removeSelectedTableRows, false);
  await text.meet(...users);
  const seen = users.map(savedIn);
  for (const user of users) user.close();
  text.forget();
  return seen;
}

/** The text with what its comments are about in braces, as a user would save it. */
export function savedIn(user: TextUser): string {
  const saved = user.run(() => user.editor.save());
  const zone = createZone();
  const text = zone.isolate(() => commentedIn(new TestEditor(saved).document));
  zone.destroy();
  return text;
}

/** The text up to the end of the paragraph in which the last comment ends, with what each is about in braces. */
function commentedIn({ head, tail }: DocumentNode): string {
  const starts = new Set(commentStore.threads.map(({ range }) => range));
  const ends = new Set([...starts].map((range) => range?.end));
  let text = "";
  for (const node of nodesBetween(head!, tail!)) {
    if (TextIdentity.is(node)) text += node.value;
    if (ParagraphGlyphIdentity.is(node)) text += "¶";
    if (starts.has(node as never)) text += "{";
    if (ends.has(node as never)) text += "}";
  }
  return text.slice(0, text.indexOf("¶", text.indexOf("}")));
}
