/*
 * Plays each course of edits with two users on one shared text, and checks that the lost texts
 * reported to Anna match what she wrote into her comment. `editDeletedComment` carries out the
 * steps and gathers the reports, and `findCommentFaults` judges them. Every course opens its own
 * two users and forgets the text at the end, so that none starts from what another has left.
 */
import { EventCommandManager, type LostText } from "@zorvy/document-crdt";
import { commandManager } from "@zorvy/document-editor/editing";
import { commentStore, randomCommands } from "@zorvy/document-editor/testing";
import { Dice } from "@zorvy/utils/testing";
import type { SharedText, TextUser } from "./SharedText.ts";

interface Course {
  /** What happens once Anna has edited a comment, which Boris deletes. Who is named sends his edits and gets those of the other. */
  readonly steps: readonly ("anna" | "boris" | "delete" | "reopen" | "undo")[];
  readonly isOffered: boolean;
}

const courses: Readonly<Record<string, Course>> = {
  "deleted first": { steps: ["delete", "boris", "anna"], isOffered: true },
  "edited first": { steps: ["delete", "anna", "boris", "anna"], isOffered: true },
  "deleted while the page was closed": { steps: ["delete", "boris", "reopen", "anna"], isOffered: true },
  "deleted after it was read": { steps: ["anna", "boris", "delete", "boris", "anna"], isOffered: false },
  "deleted after the edit was undone": { steps: ["undo", "delete", "boris", "anna"], isOffered: false },
};

/** Returns where a user isn't offered what she has written into a comment that another has deleted, or is for no reason. */
export async function findCommentFaults(text: SharedText): Promise<string[]> {
  const faults: string[] = [];
  for (const [name, { steps, isOffered }] of Object.entries(courses)) {
    const { written, offered, isBack } = await editDeletedComment(text, steps);
    if (!isBack) faults.push(`${name}: still offered once the deletion is undone`);
    // Two reports would be joined with a comma and not equal `written`, so it has to be offered
    // exactly once, or not at all where `isOffered` is false.
    if (offered.join() !== (isOffered ? written : "")) faults.push(`${name}: ${offered.join()} of ${written}`);
  }
  return faults;
}

async function editDeletedComment(text: SharedText, steps: Course["steps"]) {
  const users = { anna: text.open(), boris: text.open() };
  const act = (user: TextUser, command: string, seed: number) =>
    user.run(() => {
      randomCommands[command]!.run(new Dice(seed));
      commandManager.finishGrouping();
    });
  const offered: LostText[] = [];
  const listen = () =>
    users.anna.run(() => commandManager.as(EventCommandManager).news.lostText((lost) => offered.push(lost)));
  listen();
  users.anna.run(() => users.anna.editor.select("gh|i"));
  act(users.anna, "addComment", 1);
  // Boris must have the comment before he can delete it, but the edit that follows stays unknown
  // to him until a step sends it.
  await text.meet(users.anna, users.boris);
  act(users.anna, "editComment", 2);
  const written = users.anna.run(() => commentStore.threads[0]!.text);
  for (const step of steps) {
    if (step === "delete") act(users.boris, "commentDelete", 1);
    else if (step === "undo") users.anna.run(() => commandManager.undo());
    else if (step === "reopen") {
      // The listener was added within the old user's `run`, so the new one needs its own. Both
      // push into the same `offered`.
      users.anna = await text.reopen(users.anna);
      listen();
    } else await users[step].synchronize();
  }
  users.boris.run(() => commandManager.undo());
  await text.meet(users.boris, users.anna);
  // Without any offer this is true, so courses that expect none can't fail here.
  const isBack = users.anna.run(() => offered.every((lost) => lost.isBack));
  for (const user of Object.values(users)) user.close();
  text.forget();
  return { written, offered: offered.map((lost) => lost.text), isBack };
}
