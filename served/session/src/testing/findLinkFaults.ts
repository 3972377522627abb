/*
 * Plays courses of named steps with two users after Anna has made two links, and compares the
 * addresses reported to her as lost with the one expected. A course is a list of keys of `steps`,
 * whose functions all work on one `Users` object: they edit as one of the two, let them meet, or
 * replace Anna by a reopened user. Afterwards Boris undoes his deletion, and each offer must be
 * marked as back.
 */
import { EventCommandManager, type LostText } from "@zorvy/document-crdt";
import { commandManager } from "@zorvy/document-editor/editing";
import { deleteBackward, editLink, insertLink, removeSelectedTableRows } from "@zorvy/document-editor/testing";
import { ComplexFieldHyperlinkIdentity, type DocumentNode, nodesBetween } from "@zorvy/zizove";
import type { SharedText, TextUser } from "./SharedText.ts";

/**
 * Derived from the keys of `steps`, so that a misspelt step in a course doesn't compile.
 */
type Step = keyof typeof steps;

/** What happens once Anna has made a link of the words "hi", or of "st" in a table, which somebody deletes. */
const courses: Readonly<Record<string, readonly [offered: string, ...steps: Step[]]>> = {
  "with its words": ["example.com", "delete", "meet"],
  "with its words, but not their paragraph": ["example.com", "deleteWords", "meet"],
  "with its row": ["example.com", "deleteRow", "meet"],
  "after its address was changed": ["example.org", "meet", "change", "delete", "meet"],
  "while the page was closed": ["example.com", "delete", "reopen", "meet"],
  "after it was read": ["", "meet", "delete", "meet"],
  "word by word after it was read": ["", "meet", "deletePart", "deleteOwnPart", "meet"],
  "by herself": ["", "deleteOwn", "deleteOther", "meet"],
  "after it was undone": ["", "undo", "undo", "delete", "meet"],
};

interface Users {
  anna: TextUser;
  boris: TextUser;
  readonly text: SharedText;
  readonly offered: LostText[];
}

const act = (user: TextUser, place: string, edit: () => unknown) =>
  user.run(() => {
    user.editor.select(place);
    edit();
    commandManager.finishGrouping();
  });

const steps = {
  meet: ({ text, anna, boris }: Users) => text.meet(boris, anna),
  // Includes the paragraph mark, while `deleteWords` stops before it and leaves an empty paragraph
  // behind.
  delete: ({ boris }: Users) => act(boris, "[ghijkl¶]", deleteBackward),
  deleteWords: ({ boris }: Users) => act(boris, "[ghijkl]", deleteBackward),
  deletePart: ({ boris }: Users) => act(boris, "[gh]ijkl", deleteBackward),
  deleteOwnPart: ({ anna }: Users) => act(anna, "gh[ijkl]", deleteBackward),
  deleteRow: ({ boris }: Users) => act(boris, "s|t", removeSelectedTableRows),
  deleteOwn: ({ anna }: Users) => act(anna, "[ghijkl¶]", deleteBackward),
  deleteOther: ({ boris }: Users) => act(boris, "[abcdef¶]", deleteBackward),
  // Comes after a meeting in its course, so Boris knows the link but not its new address when he
  // deletes it. The new one is then what must be offered.
  change: ({ anna }: Users) => act(anna, "h|i", () => editLink({ url: "example.org" })),
  undo: ({ anna }: Users) => anna.run(() => commandManager.undo()),
  async reopen(users: Users) {
    // Written into the shared object, so that later steps and the closing act on the new user, who
    // needs a listener of her own.
    users.anna = await users.text.reopen(users.anna);
    listen(users);
  },
};

function listen({ anna, offered }: Users): void {
  anna.run(() => commandManager.as(EventCommandManager).news.lostText((lost) => offered.push(lost)));
}

/** Whether a link is left of which the text is gone. */
export function hasEmptyLink({ head, tail }: DocumentNode): boolean {
  return [...nodesBetween(head!, tail!)].some(
    (node) => ComplexFieldHyperlinkIdentity.is(node) && node.nextSibling === node.end,
  );
}

/** Returns where a user isn't offered the address of a link that another has deleted, or is for no reason. */
export async function findLinkFaults(text: SharedText): Promise<string[]> {
  const faults: string[] = [];
  for (const [name, [expected, ...course]] of Object.entries(courses)) {
    const users: Users = { anna: text.open(), boris: text.open(), text, offered: [] };
    listen(users);
    // Each link is an undo step of its own, the one in the table being the later. That is why the
    // course "after it was undone" needs two undos to take back "hi".
    for (const place of ["g[hi]j", "[st]"]) act(users.anna, place, () => insertLink({ url: "example.com" }));
    for (const step of course) await steps[step](users);
    const offered = users.offered.map((lost) => lost.text).join();
    if (offered !== expected) faults.push(`${name}: ${offered}`);
    // Boris deletes just once in every course, so a single undo is enough to bring that back.
    users.boris.run(() => commandManager.undo());
    await text.meet(users.boris, users.anna);
    if (!users.anna.run(() => users.offered.every(({ isBack }) => isBack))) faults.push(`${name}: still offered`);
    for (const user of [users.anna, users.boris]) user.close();
    text.forget();
  }
  return faults;
}
