import type { FormulaToken } from "../syntax/FormulaToken.ts";
import { isFormulaText } from "../syntax/isFormulaText.ts";
import { storedSpecifier } from "../syntax/tableSpecifier.ts";
import { addFilePrefixes } from "./addFilePrefixes.ts";
import { completeFormulaTokens } from "./completeFormulaTokens.ts";
import { hasWrongArgumentCount } from "./hasWrongArgumentCount.ts";
import { tokenizeFormula } from "./tokenizeFormula.ts";
import { isIntersectionFunction, operatorsToCalls } from "./writeSigns.ts";

export interface StoredFormula {
  /** Including its "=". */
  readonly value: string;
  readonly valid: boolean;
  readonly hadAtInOriginalFormula: boolean;
  /**
   * Whether a function has the wrong number of arguments. The result is an error, and other programs refuse to open the
   * file.
   */
  readonly isMiscounted: boolean;
}

/**
 * Converts an English formula with its "=" to its form in files: with prefixes for newer functions, function calls
 * instead of "@" and "#", and `[[#This Row],[Q1]]` instead of `[@Q1]`. Missing closing brackets are added. An invalid
 * formula is returned unchanged. `tableName` is the table that contains the formula, whose name may be omitted in
 * references.
 */
export function normalizeFormula(text: string, tableName = ""): StoredFormula {
  const formula = isFormulaText(text) ? text.slice(1) : "";
  const tokens = completeFormulaTokens(tokenizeFormula(formula, { convertFunctionNamesToUpperCase: true }));
  const needsTable = tokens?.some(({ type, value }) => type === "table-range" && value.startsWith("["));
  if (!tokens || (needsTable && !tableName))
    return { value: text, valid: false, hadAtInOriginalFormula: false, isMiscounted: false };
  const stored = addFilePrefixes(operatorsToCalls(tokens)).map(({ type, value }) => {
    if (type !== "table-range") return value;
    const start = value.indexOf("[", value.lastIndexOf("!") + 1);
    return (value.slice(0, start) || tableName) + storedSpecifier(value.slice(start));
  });
  return {
    value: `=${stored.join("")}`,
    valid: true,
    hadAtInOriginalFormula: tokens.some(hasAt),
    isMiscounted: hasWrongArgumentCount(tokens),
  };
}

const hasAt = (token: FormulaToken) => isIntersectionFunction(token) || token.value.startsWith("@");
