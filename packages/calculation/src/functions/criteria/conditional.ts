import { sum } from "@zorvy/utils";
import { FormulaError } from "../../values/FormulaError.ts";
import { Reference } from "../../values/Reference.ts";
import type { Scalar } from "../../values/Value.ts";
import type { ContextualBody, FunctionFamily } from "../FunctionBody.ts";
import { average, greatest, type Summary, smallest } from "../statistics/summaries.ts";
import { conditionsOf, countMatches, matchingNumbers } from "./conditions.ts";

/** Returns the implementation of a function that summarises the cells for which all conditions are met. */
const summarize =
  (summary: Summary): ContextualBody =>
  (context, target: Reference, ...values: (Reference | Scalar)[]) => {
    const conditions = conditionsOf(context, target, values);
    if (conditions instanceof FormulaError) return conditions;
    const numbers = matchingNumbers(context, target, conditions);
    return numbers instanceof FormulaError ? numbers : summary(numbers);
  };

/**
 * Returns the implementation of a function that summarises the cells for which a single condition is met. The
 * summarised range has the same size as `cells`, whatever its last cell is.
 */
const summarizeIf =
  (summary: Summary): ContextualBody =>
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

const count: ContextualBody = (context, ...values: (Reference | Scalar)[]) => {
  const conditions = conditionsOf(context, values[0] as Reference, values);
  return conditions instanceof FormulaError ? conditions : countMatches(context, conditions);
};

export const conditional: FunctionFamily = {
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
