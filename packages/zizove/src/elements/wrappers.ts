import type { TypedElement } from "@zorvy/xsd-types";
import type { BoundData } from "./BoundData.ts";
import { readControlValue } from "./controlValue.ts";

/** An element that only says something about the text in it, without that text: the model holds it as any other. */
export interface Wrapper {
  readonly element: TypedElement;
  /**
   * The text as it was read, where the element says that it is a prompt, comes from elsewhere or stands for a date. In
   * it, lines end with "\n" and paragraphs with "\r".
   */
  readonly text?: string;
}

export function toWrapper(element: TypedElement): Wrapper {
  const empty = withContent(element, []);
  const { dataBinding, showingPlcHdr, date } = (element.sdtPr ?? {}) as TypedElement;
  const saysMore = dataBinding || showingPlcHdr || (date as TypedElement | undefined)?.fullDate;
  return saysMore ? { element: empty, text: textOf(element) } : { element: empty };
}

/**
 * Returns the element with content again. A control whose text was changed no longer shows a prompt. The new text goes
 * into the data that the control is bound to. If it can't, the control loses that link, and a date the day that was
 * picked: the next program would put the old value in the place of the user's words.
 */
export function fillWrapper({ element, text }: Wrapper, content: TypedElement[], boundData: BoundData): TypedElement {
  const filled = withContent(element, content);
  const newText = textOf(filled);
  if (text === undefined || text === newText) return filled;
  const { showingPlcHdr, ...sdtPr } = element.sdtPr as TypedElement;
  // A prompt stays one until it has other words.
  if (showingPlcHdr && wordsIn(text) === wordsIn(newText)) return filled;
  const { dataBinding, date } = sdtPr as Record<string, TypedElement | undefined>;
  const value = readControlValue(sdtPr, newText);
  if (value && (!dataBinding || boundData.write(dataBinding, value.data))) return { ...filled, sdtPr: value.sdtPr };
  delete sdtPr.dataBinding;
  if (date) sdtPr.date = { ...date, fullDate: undefined };
  return { ...filled, sdtPr };
}

/** What stands in an element. Of a run with a reading aid, that is the text under the aid. */
export function contentOf(element: TypedElement): readonly TypedElement[] {
  const holder = (element.sdtContent ?? rubyOf(element)?.rubyBase ?? element) as TypedElement;
  return holder.children ?? [];
}

/** Returns a text of a `Wrapper` without tabs and the ends of lines and paragraphs. */
export function wordsIn(text: string): string {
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

/** Returns the text of an element, in which each paragraph ends with "\r". */
function textOf(element: TypedElement): string {
  if (element.__tag === "t") return String(element.content ?? "");
  const text = characters[element.__tag!] ?? contentOf(element).map(textOf).join("");
  return element.__tag === "p" ? `${text}\r` : text;
}
