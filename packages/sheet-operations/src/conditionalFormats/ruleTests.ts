/*
 * Turns a conditional format rule into a predicate over cell positions. `ruleTestOf` picks a test
 * by the type of the rule and prepares what its cells share, such as value counts or a rank limit,
 * before it returns the predicate. Comparisons with operands go through `isMet` and `compare`,
 * which put numbers, text and booleans in one order. Types without their own case, and text rules
 * without a fixed text, evaluate the first formula instead.
 */
import { compareTexts, createTextFinder, foldCase } from "@zorvy/i18n";
import { CellKind, type SpreadsheetModel } from "@zorvy/workbook";
import { storedTextAt } from "../values/storedTextAt.ts";
import { cachePerRule } from "./cachePerRule.ts";
import { textOfCriterion } from "./criterionFormulas.ts";
import { type RuleEvaluator, type RuleValue, ruleFormulaEvaluator } from "./ruleFormulas.ts";
import type { FormatRule } from "./ruleIndexOf.ts";
import { sortedNumbersInRule } from "./sortedNumbersInRule.ts";

type Rule = FormatRule["rule"];

/** Returns a function that tests whether a rule applies to a cell. */
export function ruleTestOf(
  model: SpreadsheetModel,
  sheet: number,
  found: FormatRule,
  evaluate: RuleEvaluator,
): (row: number, col: number) => boolean {
  const { rule } = found;
  const worksheet = model.worksheet[sheet]!;
  const { sheetData } = worksheet;
  const formulas = formulasOf(rule);
  const read = ruleFormulaEvaluator(sheet, found, evaluate);
  const textAt = (row: number, col: number) => storedTextAt(model, [sheet, row, col]);
  const kindAt = (row: number, col: number) => sheetData.kindAt(row, col);
  switch (rule.type) {
    case "cellIs":
      return (row, col) => {
        const kind = kindAt(row, col);
        if (kind === CellKind.Error) return false;
        const value =
          kind <= CellKind.Blank
            ? null
            : kind === CellKind.Number
              ? sheetData.numberAt(row, col)
              : kind === CellKind.Boolean
                ? sheetData.numberAt(row, col) === 1
                : textAt(row, col);
        return isMet(value, rule.operator, read(formulas[0] ?? "", row, col), () => read(formulas[1] ?? "", row, col));
      };
    case "containsBlanks":
      return (row, col) => !textAt(row, col).trim();
    case "notContainsBlanks":
      return (row, col) => !!textAt(row, col).trim();
    case "containsErrors":
      return (row, col) => kindAt(row, col) === CellKind.Error;
    case "notContainsErrors":
      return (row, col) => kindAt(row, col) !== CellKind.Error;
    case "duplicateValues":
    case "uniqueValues": {
      const keyAt = (row: number, col: number) => foldCase(textAt(row, col));
      // Counts span all ranges of the rule together, so equal values in two separate ranges are
      // duplicates.
      const counts = cachePerRule(found, sheetData, () => {
        const counts = new Map<string, number>();
        const count = (row: number, col: number) => {
          const key = keyAt(row, col);
          counts.set(key, (counts.get(key) ?? 0) + 1);
        };
        for (const range of found.ranges) sheetData.walk(range, count, { byColumns: true });
        return counts;
      });
      const isDuplicate = rule.type === "duplicateValues";
      // This reads as `(count > 1) === isDuplicate`, so a count of 1 matches `uniqueValues`. Blank
      // cells match neither type.
      return (row, col) => kindAt(row, col) > CellKind.Blank && counts.get(keyAt(row, col))! > 1 === isDuplicate;
    }
    case "top10":
    case "aboveAverage": {
      const isIn =
        rule.type === "top10"
          ? rankTest(rule, sortedNumbersInRule(worksheet, found))
          : averageTest(rule, sortedNumbersInRule(worksheet, found));
      return (row, col) => kindAt(row, col) === CellKind.Number && isIn(sheetData.numberAt(row, col));
    }
    case "containsText":
    case "notContainsText":
    case "beginsWith":
    case "endsWith": {
      // If the text comes from another cell, only the formula contains it.
      const { text } = rule;
      // Leaves the switch for the formula at the end. `ISERROR(SEARCH(B1,A1))`, for example,
      // contains no quoted string.
      if (text === undefined || textOfCriterion(formulas[0], text) === undefined) break;
      const find = createTextFinder(text);
      return (row, col) => {
        const value = textAt(row, col);
        if (rule.type === "beginsWith") return find(value) === 0;
        // Starting this late leaves room only for a match at the end: for "na" in "banana" the
        // search starts at 4.
        if (rule.type === "endsWith") return find(value, value.length - text.length) >= 0;
        return find(value) >= 0 === (rule.type === "containsText");
      };
    }
  }
  return (row, col) => !!formulas[0] && isTruthyFormulaResult(read(formulas[0], row, col));
}

/** Only `TRUE` and numbers other than 0 count, not text such as "TRUE". */
function isTruthyFormulaResult(value: RuleValue): boolean {
  return typeof value !== "string" && !!value;
}

function isMet(value: RuleValue, operator: string | undefined, first: RuleValue, second: () => RuleValue): boolean {
  // An empty cell is equal to 0 and to empty text, but doesn't match any other comparison.
  if (value === null && operator !== "equal" && operator !== "notEqual") return false;
  // `compare` replaces null only in its first argument, so a null operand has to stop here. An
  // error therefore matches nothing, not even `notEqual`.
  if (first === null) return false;
  const order = compare(value, first);
  switch (operator) {
    case "equal":
      return order === 0;
    case "notEqual":
      return order !== 0;
    case "greaterThan":
      return order > 0;
    case "greaterThanOrEqual":
      return order >= 0;
    case "lessThan":
      return order < 0;
    case "lessThanOrEqual":
      return order <= 0;
    case "between":
    case "notBetween": {
      const other = second();
      if (other === null) return false;
      // The bounds can come in either order, because a value between them has opposite signs or a
      // zero: 5 with the bounds 10 and 1 gives -5 * 4 = -20.
      const isBetween = order * compare(value, other) <= 0;
      return isBetween === (operator === "between");
    }
    default:
      return false;
  }
}

/** Numbers come before text, and text before booleans. */
function compare(a: RuleValue, b: RuleValue): number {
  // An empty cell becomes "" against text and otherwise 0, so it isn't equal to `FALSE`, which is
  // of another kind.
  const own = a ?? (typeof b === "string" ? "" : 0);
  const kinds = ["number", "string", "boolean"];
  const order = kinds.indexOf(typeof own) - kinds.indexOf(typeof b);
  if (order) return order;
  if (typeof own === "string") return compareTexts(own, b as string);
  return Number(own) - Number(b);
}

function rankTest({ rank = 10, percent, bottom }: Rule, numbers: Float64Array): (value: number) => boolean {
  // 10 percent of 25 numbers is rounded down to 2, and of 5 numbers raised from 0 to 1. A plain
  // rank is capped so that the index below exists.
  const count = percent ? Math.max(Math.floor((numbers.length * rank) / 100), 1) : Math.min(rank, numbers.length);
  // A rank of 0 must not go on, because `at(-0)` is the smallest number and every value would
  // reach it.
  if (!numbers.length || count <= 0) return () => false;
  // Needs ascending numbers. Ties at the limit all match: the top 2 of 1, 3, 5, 5, 9 have the
  // limit 5 and cover three cells.
  const limit = bottom ? numbers[count - 1]! : numbers.at(-count)!;
  return (value) => (bottom ? value <= limit : value >= limit);
}

function averageTest(rule: Rule, numbers: Float64Array): (value: number) => boolean {
  const { aboveAverage = true, equalAverage = false, stdDev = 0 } = rule;
  const mean = numbers.reduce((total, number) => total + number, 0) / numbers.length;
  const spread = Math.sqrt(numbers.reduce((total, number) => total + (number - mean) ** 2, 0) / (numbers.length - 1));
  // For 2, 4 and 6 the mean is 4 and the sample deviation 2, so with `stdDev` 1 the limit is 6
  // above or 2 below the average.
  const limit = mean + (stdDev ? (aboveAverage ? stdDev : -stdDev) * spread : 0);
  return (value) => (value === limit ? equalAverage : value > limit === aboveAverage);
}

/**
 * A formula without content stays in the list as "", so that the second operand keeps its index.
 */
function formulasOf(rule: Rule): string[] {
  return ("formulaList" in rule ? rule.formulaList : rule.f).map(({ v_ = "" }) => v_);
}
