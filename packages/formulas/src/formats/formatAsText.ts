import type { FormatOptions } from "./FormattedValue.ts";
import { numberFormatterOf } from "./numberFormatterOf.ts";
import { translateFormat } from "./translateFormat.ts";

/**
 * What the function TEXT gives, or nothing for a number that has no form in the format. A gap is one blank. The code is
 * a text of the formula, which no program translates, so a file has it as its author typed it.
 */
export function formatAsText(value: number | string, code: string, options: FormatOptions): string | undefined {
  if (code === "") return typeof value === "string" ? value : "";
  const translated = translateFormat(code, options.locale).map((pieces) => pieces.join(""));
  const { renderedItems, isOutOfRange } = numberFormatterOf(translated.join(";"), options)(value);
  if (isOutOfRange) return;
  return renderedItems.map((item) => (item.type === "text" ? item.value : item.type === "space" ? " " : "")).join("");
}
