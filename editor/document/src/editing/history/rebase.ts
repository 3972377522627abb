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
  readonly rebased: readonly Command[];
  /** The foreign command as it would follow one's own. */
  readonly remote: Command;
  readonly followed: UpdateSelection;
}

/** Moves one's own commands, and the selection after them, over a foreign command that was made for the document before them. */
export function rebase(own: readonly AppliedCommand[], foreign: Command, selection: UpdateSelection): Rebased {
  let remote: readonly Instruction[] = foreign.bundle.filter(isTreeInstruction);
  const rebased = own.map(({ command }) => {
    const [bundle, after] = transformBundles(command.bundle.filter(isTreeInstruction), remote);
    remote = after;
    return { bundle };
  });
  const [[followed]] = transformBundles([selection], remote);
  return { rebased, remote: { bundle: remote }, followed: followed as UpdateSelection };
}
