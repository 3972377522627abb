import { field, hasType } from "../../common/fields.ts";
import { BookmarkEndIdentity } from "../../common/identities.ts";
import { ModelLeafNode } from "../../common/ModelTreeNode.ts";

/** The end marker of a bookmark. A bookmark without one marks a single position. */
@BookmarkEndIdentity.identifyAndRegister
export class BookmarkEndNode extends ModelLeafNode {
  /** The id of the bookmark, the same as that of its start marker. */
  @field @hasType("number") accessor id: number | undefined;

  constructor(id?: string) {
    super(id);
    this.whenRoot(() => this.ensureInit());
  }

  override get length(): number {
    return 0;
  }

  override init(): void {
    super.init();
    this.root.bookmarks?.addEnd(this);
  }

  override destroy(): void {
    if (this.hasRoot) this.root.bookmarks?.removeEnd(this);
    super.destroy();
  }
}
