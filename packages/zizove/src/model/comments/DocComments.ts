import { AtomMap } from "@zorvy/signals";
import { BasedNode } from "../../common/BasedNode.ts";
import { type Collection, collection } from "../../common/Collection.ts";
import { createNodeFromData, nodeField, serialize } from "../../common/fields.ts";
import { RevisionCommentIdentity } from "../../common/identities.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { RootRelationships } from "../relationships/RootRelationships.ts";
import { CommentNode } from "./CommentNode.ts";
import type { RevisionCommentNode } from "./RevisionCommentNode.ts";

/** The comments of a document in the order in which they were added, including replies. */
@registerNodeType
export class DocComments extends BasedNode {
  static override _typeName: string | undefined = "DocComments";

  /** The relationships that comments refer to. */
  @nodeField(() => RootRelationships, { keepsNode: true }) accessor rels: RootRelationships = new RootRelationships();

  readonly #comments = new AtomMap<string, CommentNode>();
  readonly #discussions = new AtomMap<string, RevisionCommentNode>();

  /** The comments by id. */
  @serialize
  readonly collection: Collection<string, CommentNode> = collection<string, CommentNode>({
    get: (id) => this.#comments.get(id),
    has: (id) => this.#comments.has(id),
    entries: () => this.#comments.entries(),
    set: (_, comment) => this.addComment(createNodeFromData(comment, CommentNode) as CommentNode),
    remove: (id) => this.removeComment(id),
    classOf: () => CommentNode,
  });

  get isEmpty(): boolean {
    return this.#comments.size === 0;
  }

  getComment(id: string | undefined): CommentNode | undefined {
    return id === undefined ? undefined : this.#comments.get(id);
  }

  /** Returns the discussion of a revision. */
  getRevisionComment(revisionId: string): RevisionCommentNode | undefined {
    return this.#discussions.get(revisionId);
  }

  addComment(comment: CommentNode): this {
    const previous = this.#comments.get(comment._id);
    // The base is set first, because observers of the comments immediately read the range of each comment.
    this.#comments.set(comment._id, comment.setBase(this));
    if (previous !== comment) previous?.destroy();
    if (RevisionCommentIdentity.is(comment) && comment.revisionId !== undefined) {
      this.#discussions.set(comment.revisionId, comment);
      this.invalidateRevisionViews(comment.revisionId);
    }
    return this;
  }

  removeComment(id: string): this {
    const comment = this.#comments.get(id);
    if (!comment) return this;
    this.#comments.delete(id);
    this.markChanged();
    if (RevisionCommentIdentity.is(comment) && this.#discussions.get(comment.revisionId!) === comment) {
      this.#discussions.delete(comment.revisionId!);
      this.invalidateRevisionViews(comment.revisionId);
    }
    comment.destroy();
    return this;
  }

  clear(): void {
    for (const id of [...this.#comments.keys()]) this.removeComment(id);
  }

  /** Updates the key of a comment after its id has changed. The order of the comments stays the same. */
  rename(previousId: string, comment: CommentNode): void {
    if (this.#comments.get(previousId) !== comment) return;
    const entries = [...this.#comments.values()].map((entry) => [entry._id, entry] as const);
    this.#comments.clear();
    for (const [id, entry] of entries) this.#comments.set(id, entry);
  }

  /** Updates the display of a revision, which depends on whether it has a discussion. */
  invalidateRevisionViews(revisionId: string | undefined): void {
    const revisions = revisionId !== undefined && this.hasRoot ? this.root.revisions : undefined;
    const node = revisions?.getRevisionById(revisionId!)?.getTreeNode();
    if (node) revisions!.invalidate(node);
  }
}
