import { isStep, type NodeRef, type TreeInstruction, TreeOp } from "@zorvy/document-editor/editing";
import { type EditEvent, type EventManager, removedLetters } from "@zorvy/egwalker";
import { controlsOfWords } from "./controlsOfWords.ts";
import type { DocumentReplica } from "./replica/DocumentReplica.ts";

type Verdict = "accept" | "reject";

/** Tracked changes that are there, though the user has rejected them, or gone, though he has accepted them. */
export interface Overruling {
  /** Others have accepted them, were still writing them, or have undone them. */
  readonly reason: "accepted" | "written" | "withdrawn";
  /** Whether somebody has undone that, or he has undone his verdict. What was still written may also be gone by now. */
  readonly isSettled: boolean;
}

/** Where a node says that it is a tracked change, or has one. */
const MARKS: ReadonlySet<unknown> = new Set(["ins", "del", "change"]);

/**
 * Knows which tracked changes the user has rejected. Where somebody accepts them who doesn't know of that, they are accepted, and a sentence stays that
 * its author goes on with.
 */
export class RejectedChanges {
  /** By the event. */
  readonly #rejected = new Map<string, ReadonlySet<NodeRef>>();

  constructor(
    private readonly events: EventManager<TreeInstruction, never>,
    private readonly replica: DocumentReplica,
  ) {}

  /** Has to be told of each event of the user. */
  note({ id, ops = [] }: EditEvent<TreeInstruction>): void {
    const changes = settledIn(ops, "reject");
    if (changes.length) this.#rejected.set(id, new Set(changes));
  }

  /** To be called when others' events have been merged. Returns whether they accept what the user has rejected. It says so once. */
  takeAccepted(received: readonly string[]): Overruling | undefined {
    if (!this.#rejected.size) return undefined;
    const verdicts = received.flatMap((id) => this.#overruledBy(id).map((own) => [own, id]));
    for (const [own] of verdicts) this.#rejected.delete(own!);
    const isUndone = (id: string) => this.#isUndone(id);
    const overruling = {
      reason: "accepted" as const,
      get isSettled() {
        return verdicts.every((both) => both.some(isUndone));
      },
    };
    return overruling.isSettled ? undefined : overruling;
  }

  /** The same for whether they have typed again what the user has rejected, as they were writing there. */
  findWritten(received: readonly string[]): Overruling | undefined {
    const written = this.#rejected.size ? received.filter((id) => this.#isWrittenAgain(id)) : [];
    if (!written.length) return undefined;
    const isGone = (id: string) => this.#isUndone(id) || !this.replica.typedBy(controlsOfWords(this.events, id)).length;
    return {
      reason: "written",
      get isSettled() {
        return written.every(isGone);
      },
    };
  }

  #isWrittenAgain(id: string): boolean {
    const controls = [...controlsOfWords(this.events, id)];
    const removed = new Set(removedLetters(controls));
    if (!removed.size || !this.replica.typedBy(controls).length) return false;
    return Array.from(this.#rejected.keys()).some(
      (own) =>
        !this.events.isKnownTo(own, id) &&
        removedLetters(controlsOfWords(this.events, own)).some((letters) => removed.has(letters)),
    );
  }

  #isUndone(id: string): boolean {
    return this.events.get(id) !== undefined && this.events.isUndone(id);
  }

  #overruledBy(id: string): string[] {
    const accepted = settledIn(this.events.get(id)?.ops ?? [], "accept");
    if (!accepted.length || this.events.isUndone(id)) return [];
    return Array.from(this.#rejected).flatMap(([own, changes]) =>
      accepted.some((change) => changes.has(change)) && !this.events.isKnownTo(own, id) ? own : [],
    );
  }
}

/** The nodes of which a change was accepted, or else rejected. */
export function settledIn(ops: readonly TreeInstruction[], verdict: Verdict): NodeRef[] {
  let present: Verdict | undefined;
  return ops.flatMap((op) => {
    if (op[0] === TreeOp.Empty && !isStep(op) && "verdict" in op[1]) present = op[1].verdict;
    const isMeant = op[0] === TreeOp.Delete || (op[0] === TreeOp.Update && MARKS.has(op[2].at(-1)));
    return isMeant && present === verdict ? op[1] : [];
  });
}
