import { field, holds } from "../../common/fields.ts";
import { UnsupportedTreeIdentity } from "../../common/identities.ts";
import { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import type { RawCommentMark } from "../comments/rawCommentMarks.ts";

/** Content that the program doesn't understand, kept whole in `unsupported` and written back as it came. */
@UnsupportedTreeIdentity.identifyAndRegister
export class UnsupportedTreeNode extends ModelTreeNode {
  /** The relationships that the content refers to. */
  @field @holds(["string"]) accessor usedRelationshipIds: readonly string[] = [];
  /** The marks of comments that stand in the content, if there are any. */
  @field @holds([{ tag: "string", id: "number" }]) accessor commentMarks: readonly RawCommentMark[] | undefined;

  override get length(): number {
    return 0;
  }
}
