import { DIVISION_BY_ZERO, WRONG_NUMBER } from "../../values/FormulaError.ts";
import type { FunctionFamily } from "../FunctionBody.ts";

/** Returns the power of ten for the digits that represent parts, such as sixteenths. */
function partsPower(fraction: number): number {
  return 10 ** Math.ceil(Math.log10(fraction));
}

/** Returns the implementation of a function for prices with fractions, such as 1.02 for one and two sixteenths. */
const ofParts = (work: (number: number, fraction: number) => number) => (number: number, fraction: number) => {
  const parts = Math.trunc(fraction);
  if (parts < 0) return WRONG_NUMBER;
  return parts === 0 ? DIVISION_BY_ZERO : Math.trunc(number) + work(number % 1, parts);
};

export const interest: FunctionFamily = {
  plain: {
    DOLLARDE: ofParts((rest, fraction) => (rest * partsPower(fraction)) / fraction),
    DOLLARFR: ofParts((rest, fraction) => (rest * fraction) / partsPower(fraction)),
    EFFECT: (nominal: number, periods: number) => {
      const count = Math.trunc(periods);
      return nominal > 0 && count >= 1 ? (1 + nominal / count) ** count - 1 : WRONG_NUMBER;
    },
    NOMINAL: (effective: number, periods: number) => {
      const count = Math.trunc(periods);
      return effective > 0 && count >= 1 ? ((1 + effective) ** (1 / count) - 1) * count : WRONG_NUMBER;
    },
    PDURATION: (rate: number, present: number, future: number) =>
      rate > 0 && present > 0 && future > 0 ? Math.log(future / present) / Math.log1p(rate) : WRONG_NUMBER,
    RRI: (periods: number, present: number, future: number) =>
      periods > 0 && present !== 0 ? (future / present) ** (1 / periods) - 1 : WRONG_NUMBER,
  },
};
