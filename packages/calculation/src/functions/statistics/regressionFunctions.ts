/*
 * Fits linear and exponential functions to known points, and returns either the coefficients with
 * their statistics or predicted values. pointsOf brings the ranges into one list per variable and
 * transforms y, fitPlane does the least squares, and estimate or predict transforms the results
 * back. An exponential curve is thus fitted as a straight line through the logarithms of y. The
 * direction found by pointsOf also decides how new x values are read and which shape the
 * prediction has.
 */
import { sum } from "@zorvy/utils";
import { ArrayValue } from "../../values/ArrayValue.ts";
import { toBoolean } from "../../values/convert.ts";
import { FormulaError, NA_ERROR, NUM_ERROR, REF_ERROR } from "../../values/FormulaError.ts";
import type { Scalar, Value, ValueGrid } from "../../values/Value.ts";
import type { FunctionGroup } from "../FunctionImplementation.ts";
import { arrayOfMatrix, type Matrix, matrixOf } from "../math/matrixFunctions.ts";

type Numbers = readonly number[];

/** Known points: the values of all variables for each y. */
interface Points {
  readonly ys: Numbers;
  /** An array of values for each variable. */
  readonly variables: readonly Numbers[];
  /** Whether the values of a variable are in a column or a row. "one" means that there is a single variable. */
  readonly direction: "columns" | "rows" | "one";
}

interface Fit {
  /** One for each variable, or 0 for those that depend on others. */
  readonly slopes: Numbers;
  readonly intercept: number;
  /**
   * Standard errors in the order of the slopes, and 0 for redundant variables.
   */
  readonly slopeErrors: Numbers;
  readonly interceptError: number;
  /**
   * The number of points minus the variables in use, and minus one for an intercept.
   */
  readonly freedom: number;
  /**
   * The part of the squares of y that the fit accounts for. They are measured from the average, or
   * from 0 without an intercept.
   */
  readonly explained: number;
  readonly unexplained: number;
}

/** A variable is redundant if less than this share of it is independent of the others. */
const MIN_SHARE = 1e-10;

const itemsOf = (matrix: Matrix) => matrix.flatMap((row) => [...row]);
const columnsOf = (matrix: Matrix) => Array.from(matrix[0]!, (_, column) => matrix.map((row) => row[column]!));
const rowsOf = (matrix: Matrix) => matrix.map((row) => [...row]);
const dot = (a: Numbers, b: Numbers) => a.reduce((total, item, at) => total + item * b[at]!, 0);

function pointsOf(knownY: ValueGrid, knownX: ValueGrid | null, { into }: Scale): Points | FormulaError {
  const y = matrixOf(knownY);
  if (y instanceof FormulaError) return y;
  const ys = itemsOf(y).map(into);
  // The logarithm of 0 or a negative y isn't finite, so an exponential fit ends here.
  if (!ys.every(Number.isFinite)) return NUM_ERROR;
  if (!knownX) return { ys, variables: [ys.map((_, at) => at + 1)], direction: "one" };
  const x = matrixOf(knownX);
  if (x instanceof FormulaError) return x;
  // Equal shapes must be tested first: they always mean a single variable, even if the range has
  // several rows and columns.
  if (x.length === y.length && x[0]!.length === y[0]!.length) return { ys, variables: [itemsOf(x)], direction: "one" };
  if (y[0]!.length === 1 && x.length === y.length) return { ys, variables: columnsOf(x), direction: "columns" };
  if (y.length === 1 && x[0]!.length === ys.length) return { ys, variables: rowsOf(x), direction: "rows" };
  return REF_ERROR;
}

/**
 * Fits a linear function by the method of least squares. Each variable is first made orthogonal to the previous ones.
 */
function fitPlane({ ys, variables }: Points, hasIntercept: boolean): Fit {
  // Without an intercept the values aren't centred, which forces the fit through the origin.
  const middleOf = (numbers: Numbers) => (hasIntercept ? sum(numbers) / numbers.length : 0);
  const middleY = middleOf(ys);
  const middles = variables.map(middleOf);
  // Holds what the variables handled so far leave unexplained. At the end, its squares are the
  // error of the fit.
  let rest = ys.map((y) => y - middleY);
  const total = dot(rest, rest);
  const own: { at: number; direction: Numbers; length: number; shares: Numbers; height: number }[] = [];
  variables.forEach((values, at) => {
    let direction: Numbers = values.map((value) => value - middles[at]!);
    const before = Math.sqrt(dot(direction, direction));
    const shares = own.map(() => 0);
    // The second round corrects rounding errors of the first.
    for (let round = 0; round < 2; round++) {
      own.forEach((other, index) => {
        const share = dot(direction, other.direction);
        // Both rounds add to the share, since factorsOf needs the whole amount that was removed.
        shares[index]! += share;
        direction = direction.map((item, place) => item - share * other.direction[place]!);
      });
    }
    const length = Math.sqrt(dot(direction, direction));
    // A redundant variable gets no direction, so its slope remains 0. With an intercept this
    // includes a constant variable, whose centred values are all 0.
    if (length <= before * MIN_SHARE) return;
    direction = direction.map((item) => item / length);
    // For x = 1, 2, 3 and y = 3, 5, 7, the length is the root of 2 and the height 4 divided by it,
    // so the slope becomes 4 / 2 = 2.
    const height = dot(rest, direction);
    rest = rest.map((item, place) => item - height * direction[place]!);
    own.push({ at, direction, length, shares, height });
  });
  /** Converts coefficients of the orthogonal variables to those of the original ones. */
  const factorsOf = (heights: Numbers) => {
    const left = [...heights];
    const factors = variables.map(() => 0);
    // Goes backwards because a variable contains shares of the earlier ones only. Its factor is
    // final once all later variables have been subtracted.
    for (let index = own.length - 1; index >= 0; index--) {
      const { at, length, shares } = own[index]!;
      const factor = left[index]! / length;
      factors[at] = factor;
      shares.forEach((share, before) => void (left[before]! -= share * factor));
    }
    return factors;
  };
  const slopes = factorsOf(own.map(({ height }) => height));
  const unexplained = dot(rest, rest);
  const freedom = ys.length - own.length - (hasIntercept ? 1 : 0);
  // With no freedom left the fit has nothing to estimate the error from, so all standard errors
  // become 0.
  const spread = freedom > 0 ? Math.sqrt(unexplained / freedom) : 0;
  // Converting one unit of each direction shows how its error spreads to the original slopes.
  // These independent parts are then combined as a root of squares.
  const units = own.map((_, index) => factorsOf(own.map((_, other) => (other === index ? 1 : 0))));
  return {
    slopes,
    intercept: middleY - dot(slopes, middles),
    slopeErrors: variables.map((_, at) => spread * Math.hypot(...units.map((unit) => unit[at]!))),
    interceptError: spread * Math.hypot(1 / Math.sqrt(ys.length), ...units.map((unit) => dot(unit, middles))),
    freedom,
    explained: total - unexplained,
    unexplained,
  };
}

/** Transforms y before the fit, and results back. */
interface Scale {
  /**
   * Must be the inverse of out, as coefficients and predictions are returned on the original
   * scale.
   */
  readonly into: (y: number) => number;
  readonly out: (y: number) => number;
}

const straight: Scale = { into: (y) => y, out: (y) => y };
const curved: Scale = { into: Math.log, out: Math.exp };

/** Unlike for other booleans, an empty argument means TRUE. */
const wantsIntercept = (constant: Scalar) => (constant === null ? true : toBoolean(constant));

const estimate =
  (scale: Scale) =>
  (knownY: ValueGrid, knownX: ValueGrid | null = null, constant: Scalar = null, isDetailed = false): Value => {
    const points = pointsOf(knownY, knownX, scale);
    if (points instanceof FormulaError) return points;
    const hasIntercept = wantsIntercept(constant);
    if (hasIntercept instanceof FormulaError) return hasIntercept;
    const { slopes, intercept, slopeErrors, interceptError, freedom, explained, unexplained } = fitPlane(
      points,
      hasIntercept,
    );
    // The slopes are returned from the last variable to the first, followed by the intercept. On
    // the curved scale they become factors, so a redundant variable gets exp(0) = 1.
    const factors = [...[...slopes].reverse(), intercept].map(scale.out);
    if (!isDetailed) return new ArrayValue(1, factors.length, factors);
    // Redundant variables aren't counted here, so this can be less than the number of slopes.
    const used = points.ys.length - freedom - (hasIntercept ? 1 : 0);
    const rows: Scalar[][] = [
      factors,
      [...[...slopeErrors].reverse(), hasIntercept ? interceptError : NA_ERROR],
      [explained / (explained + unexplained), freedom > 0 ? Math.sqrt(unexplained / freedom) : 0],
      [freedom > 0 && unexplained > 0 ? explained / used / (unexplained / freedom) : NUM_ERROR, freedom],
      [explained, unexplained],
    ];
    // Rows with fewer items than there are factors are filled up with NA_ERROR.
    return ArrayValue.from(5, factors.length, (row, column) => rows[row]![column] ?? NA_ERROR);
  };

const predict =
  (scale: Scale) =>
  (
    knownY: ValueGrid,
    knownX: ValueGrid | null = null,
    newX: ValueGrid | null = null,
    constant: Scalar = null,
  ): Value => {
    const points = pointsOf(knownY, knownX, scale);
    if (points instanceof FormulaError) return points;
    const hasIntercept = wantsIntercept(constant);
    if (hasIntercept instanceof FormulaError) return hasIntercept;
    const { slopes, intercept } = fitPlane(points, hasIntercept);
    // On the curved scale the sum is a logarithm, which out turns back into a y value.
    const heightOf = (values: Numbers) => scale.out(intercept + dot(slopes, values));
    // Without new x values, the predictions are made for the known points.
    const asked = newX ?? knownX;
    // If x is omitted, the points are numbered from 1.
    if (!asked) return ArrayValue.from(knownY.rows, knownY.columns, (r, c) => heightOf([r * knownY.columns + c + 1]));
    const matrix = matrixOf(asked);
    if (matrix instanceof FormulaError) return matrix;
    // With a single variable, each item is a point of its own, so the result keeps the shape of
    // the asked range.
    if (points.direction === "one") return arrayOfMatrix(matrix.map((row) => row.map((x) => heightOf([x]))));
    const isInColumns = points.direction === "columns";
    // Here the lists are turned round compared to the known points: each holds the values of all
    // variables for one point.
    const values = isInColumns ? rowsOf(matrix) : columnsOf(matrix);
    // Each point needs exactly one value for each slope, including those of redundant variables.
    if (values[0]!.length !== slopes.length) return REF_ERROR;
    const heights = values.map(heightOf);
    return isInColumns ? new ArrayValue(heights.length, 1, heights) : new ArrayValue(1, heights.length, heights);
  };

/** Linear and exponential regression. */
export const regressionFunctions: FunctionGroup = {
  plain: {
    GROWTH: predict(curved),
    LINEST: estimate(straight),
    LOGEST: estimate(curved),
    TREND: predict(straight),
  },
};
