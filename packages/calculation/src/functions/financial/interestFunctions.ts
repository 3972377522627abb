import { DIV_ERROR, NUM_ERROR } from "../../values/FormulaError.ts";
import type { FunctionGroup } from "../FunctionImplementation.ts";

/** Returns the power of ten for the digits that represent parts, such as sixteenths. */
function partsPower(fraction: number): number {
  return 10 ** Math.ceil(Math.log10(fraction));
}

/** Returns the implementation of a function for prices with fractions, such as 1.02 for one and two sixteenths. */
const ofParts = (work: (number: number, fraction: number) => number) => (number: number, fraction: number) => {
  const parts = Math.trunc(fraction);
  if (parts < 0) return NUM_ERROR;
  return parts === 0 ? DIV_ERROR : Math.trunc(number) + work(number % 1, parts);
};

export const interestFunctions: FunctionGroup = {
  plain: {
    DOLLARDE: ofParts((rest, fraction) => (rest * partsPower(fraction)) / fraction),
    DOLLARFR: ofParts((rest, fraction) => (rest * fraction) / partsPower(fraction)),
    EFFECT: (nominal: number, periods: number) => {
      const count = Math.trunc(periods);
      return nominal > 0 && count >= 1 ? (1 + nominal / count) ** count - 1 : NUM_ERROR;
    },
    NOMINAL: (effective: number, periods: number) => {
      const count = Math.trunc(periods);
      return effective > 0 && count >= 1 ? ((1 + effective) ** (1 / count) - 1) * count : NUM_ERROR;
    },
    PDURATION: (rate: number, present: number, future: number) =>
      rate > 0 && present > 0 && future > 0 ? Math.log(future / present) / Math.log1p(rate) : NUM_ERROR,
    RRI: (periods: number, present: number, future: number) =>
      periods > 0 && present !== 0 ? (future / present) ** (1 / periods) - 1 : NUM_ERROR,
  },
};
