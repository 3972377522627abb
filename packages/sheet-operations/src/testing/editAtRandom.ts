import { type AppliedBundle, type InstructionCommand, KeptCommand } from "@zorvy/instructions";
import { unwrap } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { findFaults } from "../soundness/findFaults.ts";
import { type RandomOperation, randomOperations } from "./randomOperations.ts";
import { applyAsJson, assertSame, runOperation } from "./runOperation.ts";
import { SheetDice } from "./SheetDice.ts";

export interface RandomEdits {
  readonly seed: number;
  readonly count: number;
  readonly operations?: Readonly<Record<string, RandomOperation>>;
}

interface Outcome {
  readonly edited: SpreadsheetModel;
  /** The workbook after all operations were undone. */
  readonly undone: SpreadsheetModel;
  readonly commands: readonly InstructionCommand[];
}

/**
 * Runs random operations on a workbook and returns the result. Throws an error with the seed and the steps if an
 * operation fails or damages the workbook, or if undoing, redoing or applying the commands to a copy gives another
 * result.
 */
export function editAtRandom(original: SpreadsheetModel, edits: RandomEdits): Outcome {
  const steps: string[] = [];
  try {
    return editAndCheck(original, edits, steps);
  } catch (cause) {
    const details = `seed ${edits.seed}, step ${steps.length}, after ${steps.slice(-8).join(", ")}`;
    throw new Error(`${(cause as Error).message} (${details})`, { cause });
  }
}

function editAndCheck(original: SpreadsheetModel, edits: RandomEdits, steps: string[]): Outcome {
  const { seed, count, operations = randomOperations } = edits;
  const dice = new SheetDice(seed);
  const oldFaults = findFaults(original);
  const done: AppliedBundle[] = [];
  let model = original;
  let copy = original;
  while (steps.length < count) {
    const name = dice.pick(Object.keys(operations));
    steps.push(name);
    const applied = runOperation(model, (context) => operations[name]!(context, dice));
    if (!applied) continue;
    done.push(applied);
    model = applied.model;
    copy = applyAsJson(copy, applied.cmd).model;
    for (const fault of findFaults(model)) if (!oldFaults.has(fault)) throw new Error(`Afterwards ${fault}`);
  }
  assertSame(copy, model, "In another copy");

  // As in the history, a step is redone with the command that undoing it has returned.
  const keepWayBack = ({ rollback, model }: AppliedBundle) =>
    KeptCommand.parse(JSON.stringify(KeptCommand.of(rollback, model)));
  const redos: KeptCommand[] = [];
  let state = model;
  const apply = (command: KeptCommand) => {
    const applied = unwrap(command.apply(state), (error) => error);
    state = applied.model;
    return keepWayBack(applied);
  };
  for (const step of done.map((applied) => keepWayBack(applied)).reverse()) redos.unshift(apply(step));
  const undone = state;
  assertSame(undone, original, "After undoing all");
  redos.forEach(apply);
  assertSame(state, model, "After redoing all");
  return { edited: model, undone, commands: done.map(({ cmd }) => cmd) };
}
