import type { CounterKey } from "../controls/ControlledValue.ts";
import type { DeltaControl, Reason } from "../controls/DeltaControl.ts";
import { originsOf, restoreCut } from "./CutChange.ts";
import type { JoinChange } from "./JoinChange.ts";
import { type PropertyUpdate, recordsOn } from "./properties.ts";
import type { ProposalUpdate } from "./proposals.ts";
import { type ReplicaNode, staying } from "./ReplicaNode.ts";
import type { SplitChange } from "./SplitChange.ts";
import type { Strike } from "./TextSpan.ts";
import { Effect, TreeChange } from "./TreeChange.ts";
import type { TreeEditor } from "./TreeEditor.ts";

/**
 * Changes the properties of a node, or of one of its sentinels. It does nothing where the record that its author changed is gone,
 * or has become one of another kind: what is left of the change would mean nothing there.
 */
export class UpdateChange extends TreeChange implements Strike {
  /** The texts, and those from which they were cut or that were joined with them, with what has done so. */
  readonly #origins = new Map<ReplicaNode, (TreeChange | undefined)[]>();
  /** The joins of these texts that were not in effect for its author, or that others have made meanwhile. */
  readonly #joins = new Set<JoinChange>();

  /** The node or the end that it makes a part of a proposal, though that was there already. */
  proposes: string | undefined;
  /** What it says of the node or its end, if it proposes to remove that. */
  strike: unknown;
  /** What has done so, or rejects what it has made a part of a proposal. */
  readonly carriedOutBy = new Set<DeltaControl>();

  readonly agreement = new Agreement(this);

  /** What was cut off from other texts for its author, before it was joined with this one. It stays a part of this if the cut is undone. */
  readonly #cut: readonly ReplicaNode[];

  constructor(
    opId: string,
    private readonly node: ReplicaNode,
    private readonly part: "own" | "head" | "tail",
    private readonly update: PropertyUpdate,
    /** Those on the path that its author saw. */
    private readonly records: readonly unknown[],
    /** The text, and those that were joined with it. Nothing for other nodes. */
    texts: readonly ReplicaNode[],
    /** What was cut off from these. If that is undone, the change would reach further than its author saw. */
    private readonly cutOff: readonly ReplicaNode[],
    /** What was deleted in the text. Its author says nothing of that, and it may come back. */
    private readonly gone: readonly ReplicaNode[],
    /** The end of which it says something, wherever that is now. Nothing if it says something else. */
    private readonly end: string | undefined,
    /** What it does to a proposal, if that is what it changes. */
    private readonly proposal: ProposalUpdate | undefined,
    /** What has made the end, if it only says that this is proposed. */
    private readonly proposed: SplitChange | undefined,
  ) {
    super(opId);
    this.#cut = texts.filter(({ cutBy }) => cutBy?.effect === Effect.Done);
    for (const [text, by] of originsOf(texts)) {
      this.#origins.set(text, [...(this.#origins.get(text) ?? []), by]);
      for (const join of text.joins ?? []) if (!join.hasJoined) this.meet(join);
    }
  }

  meet(join: JoinChange): void {
    this.#joins.add(join);
    join.meet(this);
  }

  /** Whether it changes a text that was joined with another one, as neither author saw what the other one did. */
  partsFrom(join: JoinChange): boolean {
    return join.origins.some(([text, joinedBy]) => {
      if (joinedBy && this.knows(joinedBy)) return false;
      return this.#origins.get(text)?.some((by) => !join.knows(by ?? this)) === true;
    });
  }

  /** What others have carried out of it doesn't need it any more once it is only withdrawn. */
  override get exists(): boolean {
    return super.exists && !this.withdrawals;
  }

  protected override get isAgreed(): boolean {
    return this.agreement.isReached;
  }

  override get nodes(): ReplicaNode[] {
    return [];
  }

  override perform(editor: TreeEditor): void {
    const { part, update, records, proposal } = this;
    if (this.proposed?.isMadeForGood) return;
    const node = staying(this.node);
    // Also what is a part of the text for now: it may come apart again.
    const wholes = node.isText ? [node, ...(this.joined?.get(node) ?? [])] : [node];
    if (node.isText) for (const text of [node, ...this.#cut, ...this.cutOff, ...this.gone]) restoreCut(text, editor);
    const pieces =
      this.end === undefined
        ? [...wholes, ...editor.piecesOf(node, this)]
        : [editor.holderOfEnd(this.end, node, this)].filter((holder) => holder !== undefined);
    for (const piece of new Set(pieces)) {
      if (this.gone.includes(piece)) continue;
      const current = recordsOn(editor.properties.of(piece, part), pathOfRecords(update, proposal));
      if (records.every((kind, index) => index in current && current[index] === kind)) {
        if (proposal) editor.properties.updateProposal(piece, part, update, proposal, this, piece !== node);
        else if (piece === node) editor.properties.update(piece, part, update);
        else editor.properties.updatePiece(piece, part, update);
      }
    }
  }

  override addDelta(key: CounterKey, delta: number): void {
    super.addDelta(key, delta);
    for (const join of this.#joins) join.log?.invalidate(join);
    for (const control of [...this.carriedOutBy, ...this.agreement.carriedOutBy]) control.update();
  }
}

/** Lets what others have carried out of a proposal last, unless its author has undone that without knowing of them. */
class Agreement implements Reason {
  readonly carriedOutBy = new Set<DeltaControl>();

  constructor(private readonly proposal: UpdateChange) {}

  get exists(): boolean {
    return !this.proposal.isUndone;
  }

  get isReached(): boolean {
    return [...this.carriedOutBy].some(({ amount }) => amount);
  }
}

/** The path on which an update needs the records that its author saw. A proposal can be made again where others have taken it back. */
export function pathOfRecords({ path }: PropertyUpdate, proposal: ProposalUpdate | undefined): readonly string[] {
  return proposal ? proposal.place.path.slice(0, -1) : path;
}
