import { sum } from "@zorvy/utils";
import { FormulaError } from "../../values/FormulaError.ts";
import { Reference } from "../../values/Reference.ts";
import type { Scalar } from "../../values/Value.ts";
import type { ContextualImplementation, FunctionGroup } from "../FunctionImplementation.ts";
import { average, greatest, type SummaryFunction, smallest } from "../statistics/summaryFunctions.ts";
import { countMatches, matchingNumbers, parseConditions } from "./conditions.ts";

/** Returns the implementation of a function that summarises the cells for which all conditions are met. */
const summarize =
  (summary: SummaryFunction): ContextualImplementation =>
  (context, target: Reference, ...values: (Reference | Scalar)[]) => {
    const conditions = parseConditions(context, target, values);
    if (conditions instanceof FormulaError) return conditions;
    const numbers = matchingNumbers(context, target, conditions);
    return numbers instanceof FormulaError ? numbers : summary(numbers);
  };

/**
 * Returns the implementation of a function that summarises the cells for which a single condition is met. The
 * summarised range has the same size as `cells`, whatever its last cell is.
 */
const summarizeIf =
  (summary: SummaryFunction): ContextualImplementation =>
  (context, cells: Reference, condition: Scalar, target: Reference = cells) => {
    const [top, left] = target.range;
    const resized = new Reference(target.reader, target.sheet, [
      top,
      left,
      top + cells.rows - 1,
      left + cells.columns - 1,
    ]);
    if (target.rows !== resized.rows || target.columns !== resized.columns) context.workbook.follow(resized);
    return summarize(summary)(context, resized, cells, condition);
  };

const count: ContextualImplementation = (context, ...values: (Reference | Scalar)[]) => {
  const conditions = parseConditions(context, values[0] as Reference, values);
  return conditions instanceof FormulaError ? conditions : countMatches(context, conditions);
};

export const conditionalFunctions: FunctionGroup = {
  contextual: {
    AVERAGEIF: summarizeIf(average),
    AVERAGEIFS: summarize(average),
    COUNTIF: count,
    COUNTIFS: count,
    MAXIFS: summarize(greatest),
    MINIFS: summarize(smallest),
    SUMIF: summarizeIf(sum),
    SUMIFS: summarize(sum),
  },
};
