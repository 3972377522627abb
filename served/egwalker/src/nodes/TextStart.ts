import type { JoinChange } from "./JoinChange.ts";
import type { ReplicaNode } from "./ReplicaNode.ts";
import type { TextItem } from "./TextEntry.ts";

/** Where a piece of text begins: at the start of a sequence or at a cut. It ends where the next one begins. */
export interface TextStart {
  readonly item: TextItem;
  /** The node that has the piece. Nothing for a cut that isn't in effect. */
  owner: ReplicaNode | undefined;
  /** The node that begins here, unless it was joined with the one before. */
  readonly home: ReplicaNode | undefined;
  /** The joins of two texts whose authors saw no letter between this and the second one. */
  joins?: readonly JoinChange[];
}

/** A stretch of text that was in one node: from a start to where the next one was, or to the end of the sequence. */
export interface TextRange {
  readonly start: TextStart;
  readonly end: TextItem | undefined;
}
