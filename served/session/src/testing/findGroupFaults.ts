/*
 * Builds a paragraph with an earlier insertion by the second name, lets two reviewers change it at
 * once, and compares what they see before and after one change is settled. The loops go through
 * each change, user and verdict, and `open` repeats the same start for each combination, because
 * settling alters the text for good.
 */
import { commandManager } from "@zorvy/document-editor/editing";
import { deleteBackward, revisionGroups, settleGroup, typeText } from "@zorvy/document-editor/testing";
import { documentPackage } from "@zorvy/zizove/testing";
import { changesSeenBy, openReviewer } from "./changesSeenBy.ts";
import { SharedText, type TextUser } from "./SharedText.ts";

/**
 * Lets one user delete a line while another one begins a paragraph in what was inserted there earlier. Returns what the two see as changes
 * then, and where they differ in that, also once one of them has accepted or rejected each of these.
 */
export async function findGroupFaults(
  names: readonly [string, string],
): Promise<[changes: string[], faults: string[]]> {
  const run = (text: string) => `<w:r><w:t>${text}</w:t></w:r>`;
  const inserted = `<w:ins w:id="1" w:author="${names[1]}" w:date="2024-05-01T10:00:00Z">${run("cdef")}</w:ins>`;
  const source = await documentPackage(`<w:p>${run("ab")}${inserted}${run("gh")}</w:p><w:p>${run("ij")}</w:p>`);
  const text = new SharedText(source, undefined, ({ settings }) => {
    settings.trackRevisions = true;
  });

  const open = async () => {
    const users = names.map((name) => openReviewer(text, name)) as [TextUser, TextUser];
    for (const [user, selection, edit] of [
      [users[0], "[abcdefgh]", deleteBackward],
      [users[1], "cd|ef", () => typeText("\nX")],
    ] as const) {
      user.run(() => {
        user.editor.select(selection);
        edit();
        commandManager.finishGrouping();
      });
    }
    await text.meet(...users);
    return users;
  };

  let changes: string[] = [];
  const faults: string[] = [];
  // The number of changes is known only once the first round has filled `changes`, hence the
  // exception for index 0. With 3 changes there are 3 × 2 × 2 = 12 rounds.
  for (let index = 0; index === 0 || index < changes.length; index++) {
    for (const by of [0, 1]) {
      for (const verdict of ["accept", "reject"] as const) {
        const users = await open();
        const compare = (when: string) => {
          const [one, other] = users.map((user) => `${user.text} with ${changesSeenBy(user).join("; ")}`);
          if (one !== other) faults.push(`${when}: ${one} is not ${other}`);
        };
        compare("at first");
        changes = changesSeenBy(users[by]!);
        // The same index is used for the group here and for its description in `changes` below, so
        // both lists must keep the same order.
        users[by]!.run(() => settleGroup(revisionGroups.groups[index]!, verdict));
        await text.meet(...users);
        compare(`when ${names[by]} ${verdict}s ${changes[index]}`);
        for (const user of users) user.close();
        text.forget();
      }
    }
  }
  // The list returned is the one the second user saw in the last round, before anything was
  // settled.
  return [changes, faults];
}
