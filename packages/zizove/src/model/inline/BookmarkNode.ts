import { field, hasType } from "../../common/fields.ts";
import { BookmarkIdentity } from "../../common/identities.ts";
import { ModelLeafNode } from "../../common/ModelTreeNode.ts";

/** The start marker of a bookmark: a named position or range that links and fields refer to. */
@BookmarkIdentity.identifyAndRegister
export class BookmarkNode extends ModelLeafNode {
  @field @hasType("number") accessor id: number | undefined;
  @field @hasType("string") accessor name: string | undefined;
  /** The first and last column of a bookmark on table columns. */
  @field @hasType("number") accessor colFirst: number | undefined;
  @field @hasType("number") accessor colLast: number | undefined;

  constructor(id?: string) {
    super(id);
    this.whenRoot(() => this.ensureInit());
  }

  override get length(): number {
    return 0;
  }

  get isHidden(): boolean {
    return this.name?.startsWith("_") ?? false;
  }

  /** Whether the bookmark was created by a table of contents to refer to a heading. */
  get isTocHeading(): boolean {
    return /^_Toc\d+$/.test(this.name ?? "");
  }

  override init(): void {
    super.init();
    this.root.bookmarks?.add(this);
  }

  override destroy(): void {
    if (this.hasRoot) this.root.bookmarks?.remove(this);
    super.destroy();
  }
}
