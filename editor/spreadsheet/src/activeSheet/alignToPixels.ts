/** Moves an element by less than a pixel, so that its corner lies on one of the screen: else all lines in it would blur. */
export function alignToPixels(element: HTMLElement, pixelRatio: number): void {
  element.style.translate = "";
  const { x, y } = element.getBoundingClientRect();
  const [left, top] = [x, y].map((place) => Math.round(place * pixelRatio) / pixelRatio - place);
  if (left || top) element.style.translate = `${left}px ${top}px`;
}
