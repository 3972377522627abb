/*
 * Reads the comments part, then the extended comments, and finally lets the `commentsBuilder` of
 * the parent context connect them with the document. Both parts are optional. The builder is the
 * state shared by all steps, so `build` has to come last.
 */
import type { ContentFile } from "@zorvy/core-contracts";
import { logger } from "@zorvy/signals";
import type { Task } from "@zorvy/utils";
import type { Typed } from "@zorvy/xsd-types";
import { findPart } from "../../elements/parts.ts";
import type { ImportContext } from "../../transforms/contexts/ImportContext.ts";
import type { AuthorAccount } from "../people/readPeople.ts";
import { readRelationships } from "../relationships/readRelationships.ts";
import { readCommentElement } from "./readCommentElement.ts";

/** Reads the comments, and adds their ranges to the text, which must have been read before. */
export function* readComments(
  mainFile: ContentFile,
  accounts: ReadonlyMap<string, AuthorAccount>,
  parentContext: ImportContext,
): Task<void> {
  const { root: document, commentsBuilder } = parentContext;
  const file = findPart(mainFile, "w:CT_Comments") as ContentFile | undefined;
  if (file) {
    const { children } = (yield* file.readContentDeferred()) as Typed<"w:CT_Comments">;
    file.unifyRelationships();
    readRelationships(file, document.comments.rels);
    // Blocks of a comment are read with the comments part as their file, not the main one.
    const context = parentContext.produce({ file });
    for (const element of children as Typed<"w:CT_Comment">[]) {
      if (element.__tag !== "comment") continue;
      // The first comment with an id wins. `readCommentElement` registers each comment with the
      // builder, so duplicates within one part are found too.
      if (commentsBuilder.hasComment(element.id!)) {
        const cause = "likely have multiple conflicting files with comments";
        logger.warn(`multiple comments with id ${element.id} during transformation; ${cause}`, "transformator");
      } else yield* readCommentElement(element, accounts, context);
    }
  }
  const extensions = findPart(mainFile, "w15:CT_CommentsEx")?.content.children ?? [];
  for (const element of extensions) commentsBuilder.readExtension(element as Typed<"w15:CT_CommentEx">);
  commentsBuilder.build(document);
}
