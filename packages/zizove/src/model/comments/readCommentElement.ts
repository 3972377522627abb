import type { StopCounter, Task } from "@zorvy/utils";
import { get, matchElementTypeFromConfig, type Typed, type TypedElement } from "@zorvy/xsd-types";
import { unwrapBlockTags } from "../../elements/structuredTags.ts";
import { ensureLastParagraph } from "../paragraphs/ensureLastParagraph.ts";
import type { AuthorAccount } from "../people/readPeople.ts";
import { CommentNode } from "./CommentNode.ts";
import { commentRichTextRuns } from "./commentRichText.ts";
import { RevisionCommentAnswerNode } from "./RevisionCommentAnswerNode.ts";
import { RevisionCommentNode } from "./RevisionCommentNode.ts";
import { parseRevisionCommentId, type RevisionCommentIntent } from "./revisionCommentId.ts";

/** The members of the import context that are needed to read a comment. */
export interface CommentImport {
  readonly stopCounter: StopCounter;
  /** Reads a paragraph, a table or another block, and inserts it at the start of the comment. */
  readBlock(element: TypedElement, comment: CommentNode): Task<unknown>;
  /** Closes the fields and bookmarks that are still open at the end of the comment. */
  closeStory(): void;
  readonly commentsBuilder: {
    setComment(comment: CommentNode, id: number, paraId: string, intent?: RevisionCommentIntent): void;
  };
}

/** Creates a comment from its element. Blocks are read from last to first, like all text. */
export function* readCommentElement(
  element: Typed<"w:CT_Comment">,
  accounts: ReadonlyMap<string, AuthorAccount>,
  context: CommentImport,
): Task<CommentNode> {
  const revisionId = parseRevisionCommentId(element._id);
  const comment = createComment(element, accounts.get(element.author!), revisionId);
  let paraId = "";
  try {
    for (const block of unwrapBlockTags(element.children).toReversed()) {
      if (context.stopCounter.incStopCounter()) yield;
      yield* context.readBlock(block, comment);
      if (!paraId && matchElementTypeFromConfig(block, get("w:CT_P"))) paraId = block.paraId ?? "";
    }
  } finally {
    if (!revisionId) ensureLastParagraph(comment);
    context.closeStory();
  }
  const intent = revisionId?.type === "root" ? revisionId.intent : undefined;
  if (RevisionCommentNode.is(comment)) {
    const richText = commentRichTextRuns(comment);
    if (!intent && richText.length) comment.finalization = { richText };
    comment.clearChildren();
  }
  context.commentsBuilder.setComment(comment, element.id!, paraId, intent);
  return comment;
}

function createComment(
  { __type, __tag, __prefix, _id, id, author, initials, date, copyOf, children, ...unsupported }: Typed<"w:CT_Comment">,
  account: AuthorAccount | undefined,
  revisionId: ReturnType<typeof parseRevisionCommentId>,
): CommentNode {
  const data = {
    _id: revisionId?.commentId ?? _id,
    author: { name: author, initials, ...account },
    date,
    copyOf,
    unsupported: { ...unsupported, __id: id },
  };
  if (!revisionId) return CommentNode.createFromPayload(data);
  if (revisionId.type === "root") return RevisionCommentNode.createFromPayload(data);
  return RevisionCommentAnswerNode.createFromPayload({ ...data, decision: revisionId.decision });
}
