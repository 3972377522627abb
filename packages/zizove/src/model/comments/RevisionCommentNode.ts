import { field, hasType } from "../../common/fields.ts";
import { RevisionCommentIdentity } from "../../common/identities.ts";
import { CommentNode } from "./CommentNode.ts";

/** Text with the formatting that a resolved discussion keeps. */
export interface CommentTextRun {
  text: string;
  b?: boolean;
  strike?: boolean;
}

/** The discussion of a revision. It only consists of replies until the revision is accepted or rejected. */
@RevisionCommentIdentity.identifyAndRegister
export class RevisionCommentNode extends CommentNode {
  /** The id of the revision that is discussed. */
  @field @hasType("string") accessor revisionId: string | undefined;
  /** The changed text, saved when the revision was accepted or rejected. */
  @field @hasType({ richText: [{ text: "string", b: "boolean", strike: "boolean" }] }) accessor finalization:
    | { richText: readonly CommentTextRun[] }
    | undefined;

  get hasDiscussion(): boolean {
    return this.hasAnswers || this.finalization !== undefined;
  }

  protected override onAnswerPresenceChange(): void {
    if (this.hasRoot) this.root.comments?.invalidateRevisionViews(this.revisionId);
  }
}
