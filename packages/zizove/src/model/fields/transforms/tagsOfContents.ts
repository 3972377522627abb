import { ParagraphIdentity, TocIdentity } from "../../../common/identities.ts";
import type { ModelTreeNode } from "../../../common/ModelTreeNode.ts";
import type { StructuredTag } from "../../../transforms/common/structuredTags.ts";

/** Entries that a table of contents has got since it was read stand in the same tags as the others. */
export function tagsOfContents(node: ModelTreeNode): readonly StructuredTag[] | undefined {
  if (!ParagraphIdentity.is(node) || !node.glyphNode.hasAnchorMeta) return undefined;
  return node.glyphNode.anchorMeta.findRef(TocIdentity.is)?.parent?.unsupported.__tags;
}
