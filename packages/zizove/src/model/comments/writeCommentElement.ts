import type { StopCounter, Task } from "@zorvy/utils";
import { ensureIdented, get, matchElementTypeFromConfig, type Typed, type TypedElement } from "@zorvy/xsd-types";
import { RevisionCommentIdentity } from "../../common/identities.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import type { BoundData } from "../../elements/BoundData.ts";
import { wrapInBlockTags } from "../../elements/structuredTags.ts";
import { isAddedParagraph } from "../paragraphs/ensureLastParagraph.ts";
import type { CommentNode } from "./CommentNode.ts";
import { richTextToParagraphs } from "./commentRichText.ts";
import type { RevisionCommentTransport } from "./RevisionCommentTransport.ts";

/** The members of the export context that are needed to write a comment. */
export interface CommentExport {
  readonly stopCounter: StopCounter;
  readonly boundData: BoundData;
  /** Writes a paragraph, a table or another block. */
  writeBlock(node: ModelTreeNode): Task<readonly TypedElement[]>;
  readonly commentsTransformer: { getCommentId(comment: CommentNode): number; issueParaId(known?: string): string };
  readonly revisionCommentsTransformer: RevisionCommentTransport;
}

/**
 * Creates the element of a comment. `paraId` is the id of its last paragraph, which other parts of the file use to
 * refer to the comment.
 */
export function* writeCommentElement(
  comment: CommentNode,
  context: CommentExport,
): Task<{ element: Typed<"w:CT_Comment">; paraId: string }> {
  // The first comment of a discussion has no paragraphs. They are created only for the file.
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
    children: wrapInBlockTags(children, context.boundData) as Typed<"w:CT_Comment">["children"],
  };
  return { element: ensureIdented(element, get("w:CT_Comment"), "comment"), paraId };
}

/**
 * Whether the last paragraph must be written. Files refer to it to mark a comment as resolved or as part of a thread.
 */
function needsLastParagraph({ childrenCount, done, parentComment, answerComments }: CommentNode): boolean {
  return childrenCount === 1 || done || parentComment !== undefined || [...answerComments].length > 0;
}
