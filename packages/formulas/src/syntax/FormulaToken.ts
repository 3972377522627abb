/** The kinds of a formula's tokens. "<=", ">=" and "<>" are two tokens each. */
export const FormulaTokenType = {
  NOT_DEFINED: "not-defined",
  NUMBER: "number",
  TEXT: "text",
  BOOLEAN: "boolean",
  /** An error literal, or what is left of a reference whose cells or sheet are gone: `Data!#REF!`, `#REF!A1`. */
  ERROR: "error",
  /** A function's name, without the bracket that follows it. */
  FUNCTION: "function",
  CELL: "cell",
  RANGE: "range",
  NAMED_RANGE: "named-range",
  /** A reference into a table: `Sales[Q1]`. A table's name alone is a `NAMED_RANGE`. */
  TABLE_RANGE: "table-range",
  /** A sheet's name and "!" with nothing behind them yet. Otherwise they are part of the reference's token. */
  REFERENCE: "reference",
  SPILL_RANGE: "spill-range",
  /** Blanks and line breaks. */
  SPACE: "space",
  /** Blanks that stand between two references. */
  INTERSECTION: "intersection",
  OPEN_BRACKET: "open-bracket",
  CLOSE_BRACKET: "close-bracket",
  ARRAY_OPEN: "array-open",
  ARRAY_CLOSE: "array-close",
  ADDITION: "addition",
  SUBTRACTION: "subtraction",
  MULTIPLICATION: "multiplication",
  DIVISION: "division",
  EXPONENTIATION: "expOnentiation",
  PERCENT: "percent",
  AMPERSAND: "ampersand",
  EQUALITY: "equality",
  BIGGER: "bigger",
  LOWER: "lower",
  COLON: "colon",
  SEMICOLON: "semicolon",
  /** Parts arguments and the columns of an array. Anywhere else it joins references into a union. */
  COMMA: "comma",
  DOT: "dot",
  DOLLAR: "dollar",
  HASH: "hash",
  AT: "at",
  SINGLE_QUOTE: "single-quote",
  EXCLAMINATION: "exclamination",
} as const;

export type FormulaTokenType = (typeof FormulaTokenType)[keyof typeof FormulaTokenType];

/** A piece of a formula. The values of all tokens, joined, are the formula. */
export interface FormulaToken {
  readonly type: FormulaTokenType;
  readonly value: string;
}

/** Whether a token of this kind names cells. */
export function isReferenceType(type: FormulaTokenType | undefined): boolean {
  return type === "cell" || type === "range" || type === "named-range" || type === "table-range";
}

/** Whether a token of this kind can be the last of something that gives cells, as the bracket of `INDEX(…)` is. */
export function canEndReference(type: FormulaTokenType | undefined): boolean {
  return isReferenceType(type) || type === "spill-range" || type === "close-bracket" || type === "error";
}

/** Whether a token of this kind can be the first of something that gives cells. */
export function canStartReference(type: FormulaTokenType | undefined): boolean {
  return isReferenceType(type) || type === "function" || type === "open-bracket" || type === "error";
}

/** Whether a token of this kind is a value written out. */
export function isLiteralType(type: FormulaTokenType | undefined): boolean {
  return type === "number" || type === "text" || type === "boolean" || type === "error";
}

/** Whether an operator that follows a token of this kind has something on its left. */
export function canEndOperand(type: FormulaTokenType | undefined): boolean {
  return canEndReference(type) || isLiteralType(type) || type === "percent" || type === "array-close";
}
