import { commandManager } from "@zorvy/document-editor/editing";
import { randomCommands, selectedRect, selectRect, typeText } from "@zorvy/document-editor/testing";
import { assert } from "@zorvy/utils";
import { FixedRandomness, runRandomSeries, type SeededRandom } from "@zorvy/utils/testing";
import { findTableFaults } from "./findTableFaults.ts";
import type { SharedText, SharedTextUser } from "./SharedText.ts";

const USERS = 3;
const STEPS = 20;
/** The maximum number of exchanges until no user has unsent edits. */
const MAX_ROUNDS = 10;

const changes = ["insertTableRows", "insertTableColumns", "removeTableRows", "removeTableColumns"];
const acts = [
  ...changes,
  ...changes,
  "mergeCells",
  "unmergeCells",
  "type",
  ...["cutRow", "paste", "cutRow", "paste"],
  ...["undo", "undo", "redo", "redo"],
  ...["meet", "meet", "meet", "receive", "reopen"],
];

/**
 * Lets several users change the rows and columns of the tables in a text document at random, while they exchange edits
 * only occasionally. Throws unless all users have the same valid tables in the end, and the original text after undoing
 * everything. The error has the seed and the shortest series of edits that fails.
 */
export function editTablesAtRandom(text: SharedText, seed: number): Promise<void> {
  return runRandomSeries(seed, STEPS, async (dice, turns) => {
    const chance = new FixedRandomness(seed);
    const users = Array.from({ length: USERS }, () => text.open());
    const start = users[0]!.text;
    const steps: string[] = [];
    try {
      for (const _ of turns) {
        const index = dice.below(USERS);
        const user = users[index]!;
        const act = dice.pick(acts);
        if (act === "meet") await user.synchronize();
        else if (act === "receive") await user.receive();
        else if (act === "reopen") users[index] = await text.reopen(user);
        else user.run(() => edit(act, dice));
        steps.push(`${index}: ${act} → ${users[index]!.text}`);
      }
      await finish(text, users);
      for (const user of users) user.undoAll();
      await finish(text, users);
      // Edits from before a web page was closed can't be undone.
      const isUndone = steps.some((step) => step.includes("reopen")) || users[0]!.text === start;
      assert(isUndone, `Undone to ${users[0]!.text}`);
    } catch (cause) {
      throw new Error(`seed ${seed}, after these edits: ${steps.join("; ")}`, { cause });
    } finally {
      for (const user of users) user.close();
      text.forget();
      chance.end();
    }
  });
}

function edit(act: string, dice: SeededRandom): void {
  if (act === "undo" || act === "redo") commandManager[act]();
  else if (["type", "cutRow", "paste"].includes(act)) {
    randomCommands.stepToCell!.run(dice);
    const rect = selectedRect();
    if (act === "cutRow" && rect) selectRect({ ...rect, columns: [0, Infinity] });
    if (act === "type") typeText("x");
    else randomCommands[act === "paste" ? "paste" : "cut"]!.run(dice);
  } else randomCommands[act]!.run(dice);
  commandManager.finishGrouping();
}

async function finish(text: SharedText, users: readonly SharedTextUser[]): Promise<void> {
  for (let round = 0; await text.exchangeEdits(...users); round++) assert(round < MAX_ROUNDS, "Pages go on for ever");
  const [first, ...others] = users.map(({ state }) => state);
  assert(
    others.every((state) => state === first),
    "The users have different texts",
  );
  const [fault] = users[0]!.run(() => findTableFaults(users[0]!.editor.document));
  assert(!fault, fault!);
}
