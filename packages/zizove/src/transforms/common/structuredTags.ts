import { compareStructural } from "@zorvy/signals";
import type { TypedElement } from "@zorvy/xsd-types";

/** An element around blocks, rows or cells, without its content: a control for filling in, or a custom XML element. */
export interface StructuredTag {
  readonly element: TypedElement;
  /** The place among its siblings, which tells it from others that say the same. */
  readonly index: number;
}

/** An element with the tags around it, the outermost first. */
export interface TaggedElement {
  readonly element: TypedElement;
  readonly tags?: readonly StructuredTag[];
}

const tagTypes = new Set(["w:CT_SdtRow", "w:CT_SdtCell", "w:CT_CustomXmlRow", "w:CT_CustomXmlCell"]);

const isAroundCells = ({ __type }: TypedElement) => tagTypes.has(__type!);

/** Takes elements out of the tags around them, for which the model has no place; the elements remember them. */
export function unwrapStructuredTags(elements: readonly TypedElement[], isTag = isAroundCells): TaggedElement[] {
  const unwrapped: TaggedElement[] = [];
  const unwrap = (siblings: readonly TypedElement[], tags: readonly StructuredTag[] | undefined) => {
    for (const [index, element] of siblings.entries()) {
      if (!isTag(element)) unwrapped.push({ element, tags });
      else unwrap(contentOf(element), [...(tags ?? []), { element: withContent(element, []), index }]);
    }
  };
  unwrap(elements, undefined);
  return unwrapped;
}

/** Puts elements back into their tags. Neighbours in one tag share it again. */
export function wrapInStructuredTags(elements: readonly TaggedElement[]): TypedElement[] {
  const wrapped: TypedElement[] = [];
  let open: { tag: StructuredTag; content: TypedElement[] }[] = [];
  for (const { element, tags = [] } of elements) {
    let depth = 0;
    while (depth < open.length && compareStructural(open[depth]!.tag, tags[depth])) depth++;
    open = open.slice(0, depth);
    for (const tag of tags.slice(depth)) {
      const content: TypedElement[] = [];
      (open.at(-1)?.content ?? wrapped).push(withContent(tag.element, content));
      open.push({ tag, content });
    }
    (open.at(-1)?.content ?? wrapped).push(element);
  }
  return wrapped;
}

function contentOf({ sdtContent, children = [] }: TypedElement): readonly TypedElement[] {
  return sdtContent ? ((sdtContent as TypedElement).children ?? []) : children;
}

function withContent(element: TypedElement, children: TypedElement[]): TypedElement {
  const { sdtContent } = element;
  return sdtContent ? { ...element, sdtContent: { ...sdtContent, children } } : { ...element, children };
}
