import type { CounterKey } from "../controls/ControlledValue.ts";
import { originsOf, restoreCut } from "./CutChange.ts";
import type { JoinChange } from "./JoinChange.ts";
import { type PropertyUpdate, recordsOn } from "./properties.ts";
import { type ReplicaNode, staying } from "./ReplicaNode.ts";
import { Effect, TreeChange } from "./TreeChange.ts";
import type { TreeEditor } from "./TreeEditor.ts";

/**
 * Changes the properties of a node, or of one of its sentinels. It does nothing where the record that its author
 * changed is gone, or has become one of another kind: what is left of the change would mean nothing there.
 */
export class UpdateChange extends TreeChange {
  /** The texts, and those from which they were cut or that were joined with them, with what has done so. */
  readonly #origins = new Map<ReplicaNode, (TreeChange | undefined)[]>();
  /** The joins of these texts that were not in effect for its author, or that others have made meanwhile. */
  readonly #joins = new Set<JoinChange>();

  /**
   * What was cut off from other texts for its author, before it was joined with this one. It stays a part of this if
   * the cut is undone.
   */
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

  override get nodes(): ReplicaNode[] {
    return [];
  }

  override perform(editor: TreeEditor): void {
    const { part, update, records } = this;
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
      const current = recordsOn(editor.properties.of(piece, part), update.path);
      if (records.every((kind, index) => index in current && current[index] === kind)) {
        if (piece === node) editor.properties.update(piece, part, update);
        else editor.properties.updatePiece(piece, part, update);
      }
    }
  }

  override addDelta(key: CounterKey, delta: number): void {
    super.addDelta(key, delta);
    for (const join of this.#joins) join.log?.invalidate(join);
  }
}
