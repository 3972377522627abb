import { BasedNode } from "../../common/BasedNode.ts";
import { nodeField } from "../../common/fields.ts";
import { BasedPictureIdentity, IgnoredTreePictureIdentity, TreePictureIdentity } from "../../common/identities.ts";
import { ModelLeafNode } from "../../common/ModelTreeNode.ts";
import { RunTreeStyle } from "../styles/RunTreeStyle.ts";
import { PictureMixin } from "./PictureMixin.ts";

/** A picture in the text of a paragraph. */
abstract class PictureLeaf extends PictureMixin(ModelLeafNode) {
  static override get needs() {
    return [["drawing"]];
  }

  /** The formatting of the run with the picture. */
  @nodeField(() => RunTreeStyle, { keepsNode: true, madeOnUse: true }) accessor styles!: RunTreeStyle;

  /** A floating picture takes up no space in the text. */
  override get length(): number {
    return this.isAnchor ? 0 : 1;
  }
}

/** A picture that can be edited. */
@TreePictureIdentity.identifyAndRegister
export class TreePictureNode extends PictureLeaf {}

/** A floating picture whose position or wrapping isn't supported for editing. It is displayed, and saved unchanged. */
@IgnoredTreePictureIdentity.identifyAndRegister
export class IgnoredTreePictureNode extends PictureLeaf {}

/** A picture outside the text: a page background or the bullet of a list. */
@BasedPictureIdentity.identifyAndRegister
export class BasedPictureNode extends PictureMixin(BasedNode) {}
