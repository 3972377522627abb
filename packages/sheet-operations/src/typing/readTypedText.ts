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

/** What a user means by a text. */
export interface TypedValue {
  readonly value: CellValue;
  /** The number format that the cell gets. Without one it keeps its own. */
  readonly formatCode?: string;
  /** An apostrophe before it has made it a text. */
  readonly isQuoted?: boolean;
}

/** The number of an account or a card. As an amount it would end in zeros, since amounts keep fifteen digits. */
const LONG_CODE = /^\s*0*[1-9]\d{14,}[1-9]0*\s*$/;
/**
 * A tax number or another code, which would lose its zeros. No amount is written so, but shorter ones are, as the hours
 * of a day.
 */
const CODE_WITH_ZEROS = /^\s*0\d{4,}\s*$/;

/** Tells what was typed into a cell with a number format: a formula, a number, a date, a boolean or a text. */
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

/** The format that a number brings with it. Most formats of cells are there on purpose, and stay. */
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
