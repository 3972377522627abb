import type { TypedElement } from "@zorvy/xsd-types";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { contentOf, fillWrapper, toWrapper, type Wrapper } from "../../elements/wrappers.ts";
import type { ImportContext } from "../../transforms/contexts/ImportContext.ts";
import { UnsupportedTreeNode } from "./UnsupportedTreeNode.ts";

/**
 * Reads a control, a smart tag or the like around runs. These become ordinary nodes of the paragraph, between two nodes
 * without a length that keep the element, so that whatever is typed between them is in it too.
 */
export function readInlineWrapper(element: TypedElement, paragraph: ModelTreeNode, context: ImportContext): void {
  const addEdge = (unsupported: TypedElement) => {
    const edge = new UnsupportedTreeNode();
    edge.unsupported = unsupported;
    paragraph.prepend(edge);
    context.revisionsBuilder.markWithCurrentRunRevisions(edge);
  };
  addEdge({ __closes: keyOf(element) });
  context.readInlines(contentOf(element), paragraph);
  addEdge({ __opens: toWrapper(element) });
}

/** Puts what was written between such edges into their element. One that has lost an edge is gone; its text stays. */
export function fillInlineWrappers(elements: TypedElement[]): TypedElement[] {
  if (!elements.some(hasEdge)) return elements;
  const filled: TypedElement[] = [];
  const open: { wrapper: Wrapper; start: number }[] = [];
  for (const element of elements) {
    if (element.__opens) open.push({ wrapper: element.__opens as Wrapper, start: filled.length });
    else if (element.__closes) {
      const index = open.findLastIndex(({ wrapper }) => keyOf(wrapper.element) === element.__closes);
      const [closed] = index < 0 ? [] : open.splice(index);
      if (closed) filled.push(fillWrapper(closed.wrapper, filled.splice(closed.start)));
    } else filled.push(hasEdge(element) ? { ...element, children: fillInlineWrappers(element.children!) } : element);
  }
  return filled;
}

/** Edges also stand within links and tracked changes. */
function hasEdge({ __opens, __closes, __tag, children }: TypedElement): boolean {
  return Boolean(__opens || __closes || (__tag !== "r" && children?.some(hasEdge)));
}

/** Tells the end of one element from the ends of those around it. */
function keyOf({ __tag, sdtPr }: TypedElement): string {
  return `${__tag} ${(sdtPr as { id?: { val?: number } } | undefined)?.id?.val ?? ""}`;
}
