/*
 * Calculates loans and savings with constant payments from one equation: the present value with
 * its growth, the payments with theirs, and the future value add up to 0. Money received and money
 * paid therefore have opposite signs. Future value, payment, present value and number of periods
 * solve this equation directly, while the rate is searched for numerically. The split into
 * interest and principal is derived from the balance left after earlier payments.
 */
import { DIV_ERROR, NUM_ERROR } from "../../values/FormulaError.ts";
import type { Value } from "../../values/Value.ts";
import type { FunctionGroup } from "../FunctionImplementation.ts";
import { solveRate } from "./solveRate.ts";

/** Returns the future value of payments of 1 at the end of each period. */
function growthOfPayments(rate: number, periods: number): number {
  // For a small rate, the power alone would lose precision. For others, it returns the same last digits as other
  // programs.
  if (Math.abs(rate) < 1e-6) return rate === 0 ? periods : Math.expm1(periods * Math.log1p(rate)) / rate;
  // With two payments at a rate of 0.1, the first grows to 1.1 and the last stays 1: (1.21 - 1) /
  // 0.1 = 2.1.
  return ((1 + rate) ** periods - 1) / rate;
}

/** Every type except 0 means payments at the beginning of the periods. */
const advance = (rate: number, type: number) => (type === 0 ? 1 : 1 + rate);

function futureValue(rate: number, periods: number, payment: number, present = 0, type = 0): number {
  return -(present * (1 + rate) ** periods + payment * advance(rate, type) * growthOfPayments(rate, periods));
}

function payment(rate: number, periods: number, present: number, future = 0, type = 0): number {
  return -(present * (1 + rate) ** periods + future) / (advance(rate, type) * growthOfPayments(rate, periods));
}

function presentValue(rate: number, periods: number, paid: number, future = 0, type = 0): number {
  return -(future + paid * advance(rate, type) * growthOfPayments(rate, periods)) / (1 + rate) ** periods;
}

function periodCount(rate: number, paid: number, present: number, future = 0, type = 0): Value {
  // Without interest the equation is linear, and the formula below would divide by 0.
  if (rate === 0) return paid === 0 ? NUM_ERROR : -(present + future) / paid;
  const due = (paid * advance(rate, type)) / rate;
  // The quotient equals (1 + rate) ** periods. For a rate of 0.1, payments of -100 and a future
  // value of 210, it is -1210 / -1000 = 1.21, so 2 periods.
  return Math.log((due - future) / (due + present)) / Math.log1p(rate);
}

/** Returns the remaining balance after a payment, with the sign of the loan. */
function balanceAfter(number: number, rate: number, paid: number, present: number, type: number): number {
  // Needed for payments in advance, where the next line would otherwise count a payment that
  // hasn't been made.
  if (number === 0) return present;
  // In advance, the first payment reduces the loan at once, and only the others are spread over
  // number - 1 periods.
  return type === 0 ? -futureValue(rate, number, paid, present) : -futureValue(rate, number - 1, paid, present + paid);
}

function interest(rate: number, period: number, periods: number, present: number, future = 0, type = 0): number {
  // The negated condition also refuses NaN.
  if (!(period >= 1 && period < periods + 1)) return Number.NaN;
  // A payment at the very beginning contains no interest, as no time has passed.
  if (type !== 0 && period === 1) return 0;
  return -rate * balanceAfter(period - 1, rate, payment(rate, periods, present, future, type), present, type);
}

/** Returns the implementation of a function that sums the principal or the interest of several payments. */
const cumulative =
  (pick: (principal: number, total: number) => number) =>
  (rate: number, periods: number, present: number, start: number, end: number, type: number): Value => {
    // Rounds inwards, so 1.5 to 3.5 covers payments 2 and 3.
    const [first, last] = [Math.ceil(start), Math.floor(end)];
    const isLoan = rate > 0 && periods > 0 && present > 0 && (Math.trunc(type) === 0 || Math.trunc(type) === 1);
    if (!isLoan || start < 1 || start > end || end > periods) return NUM_ERROR;
    const kind = Math.trunc(type);
    const paid = payment(rate, periods, present, 0, kind);
    // The change of the balance is the principal paid, with the same sign as the payments; the
    // rest of their total is interest.
    const principal =
      balanceAfter(last, rate, paid, present, kind) - balanceAfter(first - 1, rate, paid, present, kind);
    return pick(principal, paid * (last - first + 1));
  };

export const annuityFunctions: FunctionGroup = {
  plain: {
    CUMIPMT: cumulative((principal, total) => total - principal),
    CUMPRINC: cumulative((principal) => principal),
    FV: futureValue,
    IPMT: interest,
    // The principal falls evenly here, with periods counted from 0: the interest is -present *
    // rate for period 0, and 0 once period reaches periods.
    ISPMT: (rate: number, period: number, periods: number, present: number) =>
      periods === 0 ? DIV_ERROR : present * rate * (period / periods - 1),
    NPER: periodCount,
    // Without periods, payment would divide by 0.
    PMT: (rate: number, periods: number, present: number, future?: number, type?: number) =>
      periods === 0 ? NUM_ERROR : payment(rate, periods, present, future, type),
    PPMT: (rate: number, period: number, periods: number, present: number, future?: number, type?: number) =>
      payment(rate, periods, present, future, type) - interest(rate, period, periods, present, future, type),
    PV: presentValue,
    // Looks for the rate at which the future value matches the given one, starting from the guess.
    RATE: (periods: number, paid: number, present: number, future = 0, type = 0, guess = 0.1) =>
      periods > 0 ? solveRate((rate) => future - futureValue(rate, periods, paid, present, type), guess) : NUM_ERROR,
  },
};
