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
import type { SharedText } from "./SharedText.ts";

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
    for (const [selection, act] of steps) {
      anna.edit(selection, () => {
        featureFlags.overrideFlagsSet.add(FeatureFlagKey.REVISION_TABLES);
        act();
      });
    }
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
