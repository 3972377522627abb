import type { FormulaToken } from "../syntax/FormulaToken.ts";
import { isFormulaText } from "../syntax/isFormulaText.ts";
import { storedSpecifier } from "../syntax/tableSpecifier.ts";
import { hasMiscountedCall } from "./hasMiscountedCall.ts";
import { tokenizeFormula } from "./tokenizeFormula.ts";
import { toWholeFormula } from "./toWholeFormula.ts";
import { writeFileNames } from "./writeFileNames.ts";
import { isSingleFunction, writeSignsAsCalls } from "./writeSigns.ts";

export interface StoredFormula {
  /** With its "=". */
  readonly value: string;
  readonly valid: boolean;
  readonly hadAtInOriginalFormula: boolean;
  /**
   * Gives a function too few arguments or too many. It can be worked out, to an error, but other programs refuse to
   * read it.
   */
  readonly isMiscounted: boolean;
}

/**
 * An English formula with its "=" in the form in which files have it: with a prefix for young functions, calls in place
 * of "@" and "#", and `[[#This Row],[Q1]]` for `[@Q1]`. Missing closing brackets are added. What isn't a valid formula
 * comes back as it was. `tableName` is the table whose columns it may name alone. Without one, it can't.
 */
export function normalizeFormula(text: string, tableName = ""): StoredFormula {
  const formula = isFormulaText(text) ? text.slice(1) : "";
  const tokens = toWholeFormula(tokenizeFormula(formula, { convertFunctionNamesToUpperCase: true }));
  const needsTable = tokens?.some(({ type, value }) => type === "table-range" && value.startsWith("["));
  if (!tokens || (needsTable && !tableName))
    return { value: text, valid: false, hadAtInOriginalFormula: false, isMiscounted: false };
  const stored = writeFileNames(writeSignsAsCalls(tokens)).map(({ type, value }) => {
    if (type !== "table-range") return value;
    const start = value.indexOf("[", value.lastIndexOf("!") + 1);
    return (value.slice(0, start) || tableName) + storedSpecifier(value.slice(start));
  });
  return {
    value: `=${stored.join("")}`,
    valid: true,
    hadAtInOriginalFormula: tokens.some(hasAt),
    isMiscounted: hasMiscountedCall(tokens),
  };
}

const hasAt = (token: FormulaToken) => isSingleFunction(token) || token.value.startsWith("@");
