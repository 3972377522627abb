/*
 * Values payments over time, at regular intervals or on given dates. Arguments are first reduced
 * to lists of numbers, where an error ends the calculation, and the lists are then discounted to
 * their first payment. IRR and XIRR need amounts of both signs and pass this valuation to
 * `solveRate`, which searches for the rate that makes it zero, while MIRR uses a closed formula.
 */
import { FormulaError, NUM_ERROR, VALUE_ERROR } from "../../values/FormulaError.ts";
import { toGrid } from "../../values/grids.ts";
import type { Scalar, Value, ValueGrid } from "../../values/Value.ts";
import type { FunctionGroup } from "../FunctionImplementation.ts";
import { numberPairsOf, numbersIn, visitNumbers } from "../numberArguments.ts";
import { solveRate } from "./solveRate.ts";

type Values = Scalar | ValueGrid;

/** Returns the present value of amounts at regular intervals, the first of which is due immediately. */
function worth(rate: number, amounts: readonly number[]): number {
  let total = 0;
  // Works backwards, so that each step discounts the whole later sum once and no powers are
  // needed. At a rate of 0.1, [-100, 110] gives 110 and then 110 / 1.1 - 100 = 0.
  for (let at = amounts.length - 1; at >= 0; at--) total = total / (1 + rate) + amounts[at]!;
  return total;
}

const hasBothSigns = (amounts: readonly number[]) =>
  amounts.some((amount) => amount > 0) && amounts.some((amount) => amount < 0);

/** Returns the value of dated amounts on the first date. */
function datedWorth(rate: number, amounts: readonly number[], days: readonly number[]): number {
  return amounts.reduce((sum, amount, at) => sum + amount / (1 + rate) ** ((days[at]! - days[0]!) / 365), 0);
}

/** Calls `work` with amounts and their dates, none of which may be before the first. */
function withDates(values: Values, dates: Values, work: (amounts: number[], days: number[]) => Value): Value {
  const pairs = numberPairsOf(toGrid(values), toGrid(dates));
  if (pairs instanceof FormulaError) return pairs;
  const [amounts, days] = [pairs[0], pairs[1].map(Math.floor)];
  if (amounts.length === 0) return VALUE_ERROR;
  // Later dates may be in any order, as each amount depends only on its distance from the first
  // date.
  return days.every((day) => day >= days[0]!) ? work(amounts, days) : NUM_ERROR;
}

export const cashFlowFunctions: FunctionGroup = {
  plain: {
    IRR: (values: Values, guess = 0.1) => {
      const amounts = numbersIn(toGrid(values));
      if (amounts instanceof FormulaError) return amounts;
      return hasBothSigns(amounts) ? solveRate((rate) => worth(rate, amounts), guess) : NUM_ERROR;
    },
    MIRR: (values: Values, financeRate: number, reinvestRate: number) => {
      const amounts = numbersIn(toGrid(values));
      if (amounts instanceof FormulaError) return amounts;
      if (!hasBothSigns(amounts)) return FormulaError.of("#DIV/0!");
      const gained = worth(
        reinvestRate,
        amounts.map((amount) => Math.max(amount, 0)),
      );
      const paid = worth(
        financeRate,
        amounts.map((amount) => Math.min(amount, 0)),
      );
      // Both signs imply at least two amounts and a negative `paid`, so neither division is by
      // zero. The last factor turns the present value of the gains into their final value: [-100,
      // 60, 60] at 0.1 and 0.1 gives (104.13 / 100) ** (1 / 2) * 1.1 - 1, about 0.1225.
      return (-gained / paid) ** (1 / (amounts.length - 1)) * (1 + reinvestRate) - 1;
    },
    XIRR: (values: Values, dates: Values, guess = 0.1) =>
      withDates(values, dates, (amounts, days) =>
        hasBothSigns(amounts) ? solveRate((rate) => datedWorth(rate, amounts, days), guess) : NUM_ERROR,
      ),
    XNPV: (rate: number, values: Values, dates: Values) =>
      withDates(values, dates, (amounts, days) => (rate > -1 ? datedWorth(rate, amounts, days) : NUM_ERROR)),
  },
  contextual: {
    FVSCHEDULE: (context, principal: number, schedule: Values) => {
      let value = principal;
      return visitNumbers(context, [schedule], (rate) => (value *= 1 + rate)) ?? value;
    },
    NPV: (context, rate: number, ...values: Values[]) => {
      const amounts: number[] = [];
      // NPV expects the first amount after one period, but `worth` takes it as due now, hence the
      // extra division.
      return visitNumbers(context, values, (amount) => amounts.push(amount)) ?? worth(rate, amounts) / (1 + rate);
    },
  },
};
