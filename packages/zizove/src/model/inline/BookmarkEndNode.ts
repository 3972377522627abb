import { field } from "../../common/fields.ts";
import { BookmarkEndIdentity } from "../../common/identities.ts";
import { ModelLeafNode } from "../../common/ModelTreeNode.ts";

/** Where the text of a bookmark ends. A bookmark without one is only a place. */
@BookmarkEndIdentity.identifyAndRegister
export class BookmarkEndNode extends ModelLeafNode {
  /** The bookmark's id. */
  @field accessor id: number | undefined;

  override get length(): number {
    return 0;
  }
}
