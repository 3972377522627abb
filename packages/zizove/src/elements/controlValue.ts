import type { TypedElement } from "@zorvy/xsd-types";

/** The properties of a content control after its text has changed. */
export interface ControlValue {
  /** The control's properties, updated with the date or list entry that the new text stands for. */
  readonly sdtPr: TypedElement;
  /** The new value for the data that the control is bound to. */
  readonly data: string;
}

/**
 * Returns the properties of a content control with a new text, or `undefined` if its data can't hold that text. Lines
 * end with " " and paragraphs with "\r", as in `Wrapper`.
 */
export function readControlValue(sdtPr: TypedElement, content: string): ControlValue | undefined {
  const { date, dropDownList, comboBox, picture, text: plain } = sdtPr as Record<string, TypedElement | undefined>;
  const text = content.replace(/\r$/, "");
  if (text.includes("\r") || (text.includes("\n") && !plain?.multiLine)) return undefined;
  if (date) {
    const day = readDay(text, (date.dateFormat as { val?: string } | undefined)?.val ?? "");
    if (!day) return undefined;
    const mapping = (date.storeMappedDataAs as { val?: string } | undefined)?.val ?? "dateTime";
    const data = mapping === "text" ? text : mapping === "date" ? day : `${day}T00:00:00`;
    return { sdtPr: { ...sdtPr, date: { ...date, fullDate: `${day}T00:00:00Z` } }, data };
  }
  if (dropDownList || comboBox) {
    const entry = (dropDownList ?? comboBox)!.children?.find((item) => (item.displayText ?? item.value) === text);
    const data = entry ? String(entry.value ?? text) : comboBox && text;
    return data === undefined ? undefined : { sdtPr, data };
  }
  const isCheckBox = sdtPr.children?.some(({ __tag }) => __tag === "checkbox");
  return picture || isCheckBox ? undefined : { sdtPr, data: text };
}

/** Reads a date from text in a numeric date format, and returns it as "2013-04-16". */
function readDay(text: string, format: string): string | undefined {
  const fields = format.match(/d+|M+|y+/g) ?? [];
  const numbers = text.match(/\d+/g) ?? [];
  if (text.replace(/\d+/g, "#") !== format.replace(/d+|M+|y+/g, "#").replaceAll("'", "")) return undefined;
  const [year, month, day] = ["y", "M", "d"].map((letter) => numbers[fields.findIndex((field) => field[0] === letter)]);
  const iso = `${year?.padStart(4, "20")}-${month?.padStart(2, "0")}-${day?.padStart(2, "0")}`;
  const time = Date.parse(iso);
  // `Date.parse` reads April 31 as May 1.
  return !Number.isNaN(time) && new Date(time).toISOString().startsWith(iso) ? iso : undefined;
}
