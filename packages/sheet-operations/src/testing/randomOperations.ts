import type { InstructionContext } from "../context/InstructionContext.ts";
import { randomClipboardOperations } from "./randomClipboardOperations.ts";
import { randomFeatureOperations } from "./randomFeatureOperations.ts";
import { randomStructureOperations } from "./randomStructureOperations.ts";
import { randomStyleOperations } from "./randomStyleOperations.ts";
import type { SheetDice } from "./SheetDice.ts";

/**
 * Does one thing that a user could do, at a place and with values that the dice choose. A failure that it returns
 * undoes it.
 */
export type RandomOperation = (context: InstructionContext, dice: SheetDice) => unknown;

/** Every operation has its row here, so that it is run on real workbooks, undone and sent to another copy. */
export const randomOperations: Readonly<Record<string, RandomOperation>> = {
  ...randomClipboardOperations,
  ...randomStructureOperations,
  ...randomStyleOperations,
  ...randomFeatureOperations,
};
