import { commandManager } from "@zorvy/document-editor/editing";
import {
  answerComment,
  commentStore,
  deleteBackward,
  insertLink,
  randomCommands,
  typeText,
} from "@zorvy/document-editor/testing";
import { Dice } from "@zorvy/utils/testing";
import { ComplexFieldHyperlinkIdentity, type DocumentNode, nodesBetween } from "@zorvy/zizove";
import type { SharedText, TextUser } from "./SharedText.ts";

const marks = {
  link: () => insertLink({ url: "example.com" }),
  comment: () => randomCommands.addComment!.run(new Dice(1)),
};

/** The addresses of all links, and the texts of all comments that have a place. */
function marksIn({ head, tail, comments }: DocumentNode): string {
  const links = [...nodesBetween(head!, tail!)].filter(ComplexFieldHyperlinkIdentity.is);
  const threads = [...comments.collection].filter(({ range }) => range);
  return [...links.map((link) => link.getLink()), ...threads.map(({ text }) => text)].join();
}

/**
 * Lets two users delete a part each of what a link or a comment is about, and undo that in turn. Returns where one is left without text, or
 * isn't back as it was. A comment stays while somebody replaces all of its text, and an answer that one of them hasn't read.
 */
export async function findEmptiedFaults(text: SharedText): Promise<string[]> {
  const faults: string[] = [];
  for (const [kind, mark] of Object.entries(marks)) {
    const users = [text.open(), text.open(), text.open()] as const;
    const [anna, boris] = users;
    const act = (user: TextUser, selection: string, edit: () => unknown) =>
      user.run(() => {
        user.editor.select(selection);
        edit();
        commandManager.finishGrouping();
      });
    const compare = async (moment: string, expected: string) => {
      await text.meet(...users);
      for (const user of users) {
        const found = user.run(() => marksIn(user.editor.document));
        if (found !== expected || user.state !== anna.state) faults.push(`${kind} when ${moment}: ${found}`);
      }
    };
    act(anna, "g[hijk]l", mark);
    const whole = anna.run(() => marksIn(anna.editor.document));
    act(anna, "[hi]j", deleteBackward);
    await compare("one has deleted a part", whole);
    anna.run(() => commandManager.undo());
    await compare("that is undone", whole);
    act(anna, "[hi]j", deleteBackward);
    act(boris, "i[jk]l", deleteBackward);
    await compare("both have deleted a part", "");
    for (const user of [anna, boris]) {
      user.run(() => commandManager.undo());
      await compare("undone", whole);
    }
    for (const user of [anna, boris]) user.run(() => commandManager.redo());
    await compare("done again", "");
    anna.run(() => commandManager.undo());
    await compare("undone again", whole);
    if (kind === "comment") {
      boris.run(() => answerComment(commentStore.threads[0]!, "Y"));
      act(anna, "g[h]i", deleteBackward);
      act(boris, "h[i]l", deleteBackward);
      await compare("one of them had answered it, unknown to the other", "Y");
      for (const user of [anna, boris]) user.run(() => commandManager.undo());
      await compare("that is undone, too", whole);
      act(anna, "g[hi]l", deleteBackward);
      await compare("one is about to replace its text", whole);
      anna.run(() => typeText("X"));
      await compare("one has replaced its text", whole);
    }
    if (kind === "link") {
      act(anna, "m[no]p", mark);
      act(boris, "[mnopqr]", deleteBackward);
      await compare("the text of another was deleted meanwhile", whole);
    }
    for (const user of users) user.close();
    text.forget();
  }
  return faults;
}
