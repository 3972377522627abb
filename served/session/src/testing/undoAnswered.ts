import { EventCommandManager } from "@zorvy/document-crdt";
import { commandManager } from "@zorvy/document-editor/editing";
import {
  addComment,
  answerComment,
  commentStore,
  randomCommands,
  settleSelection,
  textToComment,
  typeText,
} from "@zorvy/document-editor/testing";
import { Dice } from "@zorvy/utils/testing";
import { savedIn } from "./commentWhileDeleted.ts";
import type { SharedText } from "./SharedText.ts";

const discuss = () => randomCommands.answerRevisionGroup!.run(new Dice(1));

type Thread = readonly [selection: string, begin: () => unknown, answer: () => unknown, kept: string];

/** How one begins a thread, and the other answers, and what is saved then: the text that it is about, and how many comments. */
export const answeredThreads: Readonly<Record<string, Thread>> = {
  comment: [
    "h[ij]k",
    () => addComment(textToComment(), "Y"),
    () => answerComment(commentStore.threads[0]!, "Z"),
    "abcdef¶gXh{ij}kl 2",
  ],
  "word about a tracked change": ["", discuss, discuss, "abcdef 3"],
};

/**
 * Returns who is told that a thread stays which its author undoes, as the other has answered, and what both save then, and once he has undone his
 * answer. The author may know this before. Both have accepted a word, which leaves its paragraph in parts that the next command joins.
 */
export async function undoAnswered(text: SharedText, [selection, begin, answer]: Thread, isKnown: boolean) {
  const users = { Anna: text.open(), Boris: text.open() };
  const { Anna: anna, Boris: boris } = users;
  const meet = () => text.meet(anna, boris);
  const seen: string[] = [];
  const look = async () => {
    await meet();
    for (const user of [anna, boris]) {
      const count = user.run(() => [...user.editor.document.comments.collection].length);
      seen.push(`${savedIn(user)} ${count}`);
    }
  };
  for (const [name, user] of Object.entries(users))
    user.run(() => commandManager.as(EventCommandManager).news.keptComment(() => seen.push(name)));
  anna.edit("g|h", () => typeText("X"));
  anna.edit("m|n", () => typeText("W"));
  await meet();
  for (const user of [anna, boris]) user.edit("[X]", () => settleSelection("accept"));
  await meet();
  anna.edit(selection, begin, false);
  await meet();
  boris.edit("", answer, false);
  if (isKnown) await meet();
  anna.run(() => commandManager.undo());
  await look();
  boris.run(() => commandManager.undo());
  await look();
  for (const user of [anna, boris]) user.close();
  text.forget();
  return seen;
}
