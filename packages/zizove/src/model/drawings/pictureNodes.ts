import { BasedNode } from "../../common/BasedNode.ts";
import { nodeField } from "../../common/fields.ts";
import { BasedPictureIdentity, IgnoredTreePictureIdentity, TreePictureIdentity } from "../../common/identities.ts";
import { ModelLeafNode } from "../../common/ModelTreeNode.ts";
import { RunTreeStyle } from "../styles/RunTreeStyle.ts";
import { PictureMixin } from "./PictureMixin.ts";

/** A picture among the text of a paragraph. */
abstract class PictureLeaf extends PictureMixin(ModelLeafNode) {
  static override get needs() {
    return [["drawing"]];
  }

  /** The formatting of the run that the picture is. */
  @nodeField(() => RunTreeStyle, { keepsNode: true, madeOnUse: true }) accessor styles!: RunTreeStyle;

  /** A floating picture takes no place in the text. */
  override get length(): number {
    return this.isAnchor ? 0 : 1;
  }
}

/** A picture that is laid out and drawn. */
@TreePictureIdentity.identifyAndRegister
export class TreePictureNode extends PictureLeaf {}

/** A floating picture that isn't placed and wrapped in the usual ways. It is drawn, and saved as it came. */
@IgnoredTreePictureIdentity.identifyAndRegister
export class IgnoredTreePictureNode extends PictureLeaf {}

/** A picture outside the text: behind the page, or in place of a list's bullets. */
@BasedPictureIdentity.identifyAndRegister
export class BasedPictureNode extends PictureMixin(BasedNode) {}
