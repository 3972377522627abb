import { registerNodeType } from "../../common/nodeTypes.ts";
import { RevisionNode } from "./RevisionNode.ts";

/** Marks what holds it in its `ins` slot as inserted. */
@registerNodeType
export class InsRevisionNode extends RevisionNode {
  static override _typeName: string | undefined = "InsRevisionNode";
}

/** Marks what holds it in its `del` slot as deleted. */
@registerNodeType
export class DelRevisionNode extends RevisionNode {
  static override _typeName: string | undefined = "DelRevisionNode";
}
