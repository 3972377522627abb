import { isStep, type NodeRef, type TreeInstruction, TreeOp } from "@zorvy/document-editor/editing";
import type { EditEvent, EventManager } from "@zorvy/egwalker";

type Verdict = "accept" | "reject";

/** Tracked changes that others have accepted, though the user has rejected them. */
export interface Overruling {
  /** Whether somebody has undone that, or he has undone his rejecting. */
  readonly isSettled: boolean;
}

/** Where a node says that it is a tracked change, or has one. */
const MARKS: ReadonlySet<unknown> = new Set(["ins", "del", "change"]);

/** Knows which tracked changes the user has rejected. Where somebody accepts them who doesn't know of that, they are accepted. */
export class RejectedChanges {
  /** By the event. */
  readonly #rejected = new Map<string, ReadonlySet<NodeRef>>();

  constructor(private readonly events: EventManager<TreeInstruction, never>) {}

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
    const isUndone = (id: string) => this.events.get(id) !== undefined && this.events.isUndone(id);
    const overruling = {
      get isSettled() {
        return verdicts.every((both) => both.some(isUndone));
      },
    };
    return overruling.isSettled ? undefined : overruling;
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
function settledIn(ops: readonly TreeInstruction[], verdict: Verdict): NodeRef[] {
  let present: Verdict | undefined;
  return ops.flatMap((op) => {
    if (op[0] === TreeOp.Empty && !isStep(op) && "verdict" in op[1]) present = op[1].verdict;
    const isMeant = op[0] === TreeOp.Delete || (op[0] === TreeOp.Update && MARKS.has(op[2].at(-1)));
    return isMeant && present === verdict ? op[1] : [];
  });
}
