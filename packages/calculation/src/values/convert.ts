import {
  booleanNamed,
  formatGeneral,
  localBooleanName,
  parseTypedNumber,
  separatorsOf,
  type TypedNumber,
} from "@zorvy/formulas";
import { FormulaError, VALUE_ERROR } from "./FormulaError.ts";
import type { Scalar } from "./Value.ts";

/** The settings that determine how text is parsed. */
export interface TextOptions {
  readonly locale: string;
  readonly date1904: boolean;
  readonly now: number;
}

/** The maximum length of a number in text. */
const NUMBER_LENGTH = 21;

/** Converts a value to a number. Text is parsed as if it were typed into a cell. */
export function toNumber(value: Scalar, options: TextOptions): number | FormulaError {
  if (typeof value === "number") return value;
  if (typeof value === "string") return numberOfText(value, options);
  return value instanceof FormulaError ? value : Number(value);
}

function numberOfText(text: string, options: TextOptions): number | FormulaError {
  if (/^-?\d{1,15}$/.test(text)) return Number(text);
  return parseTypedText(text, options)?.value ?? VALUE_ERROR;
}

/** Parses text as if it were typed into a cell. Returns `undefined` if it isn't a number. */
export function parseTypedText(text: string, { locale, date1904, now }: TextOptions): TypedNumber | undefined {
  const currentYear = new Date((now - 25569) * 86_400_000).getUTCFullYear();
  return parseTypedNumber(text, { locale, date1904, currentYear });
}

export function toText(value: Scalar, options: TextOptions): string | FormulaError {
  if (typeof value === "string") return value;
  if (typeof value === "number") return textOfNumber(value, options.locale);
  if (value instanceof FormulaError) return value;
  return value === null ? "" : localBooleanName(value, options.locale);
}

export function textOfNumber(value: number, locale: string): string {
  if (Number.isInteger(value) && Math.abs(value) < 1e15) return String(value);
  return (value < 0 ? "-" : "") + formatGeneral(Math.abs(value), separatorsOf(locale).decimal, NUMBER_LENGTH);
}

export function toBoolean(value: Scalar): boolean | FormulaError {
  if (typeof value === "boolean") return value;
  // The Russian and English names are always accepted, whatever the user's language.
  if (typeof value === "string") return booleanNamed(value, "ru") ?? VALUE_ERROR;
  return value instanceof FormulaError ? value : Boolean(value);
}
