import { sum } from "@zorvy/utils";
import { DIVISION_BY_ZERO, FormulaError } from "../../values/FormulaError.ts";
import type { Grid, Value } from "../../values/Value.ts";
import type { FunctionFamily } from "../FunctionBody.ts";
import { ofPairs, pairsOf } from "../numberArguments.ts";
import { squaresOf } from "./summaries.ts";

type Numbers = readonly number[];

/** Returns the sum of the products of the deviations from the averages. */
function productsOf(xs: Numbers, ys: Numbers): number {
  const [middleX, middleY] = [sum(xs) / xs.length, sum(ys) / ys.length];
  return sum(xs.map((x, at) => (x - middleX) * (ys[at]! - middleY)));
}

function covariance(xs: Numbers, ys: Numbers, lessThanAll: 0 | 1): Value {
  return xs.length > lessThanAll ? productsOf(xs, ys) / (xs.length - lessThanAll) : DIVISION_BY_ZERO;
}

function correlation(xs: Numbers, ys: Numbers): number | FormulaError {
  const scale = Math.sqrt(squaresOf(xs)) * Math.sqrt(squaresOf(ys));
  return xs.length > 1 && scale > 0 ? productsOf(xs, ys) / scale : DIVISION_BY_ZERO;
}

/** Returns slope and intercept of the regression line, or `undefined` if there is none. */
function lineThrough(ys: Numbers, xs: Numbers): [slope: number, intercept: number] | undefined {
  const squares = xs.length ? squaresOf(xs) : 0;
  if (squares === 0) return undefined;
  const slope = productsOf(xs, ys) / squares;
  return [slope, sum(ys) / ys.length - (slope * sum(xs)) / xs.length];
}

function forecast(x: number, ys: Grid, xs: Grid): Value {
  const pairs = pairsOf(ys, xs);
  if (pairs instanceof FormulaError) return pairs;
  const line = lineThrough(...pairs);
  return line ? line[1] + line[0] * x : DIVISION_BY_ZERO;
}

export const correlations: FunctionFamily = {
  plain: {
    CORREL: ofPairs(correlation),
    COVAR: ofPairs((xs, ys) => covariance(xs, ys, 0)),
    "COVARIANCE.P": ofPairs((xs, ys) => covariance(xs, ys, 0)),
    "COVARIANCE.S": ofPairs((xs, ys) => covariance(xs, ys, 1)),
    FORECAST: forecast,
    "FORECAST.LINEAR": forecast,
    INTERCEPT: ofPairs((ys, xs) => lineThrough(ys, xs)?.[1] ?? DIVISION_BY_ZERO),
    PEARSON: ofPairs(correlation),
    RSQ: ofPairs((ys, xs) => {
      const result = correlation(ys, xs);
      return result instanceof FormulaError ? result : result ** 2;
    }),
    SLOPE: ofPairs((ys, xs) => lineThrough(ys, xs)?.[0] ?? DIVISION_BY_ZERO),
    STEYX: ofPairs((ys, xs) => {
      const line = lineThrough(ys, xs);
      if (!line || xs.length < 3) return DIVISION_BY_ZERO;
      return Math.sqrt(Math.max(0, squaresOf(ys) - line[0] * productsOf(xs, ys)) / (xs.length - 2));
    }),
  },
};
