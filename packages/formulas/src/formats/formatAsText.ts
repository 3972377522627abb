import type { FormatOptions } from "./FormattedValue.ts";
import { numberFormatterOf } from "./numberFormatterOf.ts";
import { translateFormat } from "./translateFormat.ts";

/**
 * Returns the result of the TEXT function, or `undefined` for a number that the format can't show. The format code is a
 * string in the formula, which isn't translated, so it may be in the language of its author.
 */
export function formatAsText(value: number | string, code: string, options: FormatOptions): string | undefined {
  if (code === "") return typeof value === "string" ? value : "";
  const translated = translateFormat(code, options.locale).map((pieces) => pieces.join(""));
  const { renderedItems, isOutOfRange } = numberFormatterOf(translated.join(";"), options)(value);
  if (isOutOfRange) return;
  return renderedItems.map((item) => (item.type === "text" ? item.value : item.type === "space" ? " " : "")).join("");
}
