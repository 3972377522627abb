import { EventCommandManager } from "@zorvy/document-crdt";
import { commandManager } from "@zorvy/document-editor/editing";
import {
  addComment,
  answerComment,
  commentStore,
  settleSelection,
  textToComment,
  typeText,
} from "@zorvy/document-editor/testing";
import { savedIn } from "./commentWhileDeleted.ts";
import type { SharedText } from "./SharedText.ts";

/**
 * Returns where both save a comment that its author undoes, though the other has answered it, and who is told of that. The author may know the
 * answer by then. Both have accepted a word before, which leaves its paragraph in parts that the next command joins.
 */
export async function undoAnswered(text: SharedText, isKnown: boolean): Promise<string[]> {
  const users = { Anna: text.open(), Boris: text.open() };
  const { Anna: anna, Boris: boris } = users;
  const meet = () => text.meet(anna, boris);
  const told: string[] = [];
  for (const [name, user] of Object.entries(users))
    user.run(() => commandManager.as(EventCommandManager).news.keptComment(() => told.push(name)));
  anna.edit("g|h", () => typeText("X"));
  await meet();
  for (const user of [anna, boris]) user.edit("[X]", () => settleSelection("accept"));
  await meet();
  anna.edit("h[ij]k", () => addComment(textToComment(), "Y"), false);
  await meet();
  boris.edit("", () => answerComment(commentStore.threads[0]!, "Z"), false);
  if (isKnown) await meet();
  anna.run(() => commandManager.undo());
  await meet();
  const seen = [anna, boris].map(savedIn);
  for (const user of [anna, boris]) user.close();
  text.forget();
  return [...seen, ...told];
}
