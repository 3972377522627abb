/*
 * Measures how paired numbers vary together, and fits a straight line through them. All functions
 * get their pairs from numberPairsOf, so both lists have the same length and order. The results
 * are built from sums of products and of squared deviations, and DIV_ERROR stands for too few
 * points or a lack of variation.
 */
import { sum } from "@zorvy/utils";
import { DIV_ERROR, FormulaError } from "../../values/FormulaError.ts";
import type { Value, ValueGrid } from "../../values/Value.ts";
import type { FunctionGroup } from "../FunctionImplementation.ts";
import { functionOfPairs, numberPairsOf } from "../numberArguments.ts";
import { sumOfSquaredDeviations } from "./summaryFunctions.ts";

type Numbers = readonly number[];

/** Returns the sum of the products of the deviations from the averages. */
function productsOf(xs: Numbers, ys: Numbers): number {
  const [middleX, middleY] = [sum(xs) / xs.length, sum(ys) / ys.length];
  return sum(xs.map((x, at) => (x - middleX) * (ys[at]! - middleY)));
}

function covariance(xs: Numbers, ys: Numbers, lessThanAll: 0 | 1): Value {
  // Needs one pair for a divisor of n, and two for n - 1.
  return xs.length > lessThanAll ? productsOf(xs, ys) / (xs.length - lessThanAll) : DIV_ERROR;
}

function correlation(xs: Numbers, ys: Numbers): number | FormulaError {
  // Taking the roots before multiplying keeps the product of two large sums from overflowing.
  const scale = Math.sqrt(sumOfSquaredDeviations(xs)) * Math.sqrt(sumOfSquaredDeviations(ys));
  return xs.length > 1 && scale > 0 ? productsOf(xs, ys) / scale : DIV_ERROR;
}

/** Returns slope and intercept of the regression line, or `undefined` if there is none. */
function lineThrough(ys: Numbers, xs: Numbers): [slope: number, intercept: number] | undefined {
  const squares = xs.length ? sumOfSquaredDeviations(xs) : 0;
  // If all x are equal, or there are none, no slope can be calculated.
  if (squares === 0) return undefined;
  const slope = productsOf(xs, ys) / squares;
  // The line passes through both averages: x = 1, 2, 3 and y = 3, 5, 7 give the slope 4 / 2 = 2
  // and the intercept 5 - 2 * 2 = 1.
  return [slope, sum(ys) / ys.length - (slope * sum(xs)) / xs.length];
}

function forecast(x: number, ys: ValueGrid, xs: ValueGrid): Value {
  const pairs = numberPairsOf(ys, xs);
  if (pairs instanceof FormulaError) return pairs;
  const line = lineThrough(...pairs);
  return line ? line[1] + line[0] * x : DIV_ERROR;
}

export const correlationFunctions: FunctionGroup = {
  plain: {
    CORREL: functionOfPairs(correlation),
    COVAR: functionOfPairs((xs, ys) => covariance(xs, ys, 0)),
    "COVARIANCE.P": functionOfPairs((xs, ys) => covariance(xs, ys, 0)),
    "COVARIANCE.S": functionOfPairs((xs, ys) => covariance(xs, ys, 1)),
    FORECAST: forecast,
    "FORECAST.LINEAR": forecast,
    INTERCEPT: functionOfPairs((ys, xs) => lineThrough(ys, xs)?.[1] ?? DIV_ERROR),
    PEARSON: functionOfPairs(correlation),
    RSQ: functionOfPairs((ys, xs) => {
      const result = correlation(ys, xs);
      return result instanceof FormulaError ? result : result ** 2;
    }),
    SLOPE: functionOfPairs((ys, xs) => lineThrough(ys, xs)?.[0] ?? DIV_ERROR),
    STEYX: functionOfPairs((ys, xs) => {
      const line = lineThrough(ys, xs);
      if (!line || xs.length < 3) return DIV_ERROR;
      // Rounding can make the unexplained rest slightly negative, which would have no root. Slope
      // and intercept use up two degrees of freedom, hence the minimum of three points.
      return Math.sqrt(Math.max(0, sumOfSquaredDeviations(ys) - line[0] * productsOf(xs, ys)) / (xs.length - 2));
    }),
  },
};
