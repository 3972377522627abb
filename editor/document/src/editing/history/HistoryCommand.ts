import { type HistoryEntry, logger } from "@zorvy/signals";
import { toError } from "@zorvy/utils";
import { compact } from "../../instructions/compaction.ts";
import { type Command, type Instruction, isTreeInstruction, type NodeRef } from "../../instructions/Instruction.ts";

/** The kinds of change that are grouped into one undo step when repeated. */
export type ChangeNature = "typing" | "deleting" | "nudging";

/** A change in the history, with its inverse. Both begin and end with an instruction for the selection. */
export class HistoryCommand implements HistoryEntry<Command> {
  command: Command;
  rollback: Command;

  constructor(
    command: Command,
    rollback: Command,
    readonly nature?: ChangeNature,
  ) {
    this.command = copyOf(command, "command");
    this.rollback = copyOf(rollback, "rollback");
  }

  absorb(next: HistoryCommand): void {
    this.command = joined(this.command, next.command);
    this.rollback = joined(next.rollback, this.rollback);
  }

  /** The ids of all nodes that the instructions refer to. */
  get nodes(): ReadonlySet<NodeRef> {
    const nodes = new Set<NodeRef>();
    for (const [, ...named] of [...this.command.bundle, ...this.rollback.bundle].filter(isTreeInstruction)) {
      for (const value of named.slice(0, 2)) {
        if (typeof value === "string") nodes.add(value);
        else addNodesIn(value, nodes);
      }
    }
    return nodes;
  }

  /** Replaces each stored instruction. */
  patch(replace: (instruction: Instruction) => Instruction): void {
    for (const way of ["command", "rollback"] as const) this[way] = { bundle: this[way].bundle.map(replace) };
  }
}

function addNodesIn(data: unknown, nodes: Set<NodeRef>): void {
  if (typeof data !== "object" || data === null) return;
  for (const [name, value] of Object.entries(data)) {
    if (name === "_id") nodes.add(value);
    else addNodesIn(value, nodes);
  }
}

/** Returns a command with the same selection instructions and other content. */
export function replaceContent({ bundle }: Command, content: readonly Instruction[]): Command {
  return { bundle: [bundle[0]!, ...content, bundle.at(-1)!] };
}

function joined(first: Command, second: Command): Command {
  const bundle = [...first.bundle, ...second.bundle];
  return replaceContent({ bundle }, compact(bundle.filter(isTreeInstruction)));
}

function copyOf(command: Command, name: "command" | "rollback"): Command {
  try {
    return structuredClone(command);
  } catch (error) {
    logger.error(`try to clone ${name}`, "command", { additional: { [name]: command, bundle: command.bundle } });
    throw toError(error);
  }
}
