import type { TypedElement } from "@zorvy/xsd-types";

/** What a content control says about its text besides that text. */
export interface ControlValue {
  /** The control's properties, with the new text's date or list entry. */
  readonly sdtPr: TypedElement;
  /** What the data that the control is bound to has to hold. */
  readonly data: string;
}

/**
 * Returns what a new text means for a content control, or `undefined` if its data can't hold that text. Lines end with
 * "\n" and paragraphs with "\r", as in `Wrapper`.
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

/** Returns the day that a text shows in a date format of numbers, as "2013-04-16". */
function readDay(text: string, format: string): string | undefined {
  const fields = format.match(/d+|M+|y+/g) ?? [];
  const numbers = text.match(/\d+/g) ?? [];
  if (text.replace(/\d+/g, "#") !== format.replace(/d+|M+|y+/g, "#").replaceAll("'", "")) return undefined;
  const [year, month, day] = ["y", "M", "d"].map((letter) => numbers[fields.findIndex((field) => field[0] === letter)]);
  const iso = `${year?.padStart(4, "20")}-${month?.padStart(2, "0")}-${day?.padStart(2, "0")}`;
  const time = Date.parse(iso);
  // The 31st of April would be read as the 1st of May.
  return !Number.isNaN(time) && new Date(time).toISOString().startsWith(iso) ? iso : undefined;
}
