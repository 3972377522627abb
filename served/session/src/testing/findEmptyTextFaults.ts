/*
 * Tries every pairing of tracked edits on the same letters, one by each of two users, and looks
 * for copies that differ or text nodes of length zero. Each pair starts with three inserted
 * letters that both know, then both edit without hearing of each other, and then undo and redo in
 * turn. `meet` brings the copies together and checks them after each of these stages.
 */
import { commandManager } from "@zorvy/document-editor/editing";
import {
  deleteBackward,
  randomCommands,
  revisionMode,
  settleSelection,
  typeText,
} from "@zorvy/document-editor/testing";
import { service } from "@zorvy/signals";
import { Dice } from "@zorvy/utils/testing";
import { type DocumentNode, nodesBetween, TextIdentity } from "@zorvy/zizove";
import { pairsDocument } from "./pairsOfEdits.ts";
import { SharedText, type TextUser } from "./SharedText.ts";

/** What each of two users does to the same letters, of which the last three are inserted already. */
const edits: Readonly<Record<string, readonly [selection: string, edit: () => unknown]>> = {
  replace: ["g[hij]kl", () => typeText("X")],
  delete: ["g[hij]kl", deleteBackward],
  "delete a part": ["gh[i]jkl", deleteBackward],
  format: ["g[hij]kl", () => randomCommands.toggleFontStyle!.run(new Dice(1))],
  "delete what is inserted": ["l[ABC]", deleteBackward],
  "accept a part": ["l[AB]C", () => settleSelection("accept")],
  "reject a part": ["l[AB]C", () => settleSelection("reject")],
  "reject the rest": ["lAB[C]", () => settleSelection("reject")],
};

/** Whether a text is left of which all letters are gone. */
export function hasEmptyText({ head, tail }: DocumentNode): boolean {
  return [...nodesBetween(head!, tail!)].some((node) => TextIdentity.is(node) && !node.length);
}

/** Returns where two users who track their changes at once, and then undo and redo them, have an empty one or different texts. */
export async function findEmptyTextFaults(): Promise<string[]> {
  const text = new SharedText(await pairsDocument(), undefined, ({ settings }) => {
    settings.trackRevisions = true;
  });
  const names = Object.keys(edits);
  // Slicing from `index` itself also pairs an edit with itself, and leaves out the same pair in
  // reverse: 8 edits give 8 + 7 + … + 1 = 36 pairs.
  const pairs = names.flatMap((one, index) => names.slice(index).map((other) => [one, other]));
  const faults: string[] = [];
  for (const pair of pairs) {
    const users = pair.map(() => text.open());
    const [anna, boris] = users as [TextUser, TextUser];
    const act = (user: TextUser, selection: string, edit: () => unknown) =>
      user.run(() => {
        service.instantiate(revisionMode);
        user.editor.select(selection);
        edit();
        commandManager.finishGrouping();
      });
    const meet = async (moment: string) => {
      await text.meet(anna, boris);
      if (anna.state !== boris.state) faults.push(`${pair.join(", ")}: different when ${moment}`);
      // Looking at Anna's copy is enough, since one of Boris that differs from it was already
      // noted above.
      if (anna.run(() => hasEmptyText(anna.editor.document))) faults.push(`${pair.join(", ")}: empty when ${moment}`);
    };
    // This has to reach Boris before the edits, as selections such as "l[ABC]" need the letters in
    // his copy too.
    act(anna, "ghijkl|", () => typeText("ABC"));
    await meet("begun");
    // No meeting comes between the two edits, so the second user selects in a text that doesn't
    // show the first one's change.
    for (const [index, user] of users.entries()) act(user, ...edits[pair[index]!]!);
    await meet("done");
    for (const way of ["undo", "redo"] as const) {
      // The order is Anna's undo, Boris's undo, Anna's redo, Boris's redo, with a meeting after
      // each, so that states where only one has gone back are checked as well.
      for (const user of users) {
        user.run(() => commandManager[way]());
        await meet(way);
      }
    }
    for (const user of users) user.close();
    text.forget();
  }
  return faults;
}
