import type { TextSelection } from "./TextInputHistory.ts";

/** What is selected in an element, counted in its characters. Nothing when the selection is elsewhere. */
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

/** Selects characters of an element. */
export function selectOffsets(element: HTMLElement, { start, end, isBackward }: TextSelection): void {
  const [first, last] = [pointAt(element, start), pointAt(element, end)];
  const [anchor, focus] = isBackward ? [last, first] : [first, last];
  getSelection()?.setBaseAndExtent(...anchor, ...focus);
}

/** The place of some characters of an element in the page. */
export function rangeOfOffsets(element: HTMLElement, { start, end }: TextSelection): Range {
  const range = document.createRange();
  range.setStart(...pointAt(element, start));
  range.setEnd(...pointAt(element, end));
  return range;
}

/** In how many pixels from its top the line ends that has a character of an element. */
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
