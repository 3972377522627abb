import { ParagraphIdentity, TocIdentity } from "../../../common/identities.ts";
import type { ModelTreeNode } from "../../../common/ModelTreeNode.ts";
import { unsimplify } from "../../../elements/simplify.ts";
import type { StructuredTag } from "../../../elements/structuredTags.ts";

/**
 * Returns the tags for a paragraph in a table of contents, including entries that were added after reading the file.
 */
export function tocTagsOf(node: ModelTreeNode): readonly StructuredTag[] | undefined {
  if (!ParagraphIdentity.is(node) || !node.glyphNode.hasAnchorMeta) return undefined;
  return node.glyphNode.anchorMeta.findRef(TocIdentity.is)?.parent?.unsupported.__tags;
}

/** Decremented for each new tag, so that the index differs from those of other new tags and of tags from the file. */
let lastIndex = 0;

/**
 * Adds a content control around a table of contents, unless it is already in one, or starts and ends in different
 * parents.
 */
export function wrapTocInContentControl(first: ModelTreeNode, last: ModelTreeNode): void {
  if (first.parent !== last.parent || first.unsupported.__tags || last.unsupported.__tags) return;
  const sdtPr = { docPartObj: { docPartGallery: "Table of Contents", docPartUnique: true } };
  const element = unsimplify({ sdtPr, sdtContent: [] }, "w:CT_SdtBlock", "sdt");
  const tags: StructuredTag[] = [{ element, index: --lastIndex }];
  for (const paragraph of [first, last]) paragraph.unsupported = { ...paragraph.unsupported, __tags: tags };
}
