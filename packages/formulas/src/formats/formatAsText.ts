import type { FormatOptions } from "./FormattedValue.ts";
import { numberFormatterOf } from "./numberFormatterOf.ts";

const LITERAL = /("[^"]*"|[\\_*].|\[\$[^\]]*\])/;
const LETTERS: Readonly<Record<string, string>> = { д: "d", м: "m", г: "y", ч: "h", с: "s" };
/** Whole words only. A small "г" alone is the sign of the year, as in "2025 г.". */
const DATE_WORD = /(?<![а-яёА-ЯЁ])(?!г(?![а-яё]))[дмгчсДМГЧС]+(?![а-яёА-ЯЁ])/g;

/**
 * The code of a formula is a text, which no program translates, so a file has it as its author typed it. Russian letters
 * can mean nothing else and count for every reader. A comma is the decimal one for a reader of Russian, unless the code
 * plainly has it between thousands.
 */
function fromRussianCode(code: string, locale: string): string {
  const pieces = code.split(LITERAL);
  const bare = pieces.filter((_, at) => at % 2 === 0).join("");
  const isDate = !/[#?]|(?<![сs][.,]0*)0/i.test(bare);
  const hasRussianSeparators = locale === "ru" && !/\.[0#?]|#,##0|^#,###$/.test(bare);
  const translate = (piece: string) => {
    let text = piece.replace(/основной/gi, "General");
    if (isDate)
      text = text.replace(DATE_WORD, (word) => word.toLowerCase().replace(/./g, (letter) => LETTERS[letter]!));
    if (!hasRussianSeparators) return text;
    return text.replace(/,(?=[0#?])/g, ".").replace(/(?<=[0#])\s(?=[0#]{3}(?![0#]*\/))/g, ",");
  };
  return pieces.map((piece, at) => (at % 2 ? piece : translate(piece))).join("");
}

/** What the function TEXT gives, or nothing for a number that has no form in the format. A gap is one blank. */
export function formatAsText(value: number | string, code: string, options: FormatOptions): string | undefined {
  if (code === "") return typeof value === "string" ? value : "";
  const { renderedItems, isOutOfRange } = numberFormatterOf(fromRussianCode(code, options.locale), options)(value);
  if (isOutOfRange) return;
  return renderedItems.map((item) => (item.type === "text" ? item.value : item.type === "space" ? " " : "")).join("");
}
