import { compareStructural } from "@zorvy/signals";
import type { TypedElement } from "@zorvy/xsd-types";
import type { BoundData } from "./BoundData.ts";
import { contentOf, fillWrapper, toWrapper, type Wrapper } from "./wrappers.ts";

/** An element around blocks, rows or cells: a control for filling in, or a custom XML element. */
export interface StructuredTag extends Wrapper {
  /** The place among its siblings, which tells it from others that say the same. */
  readonly index: number;
}

/** An element with the tags around it, the outermost first. */
export interface TaggedElement {
  readonly element: TypedElement;
  readonly tags?: readonly StructuredTag[];
}

const aroundBlocks = new Set(["w:CT_SdtBlock", "w:CT_CustomXmlBlock"]);
const aroundCells = new Set(["w:CT_SdtRow", "w:CT_SdtCell", "w:CT_CustomXmlRow", "w:CT_CustomXmlCell"]);

/** An empty one among blocks has nothing that could remember it, and stays as it is. */
function isTag(element: TypedElement): boolean {
  return aroundCells.has(element.__type!) || (aroundBlocks.has(element.__type!) && contentOf(element).length > 0);
}

/** Takes elements out of the tags around them, for which the model has no place; the elements remember them. */
export function unwrapStructuredTags(elements: readonly TypedElement[]): TaggedElement[] {
  const unwrapped: TaggedElement[] = [];
  const unwrap = (siblings: readonly TypedElement[], tags: readonly StructuredTag[] | undefined) => {
    for (const [index, element] of siblings.entries()) {
      if (!isTag(element)) unwrapped.push({ element, tags });
      else unwrap(contentOf(element), [...(tags ?? []), { ...toWrapper(element), index }]);
    }
  };
  unwrap(elements, undefined);
  return unwrapped;
}

/** Puts elements back into their tags. Those of one tag share it again, along with what has come between them. */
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
 * Takes blocks out of their tags, and notes these on them as `__tags`. Their nodes keep that among what is unsupported.
 */
export function unwrapBlocks(elements: readonly TypedElement[]): readonly TypedElement[] {
  if (!elements.some(isTag)) return elements;
  return unwrapStructuredTags(elements).map(({ element, tags }) => (tags ? { ...element, __tags: tags } : element));
}

/** Puts blocks back into the tags that are noted on them. */
export function wrapBlocks(elements: TypedElement[], boundData: BoundData): TypedElement[] {
  if (!elements.some(({ __tags }) => __tags)) return elements;
  const tagged = elements.map((element) => ({ element, tags: element.__tags as StructuredTag[] }));
  return wrapInStructuredTags(tagged, boundData);
}
