import { field, holds } from "../../common/fields.ts";
import { RevisionCommentAnswerIdentity } from "../../common/identities.ts";
import { CommentNode } from "./CommentNode.ts";

/** An answer in the discussion of a tracked change. */
@RevisionCommentAnswerIdentity.identifyAndRegister
export class RevisionCommentAnswerNode extends CommentNode {
  /** Whether the answer accepts the change, "a", or rejects it, "r". */
  @field @holds("string") accessor decision: "a" | "r" | undefined;
}
