import type { StopCounter, Task } from "@zorvy/utils";
import { ensureIdented, get, matchElementTypeFromConfig, type Typed, type TypedElement } from "@zorvy/xsd-types";
import { RevisionCommentIdentity } from "../../common/identities.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import type { BoundData } from "../../elements/BoundData.ts";
import { wrapBlocks } from "../../elements/structuredTags.ts";
import { isAddedParagraph } from "../paragraphs/endWithParagraph.ts";
import type { CommentNode } from "./CommentNode.ts";
import { richTextToParagraphs } from "./commentRichText.ts";
import type { RevisionCommentTransport } from "./RevisionCommentTransport.ts";

/** What writing a comment needs of the export that it is a part of. */
export interface CommentExport {
  readonly stopCounter: StopCounter;
  readonly boundData: BoundData;
  /** Writes a paragraph, a table or what else stands among them. */
  writeBlock(node: ModelTreeNode): Task<readonly TypedElement[]>;
  readonly commentsTransformer: { getCommentId(comment: CommentNode): number; issueParaId(known?: string): string };
  readonly revisionCommentsTransformer: RevisionCommentTransport;
}

/** Makes the element of a comment. By `paraId`, the id of its last paragraph, other parts of the file refer to it. */
export function* writeCommentElement(
  comment: CommentNode,
  context: CommentExport,
): Task<{ element: Typed<"w:CT_Comment">; paraId: string }> {
  // A discussion has no text of its own; it gets paragraphs only for the file.
  const ownText = RevisionCommentIdentity.is(comment)
    ? richTextToParagraphs(comment.finalization?.richText ?? context.revisionCommentsTransformer.getWords(comment))
    : undefined;
  const leftOut = isAddedParagraph(comment.lastChild) && !needsLastParagraph(comment) ? comment.lastChild : undefined;
  const children: TypedElement[] = [];
  let paraId = "";
  try {
    for (const node of ownText ?? comment.stableChildren) {
      if (context.stopCounter.incStopCounter()) yield;
      if (node === leftOut) continue;
      for (const block of yield* context.writeBlock(node)) {
        if (matchElementTypeFromConfig(block, get("w:CT_P"))) {
          paraId = context.commentsTransformer.issueParaId(block.paraId);
          children.push({ ...block, paraId });
        } else children.push(block);
      }
    }
  } finally {
    for (const paragraph of ownText ?? []) paragraph.destroy();
  }
  const { author, date, copyOf, unsupported } = comment;
  const element = {
    ...unsupported,
    _id: context.revisionCommentsTransformer.getCommentId(comment),
    id: context.commentsTransformer.getCommentId(comment),
    author: author?.name,
    initials: author?.initials,
    date,
    copyOf,
    children: wrapBlocks(children, context.boundData) as Typed<"w:CT_Comment">["children"],
  };
  return { element: ensureIdented(element, get("w:CT_Comment"), "comment"), paraId };
}

/** A file says of a comment's last paragraph that the comment is settled, or part of a thread. */
function needsLastParagraph({ childrenCount, done, parentComment, answerComments }: CommentNode): boolean {
  return childrenCount === 1 || done || parentComment !== undefined || [...answerComments].length > 0;
}
