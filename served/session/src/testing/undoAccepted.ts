import { FeatureFlagKey } from "@zorvy/constants";
import { EventCommandManager } from "@zorvy/document-crdt";
import { commandManager } from "@zorvy/document-editor/editing";
import {
  deleteBackward,
  deleteTable,
  randomCommands,
  removeSelectedTableColumns,
  removeSelectedTableRows,
  selectedRect,
  settleAllRevisions,
  settleSelection,
  typeText,
} from "@zorvy/document-editor/testing";
import { featureFlags } from "@zorvy/editor-shared";
import { Dice } from "@zorvy/utils/testing";
import { changesSeenBy, openReviewer } from "./changesSeenBy.ts";
import type { SharedText, TextUser } from "./SharedText.ts";

type Step = readonly [selection: string, act: () => unknown];
type Proposal = readonly [name: string, steps: readonly Step[]];

const running = (name: string) => () => randomCommands[name]!.run(new Dice(1));

/** What somebody deletes, or puts elsewhere, while changes are tracked. */
export const trackedDeletions: readonly Proposal[] = [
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

export const trackedProposals: readonly Proposal[] = [
  ...trackedDeletions,
  ["new words", [["g|h", () => typeText("XY")]]],
  ["a replaced word", [["g[hij]k", () => typeText("XY")]]],
  ["a new paragraph", [["ghijkl|", () => typeText("\nXY")]]],
  ["a new end of a paragraph", [["ghi|jkl", () => typeText("\n")]]],
  ["a new row", [["s|t", running("insertTableRows")]]],
];

/**
 * Returns what both read once the author has undone what another one has accepted or rejected, and done it again, and then, when the other has undone
 * the verdict, and the author the rest. There is a mark where he is told that nothing has changed. Then what they read where neither knows of the
 * other, with a mark where that other one is told, and what it was when it was proposed, and settled.
 */
export async function undoSettled(
  text: SharedText,
  steps: readonly Step[],
  verdict: "accept" | "reject",
): Promise<{ proposed: string; settled: string; known: string[]; unknown: string[] }> {
  const read: string[][] = [];
  let [proposed, settled] = ["", ""];
  for (const isKnown of [true, false]) {
    const users = [text.open(), text.open()] as const;
    const [anna, boris] = users;
    const seen: string[] = [];
    let told = "";
    anna.run(() => commandManager.as(EventCommandManager).news.inVain(() => (told = " !")));
    boris.run(() => commandManager.as(EventCommandManager).news.overruled(({ reason }) => (told = ` ${reason}`)));
    const turn = async (user: TextUser, way: "undo" | "redo") => {
      for (const _ of user === anna ? steps : [0]) user.run(() => commandManager[way]());
      await text.meet(...users);
      seen.push(...users.map((other) => other.text + told));
      told = "";
    };
    propose(anna, steps);
    await text.meet(...users);
    proposed = boris.text;
    boris.edit("", () => settleAllRevisions(verdict));
    settled = boris.text;
    if (isKnown) await text.meet(...users);
    await turn(anna, "undo");
    if (isKnown) {
      await turn(anna, "redo");
      await turn(boris, "undo");
      await turn(anna, "undo");
    }
    read.push(seen);
    for (const user of users) user.close();
    text.forget();
  }
  return { proposed, settled, known: read[0]!, unknown: read[1]! };
}

/**
 * Lets somebody begin a paragraph, and write there after a pause. He undoes the words at the moment in which the other accepts all that, and the rest
 * once he has heard of it. Returns what both read after each step, with the changes that they see.
 */
export async function undoInSteps(text: SharedText, place: string): Promise<string[]> {
  const users = [openReviewer(text, "Anna"), openReviewer(text, "Boris")] as const;
  const [anna, boris] = users;
  boris.edit(place, () => typeText("\n"));
  boris.edit("", () => typeText("XY"));
  await text.meet(...users);
  anna.edit("", () => settleAllRevisions("accept"));
  const read: string[] = [];
  for (const _ of ["words", "paragraph"]) {
    boris.run(() => commandManager.undo());
    await text.meet(...users);
    read.push(...users.map((user) => [user.text, ...changesSeenBy(user)].join()));
  }
  for (const user of users) user.close();
  text.forget();
  return read;
}

/** Returns what both read once one of them undoes what she has typed, of which the other has accepted only some letters, and deleted with it. */
export async function undoPartlyAccepted(text: SharedText): Promise<string[]> {
  const users = [text.open(), text.open()] as const;
  const [anna, boris] = users;
  propose(anna, [["g[hijk]l", () => typeText("WXYZ")]]);
  await text.meet(...users);
  for (const selection of ["g[hi]jk", "W[XY]Z"]) boris.edit(selection, () => settleSelection("accept"));
  await text.meet(...users);
  anna.run(() => commandManager.undo());
  await text.meet(...users);
  const read = users.map((user) => user.text);
  for (const user of users) user.close();
  text.forget();
  return read;
}

/**
 * Returns what both read once one of them has undone what both have proposed, while another accepts it. Then what they read once that is accepted
 * again, and what it was the first time.
 */
export async function undoOneOfBoth(text: SharedText, steps: readonly Step[]): Promise<string[][]> {
  const users = [text.open(), text.open()] as const;
  const [anna, boris] = users;
  const seen: string[][] = [];
  for (const user of users) propose(user, steps);
  await text.meet(...users);
  const accept = () => boris.edit("", () => settleAllRevisions("accept"));
  accept();
  const accepted = users.map(() => boris.text);
  anna.run(() => commandManager.undo());
  for (const act of [() => {}, accept]) {
    act();
    await text.meet(...users);
    seen.push(users.map((user) => user.text));
  }
  for (const user of users) user.close();
  text.forget();
  return [...seen, accepted];
}

function propose(user: TextUser, steps: readonly Step[]): void {
  for (const [selection, act] of steps) {
    user.edit(selection, () => {
      featureFlags.overrideFlagsSet.add(FeatureFlagKey.REVISION_TABLES);
      act();
    });
  }
}
