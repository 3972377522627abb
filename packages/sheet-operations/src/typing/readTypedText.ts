import {
  booleanNamed,
  currencyFormatOf,
  currencySymbolOf,
  errorNamed,
  formatKindOf,
  isFormulaText,
  parseFraction,
  parseTypedNumber,
  readTypedFormula,
  type TypedNumber,
  type TypedTextOptions,
} from "@zorvy/formulas";
import type { CellValue } from "../values/setCellValues.ts";

/** The value that typed text stands for. */
export interface TypedValue {
  readonly value: CellValue;
  /** The number format for the cell. If it is `undefined`, the cell keeps its number format. */
  readonly formatCode?: string;
  /** Whether the text began with an apostrophe, which marks it as text. */
  readonly isQuoted?: boolean;
}

/**
 * An account or card number. As a number it would lose its last digits, because numbers have only fifteen significant
 * digits.
 */
const LONG_CODE = /^\s*0*[1-9]\d{14,}[1-9]0*\s*$/;
/**
 * A tax number or another code with leading zeros, which would be lost in a number. Shorter ones like "08" are read as
 * numbers.
 */
const CODE_WITH_ZEROS = /^\s*0\d{4,}\s*$/;

/**
 * Reads text that was typed into a cell with the given number format, as a formula, a number, a date, a boolean or
 * plain text.
 */
export function readTypedText(text: string, formatCode: string, options: TypedTextOptions): TypedValue {
  if (text.startsWith("'")) return { value: text.slice(1), isQuoted: true };
  const kind = formatKindOf(formatCode);
  if (kind === "text") return { value: text };
  if (LONG_CODE.test(text) || (kind === "general" && CODE_WITH_ZEROS.test(text))) return { value: text.trim() };
  if (isFormulaText(text)) {
    return { value: { formula: `=${readTypedFormula(text.slice(1), options.locale) ?? ""}`, typed: text } };
  }
  const typed = (kind === "fraction" && parseFraction(text, true)) || parseTypedNumber(text, options);
  if (typed) return { value: typed.value, formatCode: formatCodeFor(typed, formatCode) };
  const error = errorNamed(text.trim());
  return { value: error ? { error } : (booleanNamed(text.trim(), options.locale) ?? text) };
}

/**
 * Returns the number format that a typed number brings with it, or `undefined` if the cell should keep its own. Most
 * number formats of cells were chosen by the user and stay.
 */
function formatCodeFor(typed: TypedNumber, formatCode: string): string | undefined {
  const kind = formatKindOf(formatCode);
  if (typed.kind !== "number") return kind === typed.kind ? undefined : typed.formatCode;

  const { currencySymbol, decimals, hasSymbolInFront } = typed;
  const places = decimals ? ".00" : "";
  if (typed.hasPercentSymbol) return kind === "percent" ? undefined : `0${places}%`;
  if (currencySymbol) {
    if (kind === "currency" && currencySymbolOf(formatCode) === currencySymbol) return;
    return currencyFormatOf(currencySymbol, decimals ? 2 : 0, hasSymbolInFront || undefined);
  }
  if (typed.hasExponent) return kind === "scientific" ? undefined : "0.00E+00";
  const isReplaced = kind === "general" || kind === "date" || kind === "time";
  return typed.hasGroupSeparator && isReplaced ? `#,##0${places}` : undefined;
}
