/*
 * Calculates how much value an asset loses in a period, by straight-line, declining and
 * sum-of-digits methods. The plain functions take times as numbers of periods. The two French
 * functions share a wrapper that reads the dates, checks the arguments and turns the first period
 * into a fraction of a year before their own formula runs.
 */
import { DIV_ERROR, NUM_ERROR } from "../../values/FormulaError.ts";
import type { Value } from "../../values/Value.ts";
import { dayOfSerialNumber } from "../dates/calendar.ts";
import { yearFraction } from "../dates/dayCounts.ts";
import type { CallContext, FunctionGroup } from "../FunctionImplementation.ts";

/** Depreciates a fixed share of the remaining value, which is rounded to three digits. */
function fixedDeclining(cost: number, salvage: number, life: number, period: number, month = 12): Value {
  const [number, months] = [Math.trunc(period), Math.trunc(month)];
  // A first year with fewer than 12 months leaves some months over after the last full period.
  // With a life of 5 and 7 months, period 6 is therefore allowed and covers the other 5 months.
  const isLate = number === Math.trunc(life) + 1 && months < 12;
  if (cost < 0 || salvage < 0 || life <= 0 || months < 1 || months > 12) return NUM_ERROR;
  if (number < 1 || (number > life && !isLate)) return NUM_ERROR;
  // Must come before the rate, which divides by the cost.
  if (cost === 0) return 0;
  // A cost of 1,000,000, a salvage of 100,000 and a life of 6 give 0.31871, rounded to 0.319.
  const rate = Math.round((1 - (salvage / cost) ** (1 / life)) * 1000) / 1000;
  const first = (cost * rate * months) / 12;
  if (number === 1) return first;
  const left = (cost - first) * (1 - rate) ** (number - 2);
  return isLate ? (left * rate * (12 - months)) / 12 : left * rate;
}

function doubleDeclining(cost: number, salvage: number, life: number, period: number, factor = 2): Value {
  if (cost < 0 || salvage < 0 || life <= 0 || factor <= 0 || period < 1 || period > life) return NUM_ERROR;
  // The share lost per period is capped at 1, so a factor above the life writes off everything in
  // the first period instead of making the value negative.
  const left = 1 - Math.min(1, factor / life);
  const before = cost * left ** (period - 1);
  // The value never falls below the salvage. For 2400, 300 and a life of 10, period 10 starts at
  // 322.12 and would end at 257.70, so it yields 22.12.
  return Math.max(0, before - Math.max(salvage, cost * left ** period));
}

/** Returns the depreciation between two points in time. Switches to straight-line depreciation when that is higher. */
function variableDeclining(
  cost: number,
  salvage: number,
  life: number,
  start: number,
  end: number,
  factor = 2,
  neverSwitches = false,
): Value {
  const isValid = cost >= 0 && salvage >= 0 && life > 0 && start >= 0 && end >= start && end <= life && factor > 0;
  if (!isValid) return NUM_ERROR;
  if (cost <= salvage) return 0;
  const rate = Math.min(1, factor / life);
  const declined = (period: number) => cost * (1 - rate) ** period;
  const reachesSalvage = (period: number) => declined(period + 1) <= salvage;
  // Compares an even spread over the remaining life with the declining amount. For a cost of 1000,
  // no salvage and a life of 5, period 2 has 120 against 144, but period 3 has 108 against 86.4,
  // so the switch happens at 3. The minimum of 1 avoids dividing by a last fraction of a period.
  const switches = (period: number) =>
    !neverSwitches && (declined(period) - salvage) / Math.max(1, life - period) >= declined(period) * rate;

  // Finds the first period with a reduced depreciation by binary search, as `life` can be very long. All later periods
  // are reduced as well.
  let [last, above] = [0, Math.ceil(life)];
  while (last < above) {
    const middle = Math.floor((last + above) / 2);
    if (reachesSalvage(middle) || switches(middle)) above = middle;
    else last = middle + 1;
  }
  // Returns the remaining value at a moment, which may lie within a period. Up to `last` it
  // follows the declining curve, with a straight line inside a period, and from there it runs
  // straight down to the salvage.
  const leftAt = (moment: number) => {
    const period = Math.min(Math.floor(moment), last);
    const left = declined(period);
    // Also covers the very end of the life, where the lengths below can be zero.
    if (moment === period) return left;
    const length = Math.min(1, life - period);
    if (period < last) return left * (1 - (rate * (moment - period)) / length);
    const rest = reachesSalvage(last) ? length : life - last;
    return left - (left - salvage) * Math.min(1, (moment - last) / rest);
  };
  return leftAt(start) - leftAt(end);
}

/** The arguments of AMORLINC and AMORDEGRC. The first period may be a part of a year. */
type FrenchValues = [
  cost: number,
  purchased: number,
  firstPeriod: number,
  salvage: number,
  period: number,
  rate: number,
  basis?: number,
];

const french =
  (work: (cost: number, part: number, salvage: number, period: number, rate: number) => number) =>
  (context: CallContext, ...values: FrenchValues): Value => {
    const [cost, purchased, firstPeriod, salvage, period, rate, basis = 0] = values;
    const [from, to] = [dayOfSerialNumber(purchased, context), dayOfSerialNumber(firstPeriod, context)];
    // The negated comparison also rejects `NaN`, which a plain `from > to` would let through.
    if (!(from <= to) || cost <= 0 || salvage < 0 || salvage > cost || period < 0 || rate <= 0) return NUM_ERROR;
    return work(cost, yearFraction(from, to, basis), salvage, Math.trunc(period), rate);
  };

function frenchEven(cost: number, part: number, salvage: number, period: number, rate: number): number {
  const [yearly, first, all] = [cost * rate, cost * rate * part, cost - salvage];
  if (period === 0) return Math.min(first, all);
  // The last amount is what the earlier periods left over. With 2400, 300, a rate of 0.15 and half
  // a first year, period 6 gets 2100 - 180 - 5 * 360 = 120 and period 7 gets 0.
  return Math.max(0, Math.min(yearly, all - first - yearly * (period - 1)));
}

/** The factor is smaller for a shorter life. The last two years share the remaining value. */
function frenchDeclining(cost: number, part: number, salvage: number, period: number, rate: number): number {
  const life = 1 / rate;
  const quick = rate * (life < 3 ? 1 : life < 5 ? 1.5 : life <= 6 ? 2 : 2.5);
  let amount = Math.round(cost * quick * part);
  let left = cost - amount;
  let rest = left - salvage;
  for (let year = 0; year < period; year++) {
    // Amounts are rounded before they are subtracted, so a later year depends on the rounding of
    // the earlier ones and cannot be calculated directly with a power.
    amount = Math.round(left * quick);
    rest -= amount;
    if (amount === 0) return 0;
    if (rest < 0) return period - year <= 1 ? Math.round(left / 2) : 0;
    left -= amount;
  }
  return amount;
}

export const depreciationFunctions: FunctionGroup = {
  plain: {
    DB: fixedDeclining,
    DDB: doubleDeclining,
    SLN: (cost: number, salvage: number, life: number) => (life === 0 ? DIV_ERROR : (cost - salvage) / life),
    // The weights fall from `life` to 1 and add up to life * (life + 1) / 2. For 30000, 7500 and a
    // life of 10, period 1 gets 22500 * 10 / 55, about 4090.91.
    SYD: (cost: number, salvage: number, life: number, period: number) =>
      life > 0 && period >= 1 && period <= life
        ? ((cost - salvage) * (life - period + 1) * 2) / (life * (life + 1))
        : NUM_ERROR,
    VDB: variableDeclining,
  },
  contextual: {
    AMORDEGRC: french(frenchDeclining),
    AMORLINC: french(frenchEven),
  },
};
