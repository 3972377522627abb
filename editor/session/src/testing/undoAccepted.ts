import { FeatureFlagKey } from "@zorvy/constants";
import { commandManager } from "@zorvy/document-editor/editing";
import {
  deleteBackward,
  deleteTable,
  randomCommands,
  removeSelectedTableColumns,
  removeSelectedTableRows,
  selectedRect,
  settleAllRevisions,
} from "@zorvy/document-editor/testing";
import { featureFlags } from "@zorvy/editor-shared";
import { Dice } from "@zorvy/utils/testing";
import type { SharedText, TextUser } from "./SharedText.ts";

type Step = readonly [selection: string, act: () => unknown];

const running = (name: string) => () => randomCommands[name]!.run(new Dice(1));

/** What somebody deletes, or puts elsewhere, while changes are tracked. */
export const trackedDeletions: readonly (readonly [name: string, steps: readonly Step[]])[] = [
  ["words", [["g[hij]k", deleteBackward]]],
  ["a paragraph", [["[ghijkl¶]", deleteBackward]]],
  ["words of two paragraphs", [["gh[ijkl¶mn]o", deleteBackward]]],
  [
    "a clause that was cut and pasted elsewhere",
    [
      ["[ghijkl¶]", running("cut")],
      ["s|t", running("paste")],
    ],
  ],
  ["a row", [["s|t", () => removeSelectedTableRows()]]],
  ["a column", [["s|t", () => removeSelectedTableColumns()]]],
  ["a table", [["s|t", () => deleteTable(selectedRect()!.table)]]],
];

/** Returns what both read once the author has undone that, which another one has accepted before, and where neither knows of the other. */
export async function undoAccepted(text: SharedText, steps: readonly Step[]): Promise<string[]> {
  const seen: string[] = [];
  for (const isKnown of [true, false]) {
    const users = [text.open(), text.open()] as const;
    const [anna, boris] = users;
    propose(anna, steps);
    await text.meet(...users);
    boris.edit("", () => settleAllRevisions("accept"));
    if (isKnown) await text.meet(...users);
    for (const _ of steps) anna.run(() => commandManager.undo());
    await text.meet(...users);
    seen.push(...users.map((user) => user.text));
    for (const user of users) user.close();
    text.forget();
  }
  return seen;
}

/**
 * Returns what both read once one of them has undone what both have proposed, and another has accepted. Then what they read once that is accepted
 * again, and what it was the first time.
 */
export async function undoOneOfBoth(text: SharedText, steps: readonly Step[]): Promise<string[][]> {
  const users = [text.open(), text.open()] as const;
  const [anna, boris] = users;
  const seen: string[][] = [];
  const read = async () => {
    await text.meet(...users);
    seen.push(users.map((user) => user.text));
  };
  for (const user of users) propose(user, steps);
  await text.meet(...users);
  boris.edit("", () => settleAllRevisions("accept"));
  await read();
  anna.run(() => commandManager.undo());
  await read();
  boris.edit("", () => settleAllRevisions("accept"));
  await read();
  for (const user of users) user.close();
  text.forget();
  const [accepted, undone, acceptedAgain] = seen;
  return [undone!, acceptedAgain!, accepted!];
}

function propose(user: TextUser, steps: readonly Step[]): void {
  for (const [selection, act] of steps) {
    user.edit(selection, () => {
      featureFlags.overrideFlagsSet.add(FeatureFlagKey.REVISION_TABLES);
      act();
    });
  }
}
