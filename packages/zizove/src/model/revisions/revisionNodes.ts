import { registerNodeType } from "../../common/nodeTypes.ts";
import { RevisionNode } from "./RevisionNode.ts";

/** Marks the node with this revision in its `ins` member as inserted. */
@registerNodeType
export class InsRevisionNode extends RevisionNode {
  static override _typeName: string | undefined = "InsRevisionNode";
}

/** Marks the node with this revision in its `del` member as deleted. */
@registerNodeType
export class DelRevisionNode extends RevisionNode {
  static override _typeName: string | undefined = "DelRevisionNode";
}
