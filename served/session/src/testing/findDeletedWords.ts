import { FeatureFlagKey } from "@zorvy/constants";
import { commandManager } from "@zorvy/document-editor/editing";
import {
  deleteBackward,
  deleteTable,
  removeSelectedTableColumns,
  removeSelectedTableRows,
  revisionMode,
  selectedRect,
  settleAllRevisions,
  typeText,
} from "@zorvy/document-editor/testing";
import { featureFlags } from "@zorvy/editor-shared";
import { service } from "@zorvy/signals";
import { pairsDocument } from "./pairsOfEdits.ts";
import { SharedText, type TextUser } from "./SharedText.ts";

/** What somebody deletes as a tracked change, and what is left when that is accepted, though another has written "X" there. */
const deletions: readonly (readonly [selection: string, remove: () => unknown, left: string])[] = [
  ["s|t", () => removeSelectedTableRows(), "abcdef¶ghijkl¶mnopqr¶X¶¶wx¶yz¶¶"],
  ["s|t", () => removeSelectedTableColumns(), "abcdef¶ghijkl¶mnopqr¶X¶uv¶¶yz¶¶"],
  ["s|t", () => deleteTable(selectedRect()!.table), "abcdef¶ghijkl¶mnopqr¶X¶¶¶"],
  ["a[bcdef¶ghijkl¶mnopqr¶st¶uv¶wx¶yz¶]", deleteBackward, "a¶X¶¶¶"],
];

/**
 * Lets one user write into a table of which another one deletes a part as a tracked change, and that be accepted. Returns where the words
 * go with it, or the first text isn't back when both have undone what they did.
 */
export async function findDeletedWords(): Promise<string[]> {
  const faults: string[] = [];
  const text = new SharedText(await pairsDocument(), undefined, ({ settings }) => {
    settings.trackRevisions = true;
  });
  const act = (user: TextUser, place: string, edit: () => unknown) =>
    user.run(() => {
      service.instantiate(revisionMode);
      featureFlags.overrideFlagsSet.add(FeatureFlagKey.REVISION_TABLES);
      user.editor.select(place);
      edit();
      commandManager.finishGrouping();
    });
  for (const [selection, remove, left] of deletions) {
    for (const isKnown of [true, false]) {
      const users = [text.open(), text.open()] as const;
      const [anna, boris] = users;
      const check = (expected: string) => {
        const isRight = anna.text === expected && anna.state === boris.state;
        if (!isRight) faults.push(`${users.map((user) => user.text).join(" and ")} in place of ${expected}`);
      };
      const start = anna.text;
      act(anna, selection, remove);
      if (isKnown) await text.meet(anna, boris);
      act(boris, "st|", () => typeText("X"));
      await text.meet(anna, boris);
      act(anna, "|a", () => settleAllRevisions("accept"));
      await text.meet(anna, boris);
      check(left);
      for (const user of users) {
        user.undoAll();
        await text.meet(...users);
      }
      check(start);
      for (const user of users) user.close();
      text.forget();
    }
  }
  return faults;
}
