import type { CounterKey } from "../controls/ControlledValue.ts";
import type { JoinChange } from "./JoinChange.ts";
import { type PropertyUpdate, recordTypesOn } from "./properties.ts";
import { type ReplicaNode, remainingNodeOf } from "./ReplicaNode.ts";
import { restoreSplit, textOriginsOf } from "./SplitChange.ts";
import { Effect, TreeChange } from "./TreeChange.ts";
import type { TreeEditor } from "./TreeEditor.ts";

/**
 * Changes the properties of a node or of one of its sentinels. Has no effect if the record that its author changed no
 * longer exists or has another type.
 */
export class UpdateChange extends TreeChange {
  /**
   * The texts, and those from which they were split off or with which they were joined, with the changes that have done
   * so.
   */
  readonly #origins = new Map<ReplicaNode, (TreeChange | undefined)[]>();
  /** The joins of these texts that were not in effect for the author, or were made concurrently. */
  readonly #joins = new Set<JoinChange>();

  /**
   * Texts that the author saw as part of this one, after they were split off from another text. They stay part of this
   * one if the split is undone.
   */
  readonly #cut: readonly ReplicaNode[];

  constructor(
    opId: string,
    private readonly node: ReplicaNode,
    private readonly part: "own" | "head" | "tail",
    private readonly update: PropertyUpdate,
    /** The types of the records on the path, as the author saw them. */
    private readonly records: readonly unknown[],
    /** The text and those joined with it. Empty for other nodes. */
    texts: readonly ReplicaNode[],
    /**
     * The nodes split off from these texts. If that split is undone, the change would otherwise apply to more text than
     * its author saw.
     */
    private readonly cutOff: readonly ReplicaNode[],
    /** The deleted nodes in the text. The change doesn't apply to them, and they may be restored. */
    private readonly gone: readonly ReplicaNode[],
    /**
     * The id of the node end whose properties are changed, or `undefined` if the change affects other properties.
     */
    private readonly end: string | undefined,
  ) {
    super(opId);
    this.#cut = texts.filter(({ cutBy }) => cutBy?.effect === Effect.Done);
    for (const [text, by] of textOriginsOf(texts)) {
      this.#origins.set(text, [...(this.#origins.get(text) ?? []), by]);
      for (const join of text.joins ?? []) if (!join.hasJoined) this.meet(join);
    }
  }

  meet(join: JoinChange): void {
    this.#joins.add(join);
    join.meet(this);
  }

  /** Whether the change formats a text that was concurrently joined with another one. */
  conflictsWith(join: JoinChange): boolean {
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
    const node = remainingNodeOf(this.node);
    // Includes the parts that are currently joined with the text, because they may be separated again.
    const wholes = node.isText ? [node, ...(this.joined?.get(node) ?? [])] : [node];
    if (node.isText) for (const text of [node, ...this.#cut, ...this.cutOff, ...this.gone]) restoreSplit(text, editor);
    const pieces =
      this.end === undefined
        ? [...wholes, ...editor.partsOf(node, this)]
        : [editor.holderOfEnd(this.end, node, this)].filter((holder) => holder !== undefined);
    for (const piece of new Set(pieces)) {
      if (this.gone.includes(piece)) continue;
      const current = recordTypesOn(editor.properties.of(piece, part), update.path);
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
