import type { Typed, TypedElement } from "@zorvy/xsd-types";
import { ParagraphIdentity, TocIdentity } from "../../../common/identities.ts";
import type { ModelTreeNode } from "../../../common/ModelTreeNode.ts";
import {
  type StructuredTag,
  unwrapStructuredTags,
  wrapInStructuredTags,
} from "../../../transforms/common/structuredTags.ts";

/** The galleries whose entries consist of a field with what belongs to it: a heading, the word "Page". */
const galleries = new Set(["Table of Contents", "Page Numbers (Top of Page)", "Page Numbers (Bottom of Page)"]);

function isFieldBlock(element: TypedElement): boolean {
  if (element.__type !== "w:CT_SdtBlock") return false;
  const { sdtPr, sdtContent } = element as Typed<"w:CT_SdtBlock">;
  return galleries.has(sdtPr?.docPartObj?.docPartGallery?.val ?? "") && Boolean(sdtContent?.children.length);
}

/** Takes the paragraphs of contents and page numbers out of the tags around them. They remember them as `__tags`. */
export function unwrapFieldBlocks(elements: readonly TypedElement[]): readonly TypedElement[] {
  if (!elements.some(isFieldBlock)) return elements;
  return unwrapStructuredTags(elements, isFieldBlock).map(({ element, tags }) =>
    tags ? { ...element, __tags: tags } : element,
  );
}

/** Notes on what was written for a block in which tags it stands. */
export function tagFieldBlocks(node: ModelTreeNode, elements: readonly TypedElement[]): readonly TypedElement[] {
  const tags: readonly StructuredTag[] | undefined = node.unsupported.__tags ?? tagsOfContents(node);
  return tags ? elements.map((element) => ({ ...element, __tags: tags })) : elements;
}

/** Entries that a table of contents has got since it was read stand where the others do. */
function tagsOfContents(node: ModelTreeNode): readonly StructuredTag[] | undefined {
  if (!ParagraphIdentity.is(node) || !node.glyphNode.hasAnchorMeta) return undefined;
  return node.glyphNode.anchorMeta.findRef(TocIdentity.is)?.parent?.unsupported.__tags;
}

/** Puts blocks back into the tags that are noted on them. */
export function wrapFieldBlocks(elements: TypedElement[]): TypedElement[] {
  if (!elements.some(({ __tags }) => __tags)) return elements;
  return wrapInStructuredTags(elements.map((element) => ({ element, tags: element.__tags as StructuredTag[] })));
}
