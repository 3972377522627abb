import { ParagraphIdentity, TocIdentity } from "../../../common/identities.ts";
import type { ModelTreeNode } from "../../../common/ModelTreeNode.ts";
import { unsimplify } from "../../../elements/simplify.ts";
import type { StructuredTag } from "../../../elements/structuredTags.ts";

/** Entries that a table of contents has got since it was read stand in the same tags as the others. */
export function tagsOfContents(node: ModelTreeNode): readonly StructuredTag[] | undefined {
  if (!ParagraphIdentity.is(node) || !node.glyphNode.hasAnchorMeta) return undefined;
  return node.glyphNode.anchorMeta.findRef(TocIdentity.is)?.parent?.unsupported.__tags;
}

/** Counts downwards, so that no new tag is taken for another one, or for one of the file. */
let lastIndex = 0;

/** Gives a table of contents a tag of its own, unless it stands in one or ends on another level. */
export function wrapContents(first: ModelTreeNode, last: ModelTreeNode): void {
  if (first.parent !== last.parent || first.unsupported.__tags || last.unsupported.__tags) return;
  const sdtPr = { docPartObj: { docPartGallery: "Table of Contents", docPartUnique: true } };
  const element = unsimplify({ sdtPr, sdtContent: [] }, "w:CT_SdtBlock", "sdt");
  const tags: StructuredTag[] = [{ element, index: --lastIndex }];
  for (const paragraph of [first, last]) paragraph.unsupported = { ...paragraph.unsupported, __tags: tags };
}
