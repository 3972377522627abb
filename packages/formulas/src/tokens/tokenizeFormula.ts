import { addressText, parseAddressEnd } from "../syntax/address.ts";
import { FormulaScanner } from "../syntax/FormulaScanner.ts";
import { canEndOperand, canEndReference, canStartReference, type FormulaToken } from "../syntax/FormulaToken.ts";
import { type SheetPrefix, sheetPrefixText } from "../syntax/sheetPrefix.ts";
import { callsToOperators } from "./writeSigns.ts";

export interface TokenizeOptions {
  /** Whether to keep every character as typed, so that positions in the text and in the tokens match. */
  readonly immutable?: boolean;
  /** The decimal separator. Always a point in stored formulas, and often a comma in typed ones. */
  readonly decimalSeparator?: "." | ",";
  readonly convertFunctionNamesToUpperCase?: boolean;
  /** Whether to convert function calls that represent operators to `@A1` and `A1#`. */
  readonly implicitIntersectionFormat?: "@";
}

/**
 * Splits a formula without its "=" into tokens. Unless `immutable` is set, they are normalised: uppercase addresses,
 * booleans and errors, ranges from top left to bottom right, numbers without unnecessary zeros, and sheets with
 * necessary quotes.
 */
export function tokenizeFormula(formula: string, options: TokenizeOptions = {}): FormulaToken[] {
  const tokens: FormulaToken[] = [];
  for (const scanner = new FormulaScanner(formula, options.decimalSeparator); scanner.next(); ) {
    const { type } = scanner;
    let value = options.immutable ? formula.slice(scanner.start, scanner.end) : normalText(formula, scanner);
    if (type === "function" && options.convertFunctionNamesToUpperCase && !scanner.prefix) {
      value = value.toUpperCase().replace(/^@?(?:_XL[A-Z]+\.)+/, (filePrefix) => filePrefix.toLowerCase());
    } else if (type === "number" && endsWithUnarySign(tokens)) {
      value = tokens.pop()!.value + value;
    }
    if (tokens.at(-1)?.type === "space" && canStartReference(type) && canEndReference(tokens.at(-2)?.type)) {
      tokens.push({ type: "intersection", value: tokens.pop()!.value });
    }
    tokens.push({ type, value });
  }
  return options.implicitIntersectionFormat ? callsToOperators(tokens) : tokens;
}

function endsWithUnarySign(tokens: readonly FormulaToken[]): boolean {
  const last = tokens.at(-1)?.type;
  if (last !== "subtraction" && last !== "addition") return false;
  return !canEndOperand(tokens.at(tokens.at(-2)?.type === "space" ? -3 : -2)?.type);
}

function normalText(formula: string, scanner: FormulaScanner): string {
  const { type, start, bodyStart, end, address } = scanner;
  if (type === "number") return normalNumber(formula.slice(start, end));
  if (type === "boolean") return formula.slice(start, end).toUpperCase();
  const [prefix, secondPrefix] = prefixesInOrder(formula, scanner);
  if (!prefix && !address && type !== "error") return formula.slice(start, end);
  const at = formula[start] === "@" ? "@" : "";
  const head = prefix?.reference && !prefix.workbook ? at + sheetPrefixText(prefix) : formula.slice(start, bodyStart);
  if (type === "error") return head + formula.slice(bodyStart, end).toUpperCase();
  if (!address) return head + formula.slice(bodyStart, end);
  return head + addressText(address, type === "cell", secondPrefix && sheetPrefixText(secondPrefix));
}

/** Returns the sheets in the order of the range's corners, which may have been swapped. */
function prefixesInOrder(
  formula: string,
  { bodyStart, prefix, secondPrefix, address }: FormulaScanner,
): [first?: SheetPrefix, second?: SheetPrefix] {
  const typed = prefix && secondPrefix && parseAddressEnd(formula, bodyStart);
  if (!typed || !address) return [prefix, secondPrefix];
  const [top, left] = address.path;
  return typed.row === top && typed.column === left ? [prefix, secondPrefix] : [secondPrefix, prefix];
}

/** Works on the text, because conversion to a number would lose digits of long ones. */
function normalNumber(text: string): string {
  const [digits = "", exponent] = text.split(/e/i);
  const [whole = "", fraction = ""] = digits.split(".");
  const decimals = fraction.replace(/0+$/, "");
  return (whole.replace(/^0+/, "") || "0") + (decimals && `.${decimals}`) + (exponent ? `E${exponent}` : "");
}
