import { logger } from "@zorvy/signals";

/** The number formats for lists, page numbers and fields, by their names in files. */
const formatters = new Map<string, (value: number) => string>([
  ["decimal", decimal],
  ["decimalZero", (value) => decimal(value).padStart(2, "0")],
  ["upperRoman", roman],
  ["lowerRoman", (value) => roman(value).toLowerCase()],
  ["upperLetter", (value) => letters(value).toUpperCase()],
  ["lowerLetter", letters],
  ["russianUpper", (value) => russianLetters(value).toUpperCase()],
  ["russianLower", russianLetters],
  ["chicago", signs],
  ["numberInDash", (value) => `- ${decimal(value)} -`],
  ["ordinal", ordinal],
  ["hex", (value) => Math.round(value).toString(16).toUpperCase()],
  ["bullet", () => ""],
  ["none", () => ""],
]);

const ROMAN_DIGITS: readonly (readonly [number, string])[] = [
  [1000, "M"],
  [900, "CM"],
  [500, "D"],
  [400, "CD"],
  [100, "C"],
  [90, "XC"],
  [50, "L"],
  [40, "XL"],
  [10, "X"],
  [9, "IX"],
  [5, "V"],
  [4, "IV"],
  [1, "I"],
];
/** Higher numbers are written as decimals, because they would consist of many repeated letters. */
const MAX_SPELLED_NUMBER = 32_767;

/**
 * Formats a number: 4 in "upperRoman" is "IV". Returns an empty string without a format, and a decimal for an
 * unsupported format.
 */
export function formatNumber(value: number, format: string | undefined): string {
  if (!format) return "";
  const formatter = formatters.get(format);
  if (!formatter) logger.warn(`Unsupported numbering format: ${format}`, "model");
  return Number.isFinite(value) ? (formatter ?? decimal)(value) : String(value);
}

function decimal(value: number): string {
  return String(Math.round(value) || 0);
}

function roman(value: number): string {
  if (value > MAX_SPELLED_NUMBER) return decimal(value);
  let text = "";
  let rest = Math.round(value);
  for (const [worth, digits] of ROMAN_DIGITS) {
    for (; rest >= worth; rest -= worth) text += digits;
  }
  return text;
}

/** Returns a to z, then aa, ab and so on, like the column names of a worksheet. */
function letters(value: number): string {
  let text = "";
  for (let rest = Math.round(value); rest > 0; rest = Math.floor((rest - 1) / 26)) {
    text = String.fromCharCode(97 + ((rest - 1) % 26)) + text;
  }
  return text;
}

const RUSSIAN_LETTERS = "абвгдежзиклмнопрстуфхцчшщыэюя";

/** Returns а to я, then аа, бб and so on. */
function russianLetters(value: number): string {
  if (value > MAX_SPELLED_NUMBER) return decimal(value);
  const index = Math.round(value) - 1;
  const { length } = RUSSIAN_LETTERS;
  return index < 0 ? "" : RUSSIAN_LETTERS[index % length]!.repeat(Math.floor(index / length) + 1);
}

/** Returns footnote symbols, which are repeated after the last one. */
function signs(value: number): string {
  const index = Math.round(value) - 1;
  return index < 0 || index >= 100 ? decimal(value) : "*†‡§"[index % 4]!.repeat(1 + Math.floor(index / 4));
}

function ordinal(value: number): string {
  const text = decimal(value);
  if (/1[123]$/.test(text)) return `${text}th`;
  return text + ({ 1: "st", 2: "nd", 3: "rd" }[text.at(-1)!] ?? "th");
}
