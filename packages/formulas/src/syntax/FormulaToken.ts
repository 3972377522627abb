/** The types of tokens in a formula. "<=", ">=" and "<>" consist of two tokens each. */
export const FormulaTokenType = {
  NOT_DEFINED: "not-defined",
  NUMBER: "number",
  TEXT: "text",
  BOOLEAN: "boolean",
  /** An error, including a reference whose cells or sheet were deleted: `Data!#REF!`, `#REF!A1`. */
  ERROR: "error",
  /** The name of a function, without the bracket after it. */
  FUNCTION: "function",
  CELL: "cell",
  RANGE: "range",
  NAMED_RANGE: "named-range",
  /** A reference to part of a table: `Sales[Q1]`. The name of a table without a specifier is a `NAMED_RANGE`. */
  TABLE_RANGE: "table-range",
  /** The name of a sheet and "!", without a reference yet. Otherwise, they belong to the token of the reference. */
  REFERENCE: "reference",
  SPILL_RANGE: "spill-range",
  /** Spaces and line breaks. */
  SPACE: "space",
  /** Spaces between two references. */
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
  /** Separates arguments and the columns of an array. Everywhere else, it is the union operator. */
  COMMA: "comma",
  DOT: "dot",
  DOLLAR: "dollar",
  HASH: "hash",
  AT: "at",
  SINGLE_QUOTE: "single-quote",
  EXCLAMINATION: "exclamination",
} as const;

export type FormulaTokenType = (typeof FormulaTokenType)[keyof typeof FormulaTokenType];

/** A token of a formula. The joined values of all tokens are the formula. */
export interface FormulaToken {
  readonly type: FormulaTokenType;
  readonly value: string;
}

/** Whether a token of this type refers to cells. */
export function isReferenceType(type: FormulaTokenType | undefined): boolean {
  return type === "cell" || type === "range" || type === "named-range" || type === "table-range";
}

/** Whether a token of this type can end an expression that returns a reference, like the bracket of `INDEX(…)`. */
export function canEndReference(type: FormulaTokenType | undefined): boolean {
  return isReferenceType(type) || type === "spill-range" || type === "close-bracket" || type === "error";
}

/** Whether a token of this type can begin an expression that returns a reference. */
export function canStartReference(type: FormulaTokenType | undefined): boolean {
  return isReferenceType(type) || type === "function" || type === "open-bracket" || type === "error";
}

/** Whether a token of this type is a constant value. */
export function isLiteralType(type: FormulaTokenType | undefined): boolean {
  return type === "number" || type === "text" || type === "boolean" || type === "error";
}

/** Whether a token of this type can be the end of an operator's left operand. */
export function canEndOperand(type: FormulaTokenType | undefined): boolean {
  return canEndReference(type) || isLiteralType(type) || type === "percent" || type === "array-close";
}
