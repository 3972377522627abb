import type { AppliedCommand } from "../CommandManager.ts";
import {
  type Command,
  type Instruction,
  isTreeInstruction,
  type UpdateSelection,
} from "../instructions/Instruction.ts";
import { transformBundles } from "./transform.ts";

export interface Rebased {
  /** One's own commands as they follow the foreign one. */
  readonly own: readonly Command[];
  /** The foreign command as it would follow one's own. */
  readonly foreign: Command;
  readonly selection: UpdateSelection;
}

/** Moves one's own commands, and the selection after them, over a foreign command that was made for the document before them. */
export function rebase(own: readonly AppliedCommand[], { bundle }: Command, selection: UpdateSelection): Rebased {
  let foreign: readonly Instruction[] = bundle.filter(isTreeInstruction);
  const rebased = own.map(({ command }) => {
    const [moved, passed] = transformBundles(command.bundle.filter(isTreeInstruction), foreign);
    foreign = passed;
    return { bundle: moved };
  });
  const [[followed]] = transformBundles([selection], foreign);
  return { own: rebased, foreign: { bundle: foreign }, selection: followed as UpdateSelection };
}
