import {
  findFaults,
  type RandomEdits,
  randomOperations,
  runOperation,
  SheetDice,
} from "@zorvy/sheet-operations/testing";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { SharedWorkbook } from "./SharedWorkbook.ts";

/** Lets two users run operations, undo and redo in random turns. Throws when a step fails or leaves a fault. */
export function editTogether(
  original: SpreadsheetModel,
  { seed, count, operations = randomOperations }: RandomEdits,
): void {
  const dice = new SheetDice(seed);
  const shared = new SharedWorkbook(original);
  const oldFaults = findFaults(original);
  const steps: string[] = [];
  try {
    while (steps.length < count) {
      const user = dice.below(2);
      const name = dice.oneIn(2) ? dice.pick(["undo", "undo", "redo"]) : dice.pick(Object.keys(operations));
      steps.push(`${name} by ${user}`);
      if (name === "undo" || name === "redo") replay(shared, user, name);
      else {
        const applied = runOperation(shared.model, (context) => operations[name]!(context, dice));
        if (applied) shared.commit(user, applied);
      }
      for (const fault of findFaults(shared.model)) if (!oldFaults.has(fault)) throw new Error(`Afterwards ${fault}`);
    }
  } catch (cause) {
    throw new Error(`${cause} (seed ${seed}, step ${steps.length}, after ${steps.slice(-8).join(", ")})`, { cause });
  }
}

function replay(shared: SharedWorkbook, user: number, way: "undo" | "redo"): void {
  try {
    shared.replay(user, way);
  } catch (error) {
    // Deleted cells rightly can't come back once the other user has filled the end of the sheet.
    if (!`${error}`.endsWith("there is no room")) throw error;
  }
}
