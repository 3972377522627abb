import type { TypedElement } from "@zorvy/xsd-types";
import type { BoundData } from "./BoundData.ts";
import { readControlValue } from "./controlValue.ts";

/** An element around text, without that text, which is in the document like any other text. */
export interface Wrapper {
  readonly element: TypedElement;
  /**
   * The text as it was read, if the element shows placeholder text, is bound to data or contains a date. Lines end with
   * " " and paragraphs with "\r".
   */
  readonly text?: string;
}

export function createWrapper(element: TypedElement): Wrapper {
  const empty = withContent(element, []);
  const { dataBinding, showingPlcHdr, date } = (element.sdtPr ?? {}) as TypedElement;
  const saysMore = dataBinding || showingPlcHdr || (date as TypedElement | undefined)?.fullDate;
  return saysMore ? { element: empty, text: textOf(element) } : { element: empty };
}

/**
 * Returns the element with its content. If the text of a control has changed, the control no longer counts as showing
 * placeholder text, and its bound data is updated. If that isn't possible, the data binding and the selected date are
 * removed. Otherwise the next program would replace the user's text with the old value.
 */
export function fillWrapper({ element, text }: Wrapper, content: TypedElement[], boundData: BoundData): TypedElement {
  const filled = withContent(element, content);
  const newText = textOf(filled);
  if (text === undefined || text === newText) return filled;
  const { showingPlcHdr, ...sdtPr } = element.sdtPr as TypedElement;
  // Placeholder text remains so until its words change.
  if (showingPlcHdr && removeBreaks(text) === removeBreaks(newText)) return filled;
  const { dataBinding, date } = sdtPr as Record<string, TypedElement | undefined>;
  const value = readControlValue(sdtPr, newText);
  if (value && (!dataBinding || boundData.write(dataBinding, value.data))) return { ...filled, sdtPr: value.sdtPr };
  delete sdtPr.dataBinding;
  if (date) sdtPr.date = { ...date, fullDate: undefined };
  return { ...filled, sdtPr };
}

/**
 * Returns the child elements of an element. For a run with a phonetic guide, these are the elements of its base text.
 */
export function contentElementsOf(element: TypedElement): readonly TypedElement[] {
  const holder = (element.sdtContent ?? rubyOf(element)?.rubyBase ?? element) as TypedElement;
  return holder.children ?? [];
}

/** Returns the text of a `Wrapper` without tabs, line ends and paragraph ends. */
export function removeBreaks(text: string): string {
  return text.replace(/[\t\n\r]/g, "");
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

const characters: Readonly<Record<string, string>> = { br: "\n", cr: "\n", tab: "\t" };

/** Returns the text of an element. Each paragraph ends with "\r". */
export function textOf(element: TypedElement): string {
  if (element.__text !== undefined) return element.__text;
  if (element.__tag === "t") return String(element.content ?? "");
  const text = characters[element.__tag!] ?? contentElementsOf(element).map(textOf).join("");
  return element.__tag === "p" ? `${text}\r` : text;
}
