import { commandManager, editorSelection } from "@zorvy/document-editor/editing";
import {
  addComment,
  answerComment,
  commentStore,
  copyRangesToModelFragment,
  cutRanges,
  moveTextRange,
  pasteFragment,
  settleSelection,
  textToComment,
} from "@zorvy/document-editor/testing";
import { threadOf } from "@zorvy/zizove";
import { savedIn } from "./commentWhileDeleted.ts";
import type { SharedText, TextUser } from "./SharedText.ts";

/**
 * Returns what both see of a thread that one answers while the other cuts out its paragraph and pastes it further in front: where it stands, and
 * what it says. Then the same once the paste is undone, and once the cut is, too. `first` is who comes first at the server.
 */
export async function answerWhileMoved(text: SharedText, first: 0 | 1, isToldOfCut: boolean): Promise<string[]> {
  const users = [text.open(), text.open()] as const;
  const [anna, boris] = users;
  const meet = () => text.meet(users[first], users[1 - first]!);
  anna.edit("g[hi]j", () => addComment(textToComment(), "X"), false);
  await meet();
  boris.edit("", () => answerComment(commentStore.threads[0]!, "Y"), false);
  const fragment = anna.run(() => {
    anna.editor.select("[ghijkl¶]");
    return copyRangesToModelFragment(editorSelection.ranges)!;
  });
  anna.edit("[ghijkl¶]", () => cutRanges(editorSelection.ranges), false);
  if (isToldOfCut) await meet();
  anna.edit("|abcdef", () => pasteFragment(fragment), false);
  const seen: string[] = [];
  const look = async () => {
    await meet();
    for (const user of users) seen.push(`${savedIn(user)} ${wordsIn(user)}`);
  };
  await look();
  for (let step = 0; step < 2; step++) {
    anna.run(() => commandManager.undo());
    await look();
  }
  for (const user of users) user.close();
  text.forget();
  return seen;
}

/**
 * Returns what both see of a thread that one answers while the other moves its paragraph further in front as a tracked change, and what they see once
 * he has answered again and that is settled.
 */
export async function answerWhileProposed(
  text: SharedText,
  isDragged: boolean,
  verdict: "accept" | "reject",
): Promise<string[]> {
  const users = [text.open(), text.open()] as const;
  const [anna, boris] = users;
  anna.edit("g[hi]j", () => addComment(textToComment(), "X"), false);
  await text.meet(...users);
  boris.edit("", () => answerComment(commentStore.threads[0]!, "Y"), false);
  const target = anna.run(() => anna.editor.select("|abcdef") && editorSelection.caret!);
  const copy = anna.run(() => anna.editor.select("[ghijkl¶]") && copyRangesToModelFragment(editorSelection.ranges)!);
  anna.edit("[ghijkl¶]", () =>
    isDragged ? moveTextRange(target, editorSelection.ranges) : cutRanges(editorSelection.ranges),
  );
  if (!isDragged) anna.edit("|abcdef", () => pasteFragment(copy));
  await text.meet(...users);
  const look = () => users.map((user) => `${savedIn(user)} ${wordsIn(user)}`);
  const proposed = look();
  boris.edit("", () => answerComment(commentStore.threads[0]!, "Z"), false);
  await text.meet(...users);
  anna.edit("", () => {
    anna.editor.selectAt(0, anna.editor.plainText.length - 1);
    settleSelection(verdict);
  });
  await text.meet(...users);
  const seen = [...proposed, ...look()];
  for (const user of users) user.close();
  text.forget();
  return seen;
}

function wordsIn(user: TextUser): string {
  return user.run(() => commentStore.threads.flatMap(threadOf).map((comment) => comment.text.trim())).join();
}
