import { assertIsDefined } from "@zorvy/utils";
import { AnchorEndNode, AnchorNode } from "../../common/AnchorNode.ts";
import { field, holds } from "../../common/fields.ts";
import { CommentRangeEndIdentity, CommentRangeIdentity } from "../../common/identities.ts";
import type { CommentNode } from "./CommentNode.ts";

@CommentRangeEndIdentity.identifyAndRegister
export class CommentRangeEnd extends AnchorEndNode {}

/** The stretch of text that a thread of comments is about. */
@CommentRangeIdentity.identifyAndRegister
export class CommentRange extends AnchorNode {
  /** The id of the comment that the thread begins with. */
  @field @holds("string") accessor commentId: string | undefined;

  constructor(id?: string) {
    super(id);
    this.whenRoot((root) => {
      root.commentRanges?.add(this);
      this.onDestroy(() => root.commentRanges?.delete(this));
    });
  }

  protected override getEndNode(): AnchorEndNode {
    return new CommentRangeEnd();
  }

  /** Whether the comment exists: text may have been copied without it. */
  get hasComment(): boolean {
    return this.#comment !== undefined;
  }

  get comment(): CommentNode {
    const comment = this.#comment;
    assertIsDefined(comment, `Cannot associate commentId ${this.commentId} with comment!!!`);
    return comment;
  }

  get #comment(): CommentNode | undefined {
    return this.hasRoot ? this.root.comments?.getComment(this.commentId) : undefined;
  }

  setCommentId(id: string): this {
    const ranges = this.hasRoot ? this.root.commentRanges : undefined;
    ranges?.delete(this);
    this.commentId = id;
    ranges?.add(this);
    return this;
  }
}
