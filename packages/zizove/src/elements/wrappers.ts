import type { TypedElement } from "@zorvy/xsd-types";

/** An element that only says something about the text in it, without that text: the model holds it as any other. */
export interface Wrapper {
  readonly element: TypedElement;
  /** The text as it was read, where the element says that it is a prompt, comes from elsewhere or stands for a date. */
  readonly text?: string;
}

export function toWrapper(element: TypedElement): Wrapper {
  const empty = withContent(element, []);
  const { dataBinding, showingPlcHdr, date } = (element.sdtPr ?? {}) as TypedElement;
  const saysMore = dataBinding || showingPlcHdr || (date as TypedElement | undefined)?.fullDate;
  return saysMore ? { element: empty, text: textOf(element) } : { element: empty };
}

/**
 * The element with content again. A control whose text was changed no longer shows a prompt, nor is it bound to data or
 * to the date that was picked: the next program would put the old value in the place of the user's words.
 */
export function fillWrapper({ element, text }: Wrapper, content: TypedElement[]): TypedElement {
  const filled = withContent(element, content);
  if (text === undefined || text === textOf(filled)) return filled;
  const { dataBinding, showingPlcHdr, ...sdtPr } = element.sdtPr as TypedElement;
  if (!sdtPr.date) return { ...filled, sdtPr };
  const { fullDate, ...date } = sdtPr.date as TypedElement;
  return { ...filled, sdtPr: { ...sdtPr, date } };
}

/** What stands in an element. Of a run with a reading aid, that is the text under the aid. */
export function contentOf(element: TypedElement): readonly TypedElement[] {
  const holder = (element.sdtContent ?? rubyOf(element)?.rubyBase ?? element) as TypedElement;
  return holder.children ?? [];
}

function withContent(element: TypedElement, children: TypedElement[]): TypedElement {
  const { sdtContent } = element;
  if (sdtContent) return { ...element, sdtContent: { ...sdtContent, children } };
  const ruby = rubyOf(element);
  if (ruby) return { ...element, children: [{ ...ruby, rubyBase: { ...(ruby.rubyBase as object), children } }] };
  return { ...element, children };
}

function rubyOf({ children }: TypedElement): TypedElement | undefined {
  return children?.[0]?.rubyBase ? children[0] : undefined;
}

function textOf(element: TypedElement): string {
  return element.__tag === "t" ? String(element.content ?? "") : contentOf(element).map(textOf).join("");
}
