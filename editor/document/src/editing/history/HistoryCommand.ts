import { type HistoryEntry, logger } from "@zorvy/signals";
import { toError } from "@zorvy/utils";
import { compact } from "../../instructions/compaction.ts";
import {
  type Command,
  type Instruction,
  isSelectionInstruction,
  isTreeInstruction,
} from "../../instructions/Instruction.ts";
import { keepForeignWords } from "./keepForeignWords.ts";
import { transformBundles } from "./transform.ts";

/** The kinds of change of which several in a row are one step of undo. */
export type Nature = "typing" | "deleting" | "nudging";

/** A change in the history, with the command that undoes it. Each begins and ends with an instruction for the selection. */
export class HistoryCommand implements HistoryEntry<Command> {
  command: Command;
  rollback: Command;
  /** Another user has changed the document since: what an instruction names may be gone. */
  isTransformed = false;

  constructor(
    command: Command,
    rollback: Command,
    readonly nature?: Nature,
  ) {
    this.command = copyOf(command, "command");
    this.rollback = copyOf(rollback, "rollback");
  }

  absorb(next: HistoryCommand): void {
    this.command = joined(this.command, next.command);
    this.rollback = joined(next.rollback, this.rollback);
  }

  transformBy(remote: Command, next: "command" | "rollback"): Command {
    const way = next === "command" ? "rollback" : "command";
    const {
      own: [changed],
      insertions,
    } = keepForeignWords([{ command: this[next], rollback: this[way] }], remote.bundle);
    const [own, passed] = transformBundles(changed!, remote.bundle);
    this[next] = { bundle: own };
    // The other command is made anew when this one is applied. It only keeps the selection with which it ends.
    const last = this[way].bundle.at(-1);
    if (last && isSelectionInstruction(last)) {
      this[way] = { bundle: [...this[way].bundle.slice(0, -1), ...transformBundles([last], remote.bundle)[0]] };
    }
    this.isTransformed = true;
    return { bundle: [...insertions, ...passed] };
  }

  /** Puts other instructions in the place of the stored ones. */
  patch(replace: (instruction: Instruction) => Instruction): void {
    for (const way of ["command", "rollback"] as const) this[way] = { bundle: this[way].bundle.map(replace) };
  }
}

/** A command with other instructions between those for the selection. */
export function withContent({ bundle }: Command, content: readonly Instruction[]): Command {
  return { bundle: [bundle[0]!, ...content, bundle.at(-1)!] };
}

function joined(first: Command, second: Command): Command {
  const bundle = [...first.bundle, ...second.bundle];
  return withContent({ bundle }, compact(bundle.filter(isTreeInstruction)));
}

function copyOf(command: Command, name: "command" | "rollback"): Command {
  try {
    return structuredClone(command);
  } catch (error) {
    logger.error(`try to clone ${name}`, "command", { additional: { [name]: command, bundle: command.bundle } });
    throw toError(error);
  }
}
