import type { TypedElement } from "@zorvy/xsd-types";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import type { Snapshot } from "../../common/SnapshotOptions.ts";
import type { BoundData } from "../../elements/BoundData.ts";
import { contentElementsOf, createWrapper, fillWrapper, type Wrapper } from "../../elements/wrappers.ts";
import type { ImportContext } from "../../transforms/contexts/ImportContext.ts";
import { UnsupportedTreeNode } from "./UnsupportedTreeNode.ts";

const emptyRun: TypedElement = { __type: "w:CT_R", __tag: "r", children: [] };

/**
 * Reads a content control, smart tag or similar element around runs. Its content becomes ordinary nodes of the
 * paragraph, between two markers that store the element. Text typed between them is therefore saved within the element.
 */
export function readInlineWrapper(element: TypedElement, paragraph: ModelTreeNode, context: ImportContext): void {
  const addEdge = (unsupported: TypedElement) => {
    const edge = new UnsupportedTreeNode();
    edge.unsupported = unsupported;
    paragraph.prepend(edge);
    context.revisionsBuilder.markWithCurrentRunRevisions(edge);
  };
  addEdge({ __closes: keyOf(element) });
  const content = contentElementsOf(element);
  context.readInlines(content, paragraph);
  addEdge({ __opens: createWrapper(element), ...(!content.length && { __wasEmpty: true }) });
}

/**
 * Returns the data of the markers for the second half of an element whose paragraph is split. The first half keeps the
 * id.
 */
export function markersOfSecondHalf({ unsupported: { __opens } }: ModelTreeNode): {
  opens: Snapshot;
  closes: Snapshot;
} {
  const { element, ...wrapper } = __opens as Wrapper;
  const { id, ...sdtPr } = (element.sdtPr ?? {}) as TypedElement;
  const rest: TypedElement = element.sdtPr ? { ...element, sdtPr } : element;
  return { opens: { __opens: { ...wrapper, element: rest } }, closes: { __closes: keyOf(rest) } };
}

/**
 * Moves everything written between two markers into their element. An element that has lost a marker is dropped, but
 * its text stays.
 */
export function fillInlineWrappers(elements: TypedElement[], boundData: BoundData): TypedElement[] {
  if (!elements.some(hasWrapperMarker)) return elements;
  const filled: TypedElement[] = [];
  const open: { edge: TypedElement; start: number }[] = [];
  for (const element of elements) {
    if (element.__opens) open.push({ edge: element, start: filled.length });
    else if (element.__closes) {
      const index = open.findLastIndex(({ edge }) => keyOf((edge.__opens as Wrapper).element) === element.__closes);
      const [closed] = index < 0 ? [] : open.splice(index);
      if (!closed) continue;
      const content = filled.splice(closed.start);
      const wrapper = closed.edge.__opens as Wrapper;
      // Strict programs reject a content control without content. The run is dropped when the file is read.
      if (!content.length && wrapper.element.sdtContent && !closed.edge.__wasEmpty) content.push(emptyRun);
      filled.push(fillWrapper(wrapper, content, boundData));
    } else if (hasWrapperMarker(element)) {
      filled.push({ ...element, children: fillInlineWrappers(element.children!, boundData) });
    } else filled.push(element);
  }
  return filled;
}

/** Whether there are markers among these elements or within links and revisions. */
export function hasWrapperMarker({ __opens, __closes, __tag, children }: TypedElement): boolean {
  return Boolean(__opens || __closes || (__tag !== "r" && children?.some(hasWrapperMarker)));
}

/** Returns a key that matches the end marker of an element with its start marker. */
function keyOf({ __tag, sdtPr }: TypedElement): string {
  return `${__tag} ${(sdtPr as { id?: { val?: number } } | undefined)?.id?.val ?? ""}`;
}
