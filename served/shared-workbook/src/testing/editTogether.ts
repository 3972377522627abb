import { type CalculatedCell, processCalculationResult } from "@zorvy/sheet-operations";
import {
  assertSame,
  findFaults,
  type RandomEdits,
  randomOperations,
  runOperation,
  SheetDice,
} from "@zorvy/sheet-operations/testing";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { SharingUser } from "./SharingUser.ts";

/** Lists that only grow, because other users may need their items. */
const LISTS = /^(sst|styleSheet|authors)$/;

/**
 * Lets two users run random operations, undo and redo, and then undo everything. Throws if a step fails or leaves a
 * fault, or unless both end with the same workbook and then with the original.
 */
export function editTogether(
  original: SpreadsheetModel,
  { seed, count, operations = randomOperations }: RandomEdits,
): void {
  const dice = new SheetDice(seed);
  const users = [0, 1].map(() => new SharingUser(original));
  const oldFaults = findFaults(original);
  const steps: string[] = [];
  const send = (from: number) => {
    steps.push(`${from} sends`);
    users[from]!.sendTo([users[1 - from]!]);
  };
  try {
    while (steps.length < count) {
      const at = dice.below(2);
      const user = users[at]!;
      if (dice.oneIn(3)) send(at);
      const name = dice.oneIn(2) ? dice.pick(["undo", "undo", "redo"]) : dice.pick(Object.keys(operations));
      steps.push(`${name} by ${at}`);
      if (name === "undo" || name === "redo") user.replay(name);
      else {
        const applied = runOperation(user.model, (context) => operations[name]!(context, dice));
        if (applied) user.edit(applied.cmd.bundle);
      }
      for (const { model } of users)
        for (const fault of findFaults(model)) if (!oldFaults.has(fault)) throw new Error(`Afterwards ${fault}`);
    }
    for (const at of [0, 1]) send(at);
    assertSame(users[0]!.model, users[1]!.model, "In the end");
    // Edits on which others depend can only be undone after those.
    for (let before: SpreadsheetModel | undefined; before !== users[0]!.model; ) {
      before = users[0]!.model;
      for (const [at, user] of users.entries()) {
        user.undoAll();
        send(at);
      }
    }
    const [undone, first] = [users[0]!.model, original].map(withSameResults);
    assertSame(undone, first, "After undoing all", LISTS);
  } catch (cause) {
    throw new Error(`${cause} (seed ${seed}, step ${steps.length}, after ${steps.slice(-8).join(", ")})`, { cause });
  }
}

/** Sets all results to the same value, because they aren't edits. */
function withSameResults(model: SpreadsheetModel): SpreadsheetModel {
  const results = model.worksheet.flatMap((sheet, at) => {
    const found: CalculatedCell[] = [];
    sheet?.sheetData.walkFormulas((row, col) => void found.push({ path: [at, row, col], value: "0" }));
    return found;
  });
  return runOperation(model, (context) => processCalculationResult(context, results))?.model ?? model;
}
