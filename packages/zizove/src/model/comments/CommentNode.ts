import { AtomSet } from "@zorvy/signals";
import { type Collection, collection } from "../../common/Collection.ts";
import { field, holds, nodeField, serialize } from "../../common/fields.ts";
import { CommentIdentity } from "../../common/identities.ts";
import { LocalRootNode } from "../localRoots/LocalRootNode.ts";
import type { RootRelationships } from "../relationships/RootRelationships.ts";
import { authorType, type RevisionAuthor } from "../revisions/isSameRevision.ts";
import { TreeBaseStyle } from "../styles/TreeBaseStyle.ts";
import type { CommentRange } from "./CommentRange.ts";
import { commentContentToPlainText } from "./commentContentToPlainText.ts";
import type { DocComments } from "./DocComments.ts";

/**
 * A comment, with its text as children. It is the root of a thread, to which a `CommentRange` in the text belongs, or
 * an answer in one.
 */
@CommentIdentity.identifyAndRegister
export class CommentNode extends LocalRootNode {
  /** From which the text inherits its formatting. */
  @nodeField(() => TreeBaseStyle, { keepsNode: true, madeOnUse: true }) accessor styles!: TreeBaseStyle;
  @field @holds(authorType) accessor author: RevisionAuthor | undefined;
  /** When it was written, and when it was last changed: ISO 8601. Files hold only the first. */
  @field @holds("string") accessor date: string | undefined;
  @field @holds("string") accessor lastEditDate: string | undefined;
  /** Whether the matter is settled. */
  @field accessor done = false;
  /** The id of the comment that this one answers. */
  @field @holds("string") accessor parentComment: string | undefined;
  /**
   * On the first comment of a copy of a thread, the id of the original's. The copy stays with the old words of text
   * that is moved as a tracked change.
   */
  @field @holds("string") accessor copyOf: string | undefined;

  readonly #answers = new AtomSet<string>();

  /** The ids of the answers in the order in which they were given, each under itself. */
  @serialize
  readonly answerComments: Collection<string, string> = collection<string, string>({
    get: (id) => (this.#answers.has(id) ? id : undefined),
    has: (id) => this.#answers.has(id),
    entries: () => this.#answers.entries(),
    set: (_, id) => this.setAnswerCommentId(id),
    remove: (id) => this.deleteAnswerCommentId(id),
  });

  /** All comments stand in one part of the file, which has relationships of its own. */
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
   * The stretch of text that the thread is about. Answers have none of their own, unless the comment is gone that they
   * answer.
   */
  get range(): CommentRange | undefined {
    return this.hasRoot ? this.root.commentRanges?.get(this._id) : undefined;
  }

  /** The comment of which this one is a copy, as long as that is there. */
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

  /** Makes another comment an answer to this one, whatever it has answered before. */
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

  /** Notes an answer down here only; its own record stays as it is. */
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

  /** The first answer has come, or the last has gone. */
  protected onAnswerPresenceChange(): void {}

  /** Gives the comment another id, by which its thread and its range find it from then on. */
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
