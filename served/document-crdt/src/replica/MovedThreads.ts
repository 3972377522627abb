import { isStep, type NodeRef, type TreeInstruction, TreeOp } from "@zorvy/document-editor/editing";
import { type DocumentTree, eventOf } from "@zorvy/egwalker";
import type { DocumentNode, Snapshot } from "@zorvy/zizove";
import { TableColumns } from "./TableColumns.ts";

/**
 * Sees to it that an answer goes with its thread while others cut out the text that this is about, and put it elsewhere. All pages that have
 * the same events come to the same.
 */
export class MovedThreads {
  /** By the comments that begin threads: as which these go on. */
  readonly #next = new Map<NodeRef, NodeRef[]>();
  /** By the events that have let answers go along: the threads to which these belonged, and those to which they belong now. */
  readonly #moves = new Map<string, [from: NodeRef, to: NodeRef][]>();

  constructor(private readonly tree: DocumentTree) {}

  /** Has to be told of each instruction before the replica carries it out. */
  note(instruction: TreeInstruction, opId: string): void {
    if (instruction[0] === TreeOp.Empty && !isStep(instruction) && "thread" in instruction[1]) {
      const { thread, goesOnAs } = instruction[1];
      this.#next.set(thread, [...(this.#next.get(thread) ?? []), goesOnAs]);
    } else if (instruction[0] === TreeOp.Update && TableColumns.isFitting(opId)) {
      const [, answer, [key], to] = instruction;
      if (key !== "parentComment") return;
      const { parentComment: from } = this.tree.propertiesOf(answer) as Snapshot;
      const event = eventOf(opId);
      this.#moves.set(event, [...(this.#moves.get(event) ?? []), [from, to as NodeRef]]);
    }
  }

  /** Returns what puts answers into the threads as which theirs go on. */
  findMisfits({ comments }: DocumentNode): TreeInstruction[] {
    return [...comments.collection].flatMap(({ _id, parentComment }): TreeInstruction[] => {
      const isLost = parentComment !== undefined && !comments.getComment(parentComment);
      const thread = isLost ? this.#laterThan(parentComment).find((id) => comments.getComment(id)) : undefined;
      if (!thread) return [];
      return [
        [TreeOp.Update, _id, ["parentComment"], thread],
        [TreeOp.Update, thread, ["answerComments", _id], _id],
      ];
    });
  }

  #laterThan(thread: NodeRef): NodeRef[] {
    const threads = new Set([thread]);
    for (const id of threads) for (const next of this.#next.get(id) ?? []) threads.add(next);
    return [...threads].slice(1);
  }

  /** Returns an event that has let answers go with a thread which is back where it was, or gone. Each is returned once. */
  findNeedless({ comments }: DocumentNode): string | undefined {
    for (const [event, moves] of this.#moves) {
      const isBack = ([from, to]: [NodeRef, NodeRef]) => comments.getComment(from) || !comments.getComment(to);
      if (moves.some(isBack) && this.#moves.delete(event)) return event;
    }
    return undefined;
  }
}
