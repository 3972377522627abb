/*
 * Maps trigonometric, logarithmic and similar functions of numbers to `Math`, with short formulas
 * where `Math` has no counterpart. Most entries leave invalid input to the conversion of
 * non-finite results in the caller, and only some return a specific error themselves.
 */
import { DIV_ERROR, NUM_ERROR } from "../../values/FormulaError.ts";
import { raiseToPower } from "../../values/raiseToPower.ts";
import type { FunctionGroup } from "../FunctionImplementation.ts";

/** Returns the reciprocal of a function. Its result may be zero. */
const inverse = (work: (number: number) => number) => (number: number) => {
  const result = work(number);
  return result === 0 ? DIV_ERROR : 1 / result;
};

/** Results that aren't finite numbers become errors in the caller. */
export const elementaryFunctions: FunctionGroup = {
  plain: {
    ABS: Math.abs,
    ACOS: Math.acos,
    ACOSH: Math.acosh,
    ACOT: (number: number) => Math.PI / 2 - Math.atan(number),
    // Numbers between -1 and 1 have a reciprocal outside the domain of `atanh`, which gives `NaN`.
    ACOTH: (number: number) => Math.atanh(1 / number),
    ASIN: Math.asin,
    ASINH: Math.asinh,
    ATAN: Math.atan,
    // The formula takes x first, `Math.atan2` takes y first. The origin needs a check, as
    // `Math.atan2(0, 0)` is 0.
    ATAN2: (x: number, y: number) => (x === 0 && y === 0 ? DIV_ERROR : Math.atan2(y, x)),
    ATANH: Math.atanh,
    COS: Math.cos,
    COSH: Math.cosh,
    COT: inverse(Math.tan),
    COTH: inverse(Math.tanh),
    CSC: inverse(Math.sin),
    CSCH: inverse(Math.sinh),
    DEGREES: (angle: number) => (angle / Math.PI) * 180,
    EXP: Math.exp,
    LN: Math.log,
    LOG: (number: number, base = 10) => {
      if (base <= 0) return NaN;
      // The dedicated functions for 10 and 2 avoid the rounding error of a quotient:
      // `Math.log(1000) / Math.log(10)` is slightly less than 3.
      if (base === 10) return Math.log10(number);
      if (base === 1) return number > 0 ? DIV_ERROR : NUM_ERROR;
      return base === 2 ? Math.log2(number) : Math.log(number) / Math.log(base);
    },
    LOG10: Math.log10,
    PI: () => Math.PI,
    POWER: raiseToPower,
    RADIANS: (angle: number) => (angle / 180) * Math.PI,
    SEC: inverse(Math.cos),
    // The hyperbolic cosine is at least 1, so no check for zero is needed.
    SECH: (number: number) => 1 / Math.cosh(number),
    SIGN: Math.sign,
    SIN: Math.sin,
    SINH: Math.sinh,
    SQRT: Math.sqrt,
    SQRTPI: (number: number) => Math.sqrt(number * Math.PI),
    TAN: Math.tan,
    TANH: Math.tanh,
  },
};
