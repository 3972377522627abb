import type { ModelTreeNode } from "../common/ModelTreeNode.ts";
import { RangeBase } from "./RangeBase.ts";

/** The nodes from one node to another in document order, both with all their descendants. */
export class NodeRange extends RangeBase<ModelTreeNode> {}
