import { field, holds, nodeField } from "../../common/fields.ts";
import { AnyHeaderFooterKind } from "../../common/identities.ts";
import { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { InlineDrawingNode } from "../drawings/InlineDrawingNode.ts";
import { PictureMixin } from "../drawings/PictureMixin.ts";
import { LocalRootNode } from "../localRoots/LocalRootNode.ts";
import type { RootRelationships } from "../relationships/RootRelationships.ts";
import { TreeBaseStyle } from "../styles/TreeBaseStyle.ts";
import { type RelativeSize, relativeSizeType, type Shape, shapeType } from "./Shape.ts";

/**
 * A shape in a figure. It may be filled with a picture; its children are the paragraphs and tables that stand in it.
 */
@registerNodeType
export class ShapeNode extends PictureMixin(ModelTreeNode) {
  static override _typeName: string | undefined = "ShapeNode";

  @field @holds(shapeType) accessor shape!: Shape;
  @nodeField(() => TreeBaseStyle, { keepsNode: true, madeOnUse: true }) accessor styles!: TreeBaseStyle;
}

/**
 * What shows of a drawing that is kept raw: a text box, a group of shapes, an old picture, the room of a chart. Its
 * children are shapes, with those that others cover first. It is only shown: a save writes the element that it was read
 * from.
 */
@registerNodeType
export class FigureNode extends LocalRootNode {
  static override _typeName: string | undefined = "FigureNode";

  /** The frame, which also says whether the figure floats. */
  @nodeField(() => InlineDrawingNode) accessor drawing!: InlineDrawingNode;
  /** For a horizontal rule: the share of its line that it fills, in place of the frame's width. */
  @field @holds("number") accessor lineShare: number | undefined;
  /** For a figure that floats: what holds in place of the frame's size. */
  @field @holds(relativeSizeType) accessor relativeSize: RelativeSize | undefined;

  get shapes(): ShapeNode[] {
    return [...this.stableChildren] as ShapeNode[];
  }

  /** The place in the text that the figure belongs to. */
  get holder(): ModelTreeNode {
    return this.assertedBase as ModelTreeNode;
  }

  override get currentRels(): RootRelationships | undefined {
    return this.holder.currentRels;
  }
}

/** Whether a node stands in a header or a footer, be it in a text box there. */
export function isInHeaderOrFooter(node: ModelTreeNode): boolean {
  const root = node.hasLocalRoot ? node.localRoot : undefined;
  return FigureNode.is(root) ? isInHeaderOrFooter(root.holder) : AnyHeaderFooterKind.is(root);
}
