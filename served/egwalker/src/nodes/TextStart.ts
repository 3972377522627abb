import type { JoinChange } from "./JoinChange.ts";
import type { ReplicaNode } from "./ReplicaNode.ts";
import type { TextItem } from "./TextEntry.ts";

/** The start of a piece of text: that of a sequence, or a split. The piece ends where the next one begins. */
export interface TextStart {
  readonly item: TextItem;
  /** The node that has the piece. `undefined` for a split that isn't in effect. */
  owner: ReplicaNode | undefined;
  /** The node that begins here, unless it was joined with the previous one. */
  readonly home: ReplicaNode | undefined;
  /** The joins whose authors saw no character between this start and the second text. */
  joins?: readonly JoinChange[];
}

/**
 * A range of text that was in one node: from a start to the next start at that time, or to the end of the sequence.
 */
export interface TextRange {
  readonly start: TextStart;
  readonly end: TextItem | undefined;
}
