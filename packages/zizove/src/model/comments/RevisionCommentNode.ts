import { field, holds } from "../../common/fields.ts";
import { RevisionCommentIdentity } from "../../common/identities.ts";
import { CommentNode } from "./CommentNode.ts";

/** A piece of text with what little formatting a settled discussion keeps. */
export interface CommentTextRun {
  text: string;
  b?: boolean;
  strike?: boolean;
}

/** The discussion of a tracked change: its answers are all it has to say until the change is settled. */
@RevisionCommentIdentity.identifyAndRegister
export class RevisionCommentNode extends CommentNode {
  /** The change that is discussed. */
  @field @holds("string") accessor revisionId: string | undefined;
  /** What the change was about, kept when it was settled. */
  @field @holds({ richText: [{ text: "string", b: "boolean", strike: "boolean" }] }) accessor finalization:
    | { richText: readonly CommentTextRun[] }
    | undefined;

  get hasDiscussion(): boolean {
    return this.hasAnswers || this.finalization !== undefined;
  }

  protected override onAnswerPresenceChange(): void {
    if (this.hasRoot) this.root.comments?.invalidateRevisionViews(this.revisionId);
  }
}
