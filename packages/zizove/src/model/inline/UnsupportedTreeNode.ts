import { field, hasType } from "../../common/fields.ts";
import { UnsupportedTreeIdentity } from "../../common/identities.ts";
import { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import type { UnsupportedCommentMark } from "../comments/unsupportedCommentMarks.ts";

/** Unsupported content. It is stored unchanged in `unsupported`, and written back to the file. */
@UnsupportedTreeIdentity.identifyAndRegister
export class UnsupportedTreeNode extends ModelTreeNode {
  /** The ids of the relationships that the content refers to. */
  @field @hasType(["string"]) accessor usedRelationshipIds: readonly string[] = [];
  /** The comment markers within the content. */
  @field @hasType([{ tag: "string", id: "number" }]) accessor commentMarks:
    | readonly UnsupportedCommentMark[]
    | undefined;

  override get length(): number {
    return 0;
  }
}
