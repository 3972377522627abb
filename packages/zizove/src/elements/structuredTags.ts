import { compareStructural } from "@zorvy/signals";
import type { TypedElement } from "@zorvy/xsd-types";
import type { BoundData } from "./BoundData.ts";
import { contentElementsOf, createWrapper, fillWrapper, type Wrapper } from "./wrappers.ts";

/** An element around blocks, rows or cells: a content control or a custom XML element. */
export interface StructuredTag extends Wrapper {
  /** The index among its siblings, which distinguishes it from others with the same content. */
  readonly index: number;
}

/** An element with the tags around it, outermost first. */
export interface TaggedElement {
  readonly element: TypedElement;
  readonly tags?: readonly StructuredTag[];
}

const aroundBlocks = new Set(["w:CT_SdtBlock", "w:CT_CustomXmlBlock"]);
const aroundCells = new Set(["w:CT_SdtRow", "w:CT_SdtCell", "w:CT_CustomXmlRow", "w:CT_CustomXmlCell"]);

/**
 * Whether an element is a content control or other wrapper that is stored with the blocks or cells that it contains. An
 * empty wrapper around blocks has no block to store it, so it is kept as an element.
 */
function isTag(element: TypedElement): boolean {
  return (
    aroundCells.has(element.__type!) || (aroundBlocks.has(element.__type!) && contentElementsOf(element).length > 0)
  );
}

/** Removes the tags around elements, for which the model has no nodes. Returns each element with its tags. */
export function unwrapStructuredTags(elements: readonly TypedElement[]): TaggedElement[] {
  const unwrapped: TaggedElement[] = [];
  const unwrap = (siblings: readonly TypedElement[], tags: readonly StructuredTag[] | undefined) => {
    for (const [index, element] of siblings.entries()) {
      if (!isTag(element)) unwrapped.push({ element, tags });
      else unwrap(contentElementsOf(element), [...(tags ?? []), { ...createWrapper(element), index }]);
    }
  };
  unwrap(elements, undefined);
  return unwrapped;
}

/**
 * Puts elements back into their tags. Elements of the same tag share it again, together with any elements inserted
 * between them.
 */
export function wrapInStructuredTags(
  elements: readonly TaggedElement[],
  boundData: BoundData,
  depth = 0,
): TypedElement[] {
  const wrapped: TypedElement[] = [];
  for (let start = 0, end = 1; start < elements.length; start = end++) {
    const { element, tags } = elements[start]!;
    const tag = tags?.[depth];
    for (let index = end; tag && index < elements.length; index++) {
      const other = elements[index]!.tags?.[depth];
      if (!other) continue;
      if (!compareStructural(tag, other)) break;
      end = index + 1;
    }
    if (!tag) wrapped.push(element);
    else {
      const content = wrapInStructuredTags(elements.slice(start, end), boundData, depth + 1);
      wrapped.push(fillWrapper(tag, content, boundData));
    }
  }
  return wrapped;
}

/**
 * Removes the tags around blocks, and stores them on the blocks as `__tags`. The nodes of the blocks keep them in
 * `unsupported`.
 */
export function unwrapBlockTags(elements: readonly TypedElement[]): readonly TypedElement[] {
  if (!elements.some(isTag)) return elements;
  return unwrapStructuredTags(elements).map(({ element, tags }) => (tags ? { ...element, __tags: tags } : element));
}

/** Puts blocks back into the tags that are stored on them. */
export function wrapInBlockTags(elements: TypedElement[], boundData: BoundData): TypedElement[] {
  if (!elements.some(({ __tags }) => __tags)) return elements;
  const tagged = elements.map((element) => ({ element, tags: element.__tags as StructuredTag[] }));
  return wrapInStructuredTags(tagged, boundData);
}
