import { field, hasType } from "../../common/fields.ts";
import { RevisionCommentAnswerIdentity } from "../../common/identities.ts";
import { CommentNode } from "./CommentNode.ts";

/** A reply in the discussion of a revision. */
@RevisionCommentAnswerIdentity.identifyAndRegister
export class RevisionCommentAnswerNode extends CommentNode {
  /** Whether the reply accepts the revision ("a") or rejects it ("r"). */
  @field @hasType("string") accessor decision: "a" | "r" | undefined;
}
