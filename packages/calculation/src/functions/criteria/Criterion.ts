import { compareTexts, isSameText } from "@zorvy/i18n";
import { isSameNumber } from "../../values/compareValues.ts";
import { type TextOptions, toBoolean, toNumber } from "../../values/convert.ts";
import { ERROR_CODES, FormulaError } from "../../values/FormulaError.ts";
import type { Scalar } from "../../values/Value.ts";
import { hasWildcards, wildcardRegExp } from "../../values/wildcards.ts";

/** A condition for cells, as used by SUMIF and similar functions: `5`, `">=5"`, `"a*"`, `"<>"`. */
export interface Criterion {
  readonly test: (value: Scalar) => boolean;
  /** The only matching value, if an index can be used to find it. A matching number may also be stored as text. */
  readonly wanted?: Scalar;
  /** Whether all numbers above or below a limit match. */
  readonly numbers?: "above" | "below";
}

/** Parses a condition. Text is a pattern for the whole cell or, in the criteria of a database, for its beginning. */
export function parseCriterion(condition: Scalar, options: TextOptions, isBeginningEnough = false): Criterion {
  if (typeof condition !== "string") return equalTo(condition ?? 0, options);
  const [, operator = "", rest = ""] = /^(<>|<=|>=|=|<|>)?(.*)$/s.exec(condition) ?? [];
  if (rest === "") return emptyCriterion(operator);
  const operand = operandOf(rest, options);
  if (operator === "" || operator === "=" || operator === "<>") {
    const criterion =
      typeof operand === "string" ? likeText(operand, isBeginningEnough && operator === "") : equalTo(operand, options);
    if (operator !== "<>") return criterion;
    // "=" also matches numbers stored as text, but "<>" doesn't exclude them.
    if (typeof operand === "number") return { test: (value) => !(typeof value === "number" && criterion.test(value)) };
    return { test: (value) => !criterion.test(value) };
  }
  const compare = comparisons[operator]!;
  if (typeof operand === "number") {
    return {
      test: (value) => typeof value === "number" && compare(isSameNumber(value, operand) ? 0 : value - operand),
      numbers: operator.startsWith(">") ? "above" : "below",
    };
  }
  if (typeof operand === "string") {
    return { test: (value) => typeof value === "string" && compare(compareTexts(value, operand)) };
  }
  return { test: (value) => typeof value === "boolean" && compare(Number(value) - Number(operand)) };
}

const comparisons: Readonly<Record<string, (difference: number) => boolean>> = {
  "<": (difference) => difference < 0,
  "<=": (difference) => difference <= 0,
  ">": (difference) => difference > 0,
  ">=": (difference) => difference >= 0,
};

/**
 * Returns the criterion for an operator without a value: `""` also matches empty strings, `"="` only empty cells, and
 * `"<>"` all other cells.
 */
function emptyCriterion(operator: string): Criterion {
  if (operator === "") return { test: (value) => value === null || value === "" };
  if (operator === "=") return { test: (value) => value === null };
  return { test: (value) => operator === "<>" && value !== null };
}

/** Converts the text of a condition to the value to compare with: a number, a boolean, an error, or the text itself. */
function operandOf(text: string, options: TextOptions): number | boolean | string | FormulaError {
  const number = toNumber(text, options);
  if (typeof number === "number") return number;
  const boolean = toBoolean(text);
  if (typeof boolean === "boolean") return boolean;
  const code = ERROR_CODES.find((other) => other === text.toUpperCase());
  return code ? FormulaError.of(code) : text;
}

function equalTo(wanted: number | boolean | FormulaError, options: TextOptions): Criterion {
  if (typeof wanted === "number") {
    const test = (value: Scalar): boolean => {
      if (typeof value === "number") return isSameNumber(value, wanted);
      if (typeof value !== "string" || value === "") return false;
      const number = toNumber(value, options);
      return typeof number === "number" && isSameNumber(number, wanted);
    };
    return { test, wanted };
  }
  if (typeof wanted === "boolean") return { test: (value) => value === wanted, wanted };
  return { test: (value) => value instanceof FormulaError && value.code === wanted.code };
}

function likeText(text: string, isBeginningEnough: boolean): Criterion {
  if (isBeginningEnough || hasWildcards(text)) {
    const pattern = wildcardRegExp(isBeginningEnough ? `${text}*` : text);
    return { test: (value) => typeof value === "string" && pattern.test(value) };
  }
  return { test: (value) => typeof value === "string" && isSameText(value, text), wanted: text };
}
