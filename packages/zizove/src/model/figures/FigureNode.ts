import { field, hasType, nodeField } from "../../common/fields.ts";
import { AnyHeaderFooterKind } from "../../common/identities.ts";
import { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { InlineDrawingNode } from "../drawings/InlineDrawingNode.ts";
import { PictureMixin } from "../drawings/PictureMixin.ts";
import { LocalRootNode } from "../localRoots/LocalRootNode.ts";
import type { RootRelationships } from "../relationships/RootRelationships.ts";
import { TreeBaseStyle } from "../styles/TreeBaseStyle.ts";
import { type RelativeSize, relativeSizeType, type Shape, shapeType } from "./Shape.ts";

/** A shape in a figure, optionally filled with a picture. Its children are the paragraphs and tables in it. */
@registerNodeType
export class ShapeNode extends PictureMixin(ModelTreeNode) {
  static override _typeName: string | undefined = "ShapeNode";

  @field @hasType(shapeType) accessor shape!: Shape;
  @nodeField(() => TreeBaseStyle, { keepsNode: true, madeOnUse: true }) accessor styles!: TreeBaseStyle;
}

/**
 * The displayed content of a drawing that isn't supported for editing: a text box, a group of shapes, a VML picture, a
 * placeholder for a chart. Its children are shapes, ordered from back to front. It is never saved: the original element
 * is written instead.
 */
@registerNodeType
export class FigureNode extends LocalRootNode {
  static override _typeName: string | undefined = "FigureNode";

  /** The frame, which also determines whether the figure floats. */
  @nodeField(() => InlineDrawingNode) accessor drawing!: InlineDrawingNode;
  /** The length of a horizontal rule as a fraction of its line. Replaces the width of the frame. */
  @field @hasType("number") accessor lineShare: number | undefined;
  /** The size of a floating figure relative to the page. Replaces the size of the frame. */
  @field @hasType(relativeSizeType) accessor relativeSize: RelativeSize | undefined;

  get shapes(): ShapeNode[] {
    return [...this.stableChildren] as ShapeNode[];
  }

  /** The node in the text that the figure belongs to. */
  get holder(): ModelTreeNode {
    return this.assertedBase as ModelTreeNode;
  }

  override get currentRels(): RootRelationships | undefined {
    return this.holder.currentRels;
  }
}

/** Whether a node is in a header or footer, or in a text box there. */
export function isInHeaderOrFooter(node: ModelTreeNode): boolean {
  const root = node.hasLocalRoot ? node.localRoot : undefined;
  return FigureNode.is(root) ? isInHeaderOrFooter(root.holder) : AnyHeaderFooterKind.is(root);
}
