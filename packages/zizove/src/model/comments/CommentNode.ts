import { AtomSet } from "@zorvy/signals";
import { type Collection, collection } from "../../common/Collection.ts";
import { field, hasType, nodeField, serialize } from "../../common/fields.ts";
import { CommentIdentity } from "../../common/identities.ts";
import { LocalRootNode } from "../localRoots/LocalRootNode.ts";
import type { RootRelationships } from "../relationships/RootRelationships.ts";
import { authorType, type RevisionAuthor } from "../revisions/isSameRevision.ts";
import { TreeBaseStyle } from "../styles/TreeBaseStyle.ts";
import type { CommentRange } from "./CommentRange.ts";
import { commentContentToPlainText } from "./commentContentToPlainText.ts";
import type { DocComments } from "./DocComments.ts";

/**
 * A comment, with its text as children. It is either the first comment of a thread, which a `CommentRange` connects
 * with the text, or a reply.
 */
@CommentIdentity.identifyAndRegister
export class CommentNode extends LocalRootNode {
  /** The formatting that the text of the comment inherits. */
  @nodeField(() => TreeBaseStyle, { keepsNode: true, madeOnUse: true }) accessor styles!: TreeBaseStyle;
  @field @hasType(authorType) accessor author: RevisionAuthor | undefined;
  /** When the comment was written, and when it was last edited, as ISO 8601. Files only contain `date`. */
  @field @hasType("string") accessor date: string | undefined;
  @field @hasType("string") accessor lastEditDate: string | undefined;
  /** Whether the comment is resolved. */
  @field accessor done = false;
  /** The id of the comment that this one replies to. */
  @field @hasType("string") accessor parentComment: string | undefined;
  /**
   * On the first comment of a copied thread, the id of the original. Such a copy stays with the deleted text when text
   * with comments is moved as a revision.
   */
  @field @hasType("string") accessor copyOf: string | undefined;

  readonly #answers = new AtomSet<string>();

  /** The ids of the replies in chronological order. Each id is both key and value. */
  @serialize
  readonly answerComments: Collection<string, string> = collection<string, string>({
    get: (id) => (this.#answers.has(id) ? id : undefined),
    has: (id) => this.#answers.has(id),
    entries: () => this.#answers.entries(),
    set: (_, id) => this.setAnswerCommentId(id),
    remove: (id) => this.deleteAnswerCommentId(id),
  });

  /** All comments are stored in one part of the file, which has its own relationships. */
  override get currentRels(): RootRelationships | undefined {
    return this.#comments?.rels;
  }

  get hasAnswers(): boolean {
    return this.#answers.size > 0;
  }

  get text(): string {
    return commentContentToPlainText(this);
  }

  /**
   * The range of text that the thread refers to. A reply has one only if the comment that it replies to was deleted.
   */
  get range(): CommentRange | undefined {
    return this.hasRoot ? this.root.commentRanges?.get(this._id) : undefined;
  }

  /** The comment that this one was copied from, or `undefined` if it was deleted. */
  get original(): CommentNode | undefined {
    return this.#comments?.getComment(this.copyOf);
  }

  get #comments(): DocComments | undefined {
    return this.hasRoot ? this.root.comments : undefined;
  }

  setParentComment(id: string | undefined): this {
    this.parentComment = id;
    return this;
  }

  /** Makes another comment a reply to this one, and removes it from its previous thread. */
  addAnswer(id: string): this {
    const comments = this.#comments;
    const answer = comments?.getComment(id);
    if (answer && answer.parentComment !== this._id) {
      comments!.getComment(answer.parentComment)?.removeAnswer(id);
      answer.setParentComment(this._id);
    }
    this.setAnswerCommentId(id);
    return this;
  }

  removeAnswer(id: string): this {
    this.#comments?.getComment(id)?.setParentComment(undefined);
    this.deleteAnswerCommentId(id);
    return this;
  }

  /** Only updates the list of replies, not the reply itself. */
  setAnswerCommentId(id: string): void {
    this.#changeAnswers(() => this.#answers.add(id));
  }

  deleteAnswerCommentId(id: string): void {
    this.#changeAnswers(() => this.#answers.delete(id));
  }

  #changeAnswers(change: () => void): void {
    const { hasAnswers } = this;
    change();
    this.markChanged();
    if (this.hasAnswers !== hasAnswers) this.onAnswerPresenceChange();
  }

  /** Called after the first reply was added, or the last one removed. */
  protected onAnswerPresenceChange(): void {}

  /** Changes the id of the comment, and all references to it in its thread and range. */
  override refreshId(id?: string): this {
    const previousId = this._id;
    const comments = this.#comments;
    const { range } = this;
    super.refreshId(id);
    comments?.rename(previousId, this);
    range?.setCommentId(this._id);
    for (const answer of this.#answers) comments?.getComment(answer)?.setParentComment(this._id);
    comments?.getComment(this.parentComment)?.removeAnswer(previousId).addAnswer(this._id);
    return this;
  }
}
