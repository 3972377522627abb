import type { TextSelection } from "./TextInputHistory.ts";

/**
 * Returns the selection within an element, in characters from its start, or `undefined` if the selection is elsewhere.
 */
export function getSelectionOffsets(element: HTMLElement): TextSelection | undefined {
  const selection = getSelection();
  if (!selection?.anchorNode || !element.contains(selection.anchorNode) || !element.contains(selection.focusNode)) {
    return undefined;
  }
  const [anchor, focus] = [
    offsetOf(element, selection.anchorNode, selection.anchorOffset),
    offsetOf(element, selection.focusNode!, selection.focusOffset),
  ];
  return { start: Math.min(anchor, focus), end: Math.max(anchor, focus), isBackward: focus < anchor };
}

function offsetOf(element: HTMLElement, node: Node, offset: number): number {
  const range = document.createRange();
  range.setStart(element, 0);
  range.setEnd(node, offset);
  return range.toString().length;
}

export function selectOffsets(element: HTMLElement, { start, end, isBackward }: TextSelection): void {
  const [first, last] = [pointAt(element, start), pointAt(element, end)];
  const [anchor, focus] = isBackward ? [last, first] : [first, last];
  getSelection()?.setBaseAndExtent(...anchor, ...focus);
}

/** Returns the DOM range of some characters of an element. */
export function rangeOfOffsets(element: HTMLElement, { start, end }: TextSelection): Range {
  const range = document.createRange();
  range.setStart(...pointAt(element, start));
  range.setEnd(...pointAt(element, end));
  return range;
}

/**
 * Returns the distance in pixels from the top of the element to the bottom of the line that contains the character at
 * `offset`.
 */
export function lineBottomAt(element: HTMLElement, offset: number): number {
  const range = rangeOfOffsets(element, { start: 0, end: offset });
  return range.getBoundingClientRect().bottom - element.getBoundingClientRect().top;
}

function pointAt(element: HTMLElement, offset: number): [node: Node, offset: number] {
  const texts = document.createTreeWalker(element, NodeFilter.SHOW_TEXT);
  let last: [Node, number] = [element, 0];
  for (let rest = offset; texts.nextNode(); rest -= last[1]) {
    const { length } = texts.currentNode as Text;
    if (rest <= length) return [texts.currentNode, rest];
    last = [texts.currentNode, length];
  }
  return last;
}
