import type { FormattedValue } from "./FormattedValue.ts";
import { MAX_GENERAL_LENGTH } from "./formatGeneral.ts";

/**
 * Returns the text of a value for a cell of some width, with spaces and fill characters. Numbers are never cut off: in
 * the general format, a wide one loses digits, and in all others, it is replaced with "#". `measure` returns the width
 * of text in the cell's font.
 */
export function fitNumberToWidth(formatted: FormattedValue, width: number, measure: (text: string) => number): string {
  if (!Number.isFinite(width)) return formatted.value;
  const { renderedItems, isString, shorten } = formatted;
  const repeat = (text: string, room: number) =>
    text.repeat(Math.max(0, Math.floor(room / (measure(text) || Infinity))));
  const gapFor = (text: string) => " ".repeat(Math.round(measure(text) / (measure(" ") || Infinity)));
  const texts = renderedItems.map(({ type, value }) =>
    type === "text" ? value : type === "space" ? gapFor(value) : "",
  );
  const room = width - measure(texts.join(""));
  if (room >= 0 || isString) {
    const fillAt = renderedItems.findLastIndex(({ type }) => type === "align");
    if (fillAt >= 0) texts[fillAt] = repeat(renderedItems[fillAt]!.value, room);
    return texts.join("");
  }
  for (let length = MAX_GENERAL_LENGTH - 1; shorten && length > 0; length--) {
    const text = shorten(length);
    if (measure(text) <= width) return text;
  }
  return repeat("#", width);
}
