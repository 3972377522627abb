/*
 * Rewrites the language-dependent parts of a formula and keeps the rest, such as spaces, as typed.
 * The text is split into tokens with the source language's decimal separator, each token is
 * translated on its own, and the results are joined without gaps. The only state carried between
 * tokens is whether the current one is inside an array constant, because separators differ there.
 */
import { booleanNamed, localBooleanName } from "../language/booleanNames.ts";
import { errorNamed, localErrorName } from "../language/errorNames.ts";
import { formulaSeparatorsOf } from "../language/formulaSeparators.ts";
import { functionNamed, localFunctionName } from "../language/functionNames.ts";
import type { FormulaToken } from "../syntax/FormulaToken.ts";
import { displayedSpecifier, localSpecifier } from "../syntax/tableSpecifier.ts";
import { tokenizeFormula } from "./tokenizeFormula.ts";

/**
 * Translates a formula without its "=" between languages: `SUM(A1,1.5)` becomes `СУММ(A1;1,5)`. Prefixes and function
 * calls that only occur in files are removed; `normalizeFormula` restores them.
 */
export function translateFormula(formula: string, from: string, to: string): string {
  const source = formulaSeparatorsOf(from);
  const target = formulaSeparatorsOf(to);
  const tokens = tokenizeFormula(formula, {
    immutable: true,
    decimalSeparator: source.decimal,
    implicitIntersectionFormat: "@",
  });
  // Set by the braces and read by the separators after them, so tokens must be translated from
  // left to right.
  let isInArray = false;

  const translate = ({ type, value }: FormulaToken): string => {
    switch (type) {
      case "array-open":
      case "array-close":
        isInArray = type === "array-open";
        return value;
      case "comma":
      case "semicolon":
      case "colon":
        if (!isInArray) return value === source.argument ? target.argument : value;
        // Compares text, not token type, since one character changes its role: in Russian `;`
        // separates array columns and `:` rows, so `{1,2;3}` becomes `{1;2:3}`.
        return value === source.arrayColumn ? target.arrayColumn : value === source.arrayRow ? target.arrayRow : value;
      case "number":
        return value.replace(source.decimal, target.decimal);
      case "function": {
        const name = value.replace(FILE_PREFIXES, "");
        const known = functionNamed(name, from);
        return known ? localFunctionName(known, to) : name;
      }
      case "boolean":
        return localBooleanName(booleanNamed(value, from)!, to);
      case "named-range": {
        const boolean = booleanNamed(value, from);
        return boolean === undefined ? value.replace(FILE_PREFIXES, "") : localBooleanName(boolean, to);
      }
      case "error":
        // Replaces just the error name, so the sheet in `Data!#REF!` survives. Unknown names are
        // put in upper case.
        return value.replace(ERROR_NAME, (name) => localErrorName(errorNamed(name) ?? name.toUpperCase(), to));
      case "table-range": {
        // The search starts after the last `!`, so a bracket in a workbook prefix isn't taken for
        // the specifier. Without `!`, it starts at 0.
        const start = value.indexOf("[", value.lastIndexOf("!") + 1);
        const english = localSpecifier(value.slice(start), "en", ",");
        return value.slice(0, start) + localSpecifier(displayedSpecifier(english), to, target.argument);
      }
      default:
        return value;
    }
  };
  return tokens.map(translate).join("");
}

/**
 * The group repeats because prefixes can be stacked, as in `_xlfn._xlws.SORT`.
 */
const FILE_PREFIXES = /^(?:_xl(?:fn|ws|pm)\.)+/i;
const ERROR_NAME = /#[\p{L}/0]+[!?]?/gu;
