import type { ModelTreeNode } from "../common/ModelTreeNode.ts";
import { RangeBase } from "./RangeBase.ts";

/** The nodes from one to another in the order of the document, both with all that is in them. */
export class NodeRange extends RangeBase<ModelTreeNode> {}
