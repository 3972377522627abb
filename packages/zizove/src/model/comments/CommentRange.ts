import { assertIsDefined } from "@zorvy/utils";
import { AnchorEndNode, AnchorNode } from "../../common/AnchorNode.ts";
import { field, hasType } from "../../common/fields.ts";
import { CommentRangeEndIdentity, CommentRangeIdentity } from "../../common/identities.ts";
import type { CommentNode } from "./CommentNode.ts";

@CommentRangeEndIdentity.identifyAndRegister
export class CommentRangeEnd extends AnchorEndNode {}

/** The range of text that a comment thread refers to. */
@CommentRangeIdentity.identifyAndRegister
export class CommentRange extends AnchorNode {
  /** The id of the first comment of the thread. */
  @field @hasType("string") accessor commentId: string | undefined;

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

  /** Whether the comment exists. Text can be copied without its comments. */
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
