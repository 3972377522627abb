import { NUM_ERROR } from "../../values/FormulaError.ts";
import type { Value } from "../../values/Value.ts";
import { dayOfSerialNumber, serialNumberOfDay } from "../dates/calendar.ts";
import type { CallContext, ContextualImplementation, FunctionGroup } from "../FunctionImplementation.ts";
import { CouponSchedule } from "./CouponSchedule.ts";
import { solveRate } from "./solveRate.ts";

/** The remaining payments of a bond with a face value of 100, at the settlement date. */
interface Payments {
  /** The number of coupons after the next one. */
  readonly more: number;
  /** The time until the next coupon, in coupon periods. */
  readonly ahead: number;
  /** The time for which the seller gets accrued interest, in coupon periods. */
  readonly accrued: number;
  /** The length of the next coupon's period, which is 1 unless the period is irregular. */
  readonly next: number;
}

/** The interest per coupon, the redemption value, and the yield per coupon period. */
type Terms = readonly [interest: number, redemption: number, rate: number];

function priceOf({ more, ahead, accrued, next }: Payments, [interest, redemption, rate]: Terms): number {
  const due = interest * accrued;
  // Within the last coupon period, simple interest is used.
  if (more === 0 && next === 1) return (redemption + interest) / (1 + ahead * rate) - due;
  const growth = 1 + rate;
  let total = redemption / growth ** (more + ahead) + (interest * next) / growth ** ahead;
  for (let coupon = 1; coupon <= more; coupon++) total += interest / growth ** (coupon + ahead);
  return total - due;
}

function yieldOf(payments: Payments, interest: number, redemption: number, price: number): number {
  if (price <= 0) return Number.NaN;
  return solveRate((rate) => priceOf(payments, [interest, redemption, rate]) - price, interest / 100);
}

function paymentsOf(schedule: CouponSchedule, settlement: number): Payments {
  const coupon = schedule.couponBefore(settlement);
  const accrued = schedule.daysBetween(schedule.dayOf(coupon), settlement) / schedule.lengthOf(coupon);
  return { more: -coupon - 1, ahead: 1 - accrued, accrued, next: 1 };
}

/** Returns the average time until the payments, weighted by their present values, in coupon periods. */
function durationOf({ more, ahead }: Payments, interest: number, rate: number): number {
  let [weighted, total] = [0, 0];
  for (let coupon = 0; coupon <= more; coupon++) {
    const time = coupon + ahead;
    const worth = (interest + (coupon === more ? 100 : 0)) / (1 + rate) ** time;
    weighted += worth * time;
    total += worth;
  }
  return weighted / total;
}

type BondWork = (payments: Payments, frequency: number, ...values: number[]) => number;

/**
 * Returns the implementation of a function for regular bonds. The arguments after the two dates are `count`
 * numbers, the frequency and the basis.
 */
const ofBond =
  (count: number, work: BondWork): ContextualImplementation =>
  (context, settlement: number, maturity: number, ...values: number[]): Value => {
    const [from, to] = [dayOfSerialNumber(settlement, context), dayOfSerialNumber(maturity, context)];
    const frequency = Math.trunc(values[count]!);
    const numbers = values.slice(0, count);
    if (!(from < to) || numbers.some((number) => number < 0)) return NUM_ERROR;
    return work(paymentsOf(new CouponSchedule(to, frequency, values[count + 1] ?? 0), from), frequency, ...numbers);
  };

type CouponWork = (schedule: CouponSchedule, coupon: number, settlement: number, context: CallContext) => number;

/** Returns the implementation of a function for the coupons around the settlement date. Coupon 0 is at maturity. */
const ofCoupons =
  (work: CouponWork): ContextualImplementation =>
  (context, settlement: number, maturity: number, frequency: number, basis = 0): Value => {
    const [from, to] = [dayOfSerialNumber(settlement, context), dayOfSerialNumber(maturity, context)];
    const schedule = new CouponSchedule(to, frequency, basis);
    return from < to ? work(schedule, schedule.couponBefore(from), from, context) : NUM_ERROR;
  };

const daysSinceCoupon: CouponWork = (schedule, coupon, settlement) =>
  schedule.daysBetween(schedule.dayOf(coupon), settlement);

/** Returns the implementation of a function for bonds with an irregular first period. */
const ofOddFirst =
  (work: (payments: Payments, interest: number, given: number, redemption: number, frequency: number) => number) =>
  (context: CallContext, ...values: number[]): Value => {
    const [settlement, maturity, issue, first] = values
      .slice(0, 4)
      .map((day) => dayOfSerialNumber(day, context)) as FourDays;
    const [rate, given, redemption, frequency, basis = 0] = values.slice(4) as [
      number,
      number,
      number,
      number,
      number?,
    ];
    const isInOrder = issue < settlement && settlement < first && first < maturity;
    if (!isInOrder || rate < 0 || given < 0 || redemption <= 0) return NUM_ERROR;
    const schedule = new CouponSchedule(maturity, frequency, basis);
    const payments: Payments = {
      more: -schedule.couponBefore(first),
      ahead: schedule.couponsBetween(settlement, first),
      accrued: schedule.couponsBetween(issue, settlement),
      next: schedule.couponsBetween(issue, first),
    };
    return work(payments, (100 * rate) / Math.trunc(frequency), given, redemption, Math.trunc(frequency));
  };

type FourDays = [number, number, number, number];

/** Returns the implementation of a function for bonds with an irregular last period, which uses simple interest. */
const ofOddLast =
  (work: (owed: number, ahead: number, accrued: number, given: number, frequency: number) => number) =>
  (context: CallContext, ...values: number[]): Value => {
    const [settlement, maturity, last] = values.slice(0, 3).map((day) => dayOfSerialNumber(day, context)) as FourDays;
    const [rate, given, redemption, frequency, basis = 0] = values.slice(3) as [
      number,
      number,
      number,
      number,
      number?,
    ];
    if (!(last < settlement && settlement < maturity) || rate < 0 || given < 0 || redemption <= 0) return NUM_ERROR;
    const schedule = new CouponSchedule(last, frequency, basis);
    const interest = (100 * rate) / Math.trunc(frequency);
    return work(
      redemption + interest * schedule.couponsBetween(last, maturity),
      schedule.couponsBetween(settlement, maturity),
      interest * schedule.couponsBetween(last, settlement),
      given,
      Math.trunc(frequency),
    );
  };

export const bondFunctions: FunctionGroup = {
  contextual: {
    COUPDAYBS: ofCoupons(daysSinceCoupon),
    COUPDAYS: ofCoupons((schedule, coupon) => schedule.lengthOf(coupon)),
    COUPDAYSNC: ofCoupons((schedule, coupon, settlement, context) =>
      schedule.hasEqualMonths
        ? schedule.lengthOf(coupon) - daysSinceCoupon(schedule, coupon, settlement, context)
        : schedule.dayOf(coupon + 1) - settlement,
    ),
    COUPNCD: ofCoupons((schedule, coupon, _, context) => serialNumberOfDay(schedule.dayOf(coupon + 1), context)),
    COUPNUM: ofCoupons((_, coupon) => -coupon),
    COUPPCD: ofCoupons((schedule, coupon, _, context) => serialNumberOfDay(schedule.dayOf(coupon), context)),
    DURATION: ofBond(
      2,
      (payments, frequency, rate = 0, yieldRate = 0) =>
        durationOf(payments, (100 * rate) / frequency, yieldRate / frequency) / frequency,
    ),
    MDURATION: ofBond(
      2,
      (payments, frequency, rate = 0, yieldRate = 0) =>
        durationOf(payments, (100 * rate) / frequency, yieldRate / frequency) / (frequency + yieldRate),
    ),
    ODDFPRICE: ofOddFirst((payments, interest, yieldRate, redemption, frequency) =>
      priceOf(payments, [interest, redemption, yieldRate / frequency]),
    ),
    ODDFYIELD: ofOddFirst(
      (payments, interest, price, redemption, frequency) => yieldOf(payments, interest, redemption, price) * frequency,
    ),
    ODDLPRICE: ofOddLast(
      (owed, ahead, accrued, yieldRate, frequency) => owed / (1 + (ahead * yieldRate) / frequency) - accrued,
    ),
    ODDLYIELD: ofOddLast((owed, ahead, accrued, price, frequency) =>
      price > 0 ? ((owed / (price + accrued) - 1) * frequency) / ahead : Number.NaN,
    ),
    PRICE: ofBond(3, (payments, frequency, rate = 0, yieldRate = 0, redemption = 0) =>
      redemption > 0 ? priceOf(payments, [(100 * rate) / frequency, redemption, yieldRate / frequency]) : Number.NaN,
    ),
    YIELD: ofBond(3, (payments, frequency, rate = 0, price = 0, redemption = 0) =>
      redemption > 0 ? yieldOf(payments, (100 * rate) / frequency, redemption, price) * frequency : Number.NaN,
    ),
  },
};
