import type { InstructionContext } from "../context/InstructionContext.ts";
import { randomClipboardOperations } from "./randomClipboardOperations.ts";
import { randomFeatureOperations } from "./randomFeatureOperations.ts";
import { randomStructureOperations } from "./randomStructureOperations.ts";
import { randomStyleOperations } from "./randomStyleOperations.ts";
import type { SheetDice } from "./SheetDice.ts";

/** Runs one operation of the editor with random cells and values. If it returns an error, its changes are discarded. */
export type RandomOperation = (context: InstructionContext, dice: SheetDice) => unknown;

/** All operations of the editor. Tests run them on real workbooks, undo them and apply them to a copy. */
export const randomOperations: Readonly<Record<string, RandomOperation>> = {
  ...randomClipboardOperations,
  ...randomStructureOperations,
  ...randomStyleOperations,
  ...randomFeatureOperations,
};
