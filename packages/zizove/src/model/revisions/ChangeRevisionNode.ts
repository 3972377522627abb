import { field } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import type { Snapshot } from "../../common/SnapshotOptions.ts";
import { RevisionNode } from "./RevisionNode.ts";

/**
 * A tracked change of properties, in the `change` slot of the node whose properties they are. That node keeps the
 * values from before the change.
 */
@registerNodeType
export class ChangeRevisionNode extends RevisionNode {
  static override _typeName: string | undefined = "ChangeRevisionNode";

  /** What the change set, by member; `resetMarker` stands for what it removed. Replaced whole, never written into. */
  @field accessor diff: Snapshot = {};
}
