/*
 * Calculates prices, yields and interest of securities that pay no coupons, pay all interest at
 * maturity or are treasury bills, as well as accrued interest. Three wrappers, one for each kind
 * of security, convert serial numbers to days, check the order of the dates and the ranges, and
 * pass times to a short formula. The formulas return plain numbers, so those that can fail after
 * these checks signal it with `NaN`.
 */
import { NUM_ERROR } from "../../values/FormulaError.ts";
import type { Value } from "../../values/Value.ts";
import { dayOfSerialNumber } from "../dates/calendar.ts";
import { yearFraction } from "../dates/dayCounts.ts";
import type { CallContext, ContextualImplementation, FunctionGroup } from "../FunctionImplementation.ts";
import { CouponSchedule } from "./CouponSchedule.ts";

/** Returns the implementation of a function for securities without coupons. `years` is the remaining time. */
const ofPaper =
  (work: (years: number, first: number, second: number) => number): ContextualImplementation =>
  (context, settlement: number, maturity: number, first: number, second: number, basis = 0): Value => {
    const [from, to] = [dayOfSerialNumber(settlement, context), dayOfSerialNumber(maturity, context)];
    return from < to && first > 0 && second > 0 ? work(yearFraction(from, to, basis), first, second) : NUM_ERROR;
  };

/**
 * Returns the implementation of a function for securities that pay all interest at maturity. The times are in years.
 */
const ofLatePaper =
  (work: (toMaturity: number, toSettlement: number, left: number, rate: number, given: number) => number) =>
  (context: CallContext, ...values: [number, number, number, number, number, number?]): Value => {
    const [settlement, maturity, issue, rate, given, basis = 0] = values;
    const [from, to, start] = [
      dayOfSerialNumber(settlement, context),
      dayOfSerialNumber(maturity, context),
      dayOfSerialNumber(issue, context),
    ];
    // Settlement on the day of issue is allowed and leaves no interest accrued before it. A rate
    // or given value of zero passes too, so YIELDMAT checks its price itself.
    if (!(start <= from && from < to) || rate < 0 || given < 0) return NUM_ERROR;
    const years = (first: number, last: number) => yearFraction(first, last, basis);
    // The three times are measured separately, because day count conventions do not guarantee that
    // the two parts add up to the whole.
    return work(years(start, to), years(start, from), years(from, to), rate, given);
  };

/**
 * Returns the implementation of a function for treasury bills, which run for a year at most and use years of 360 days.
 */
const ofBill =
  (work: (days: number, given: number) => number): ContextualImplementation =>
  (context, settlement: number, maturity: number, given: number): Value => {
    const [from, to] = [dayOfSerialNumber(settlement, context), dayOfSerialNumber(maturity, context)];
    // The limit of 366 days admits a full year that contains a leap day.
    return to > from && to - from <= 366 && given > 0 ? work(to - from, given) : NUM_ERROR;
  };

/**
 * A discount of 0.04 over 90 days gives 100 * (1 - 0.01) = 99.
 */
const billPrice = (days: number, discount: number) => 100 * (1 - (discount * days) / 360);

/** Returns the yield of a bond with the same price. After more than half a year, it would pay a coupon in between. */
function bondEquivalent(days: number, discount: number): number {
  // Simple interest is enough here. A discount of 0.04 over 90 days gives 14.6 / 356.4, about
  // 0.04097.
  if (days <= 182) return (365 * discount) / (360 - discount * days);
  const price = billPrice(days, discount) / 100;
  // Makes a leap year of 366 days count as exactly one year.
  const years = days / (days === 366 ? 366 : 365);
  // Solves price * (1 + y / 2) * (1 + y * (years - 1 / 2)) = 1 for the yield y, taking the
  // positive root. The divisor 2 * years - 1 is above zero from 183 days on, which is why shorter
  // bills must have returned earlier. A discount of 0.04 over 365 days gives about 0.0418.
  return (2 * (Math.sqrt(years ** 2 - (2 * years - 1) * (1 - 1 / price)) - years)) / (2 * years - 1);
}

export const discountFunctions: FunctionGroup = {
  contextual: {
    ACCRINT: (
      context,
      issue: number,
      firstInterest: number,
      settlement: number,
      rate: number,
      par: number,
      frequency: number,
      basis = 0,
      countsFromIssue = true,
    ): Value => {
      const [start, first, end] = [
        dayOfSerialNumber(issue, context),
        dayOfSerialNumber(firstInterest, context),
        dayOfSerialNumber(settlement, context),
      ];
      if (!(start < end) || rate <= 0 || par <= 0) return NUM_ERROR;
      // Interest before the first interest date is left out only if the caller asks for it and
      // settlement is later than that date. Otherwise counting starts at the issue.
      const from = !countsFromIssue && first < end ? first : start;
      // Multiplies the interest of one coupon by the number of coupons, which may be fractional. A
      // par of 1000 at 0.1 with two coupons a year earns 50 for each.
      return (
        ((par * rate) / Math.trunc(frequency)) * new CouponSchedule(first, frequency, basis).couponsBetween(from, end)
      );
    },
    ACCRINTM: (context, issue: number, settlement: number, rate: number, par: number, basis = 0): Value => {
      const [start, end] = [dayOfSerialNumber(issue, context), dayOfSerialNumber(settlement, context)];
      return start < end && rate > 0 && par > 0 ? par * rate * yearFraction(start, end, basis) : NUM_ERROR;
    },
    DISC: ofPaper((years, price, redemption) => (1 - price / redemption) / years),
    INTRATE: ofPaper((years, investment, redemption) => (redemption / investment - 1) / years),
    PRICEDISC: ofPaper((years, discount, redemption) => redemption * (1 - discount * years)),
    PRICEMAT: ofLatePaper(
      (toMaturity, toSettlement, left, rate, yieldRate) =>
        100 * ((1 + toMaturity * rate) / (1 + left * yieldRate) - toSettlement * rate),
    ),
    RECEIVED: ofPaper((years, investment, discount) => investment / (1 - discount * years)),
    TBILLEQ: ofBill(bondEquivalent),
    TBILLPRICE: ofBill((days, discount) => {
      const price = billPrice(days, discount);
      // A large discount can use up the whole price: 1 over 360 days leaves 0, which is not a
      // valid price.
      return price > 0 ? price : Number.NaN;
    }),
    TBILLYIELD: ofBill((days, price) => ((100 / price - 1) * 360) / days),
    YIELDDISC: ofPaper((years, price, redemption) => (redemption / price - 1) / years),
    YIELDMAT: ofLatePaper((toMaturity, toSettlement, left, rate, price) =>
      price > 0 ? ((1 + toMaturity * rate) / (price / 100 + toSettlement * rate) - 1) / left : Number.NaN,
    ),
  },
};
