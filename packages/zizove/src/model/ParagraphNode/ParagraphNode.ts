import { nodeField } from "../../common/fields.ts";
import { ParagraphIdentity } from "../../common/identities.ts";
import { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { findNodeType } from "../../common/nodeTypes.ts";
import { ParagraphGlyphNode } from "./ParagraphGlyphNode.ts";

/** A paragraph of text. Its children are leaves, and the last of them is its mark. */
@ParagraphIdentity.identifyAndRegister
export class ParagraphNode extends ModelTreeNode {
  /** The paragraph's own properties, and the lookup of those that it inherits. */
  @nodeField(() => findNodeType("ParagraphTreeStyle"), { keepsNode: true, madeOnUse: true }) accessor styles: any;

  static override get Tail() {
    return ParagraphGlyphNode;
  }

  override get length(): number {
    return 0;
  }

  get glyphNode(): ParagraphGlyphNode {
    return this.tail as ParagraphGlyphNode;
  }
}
