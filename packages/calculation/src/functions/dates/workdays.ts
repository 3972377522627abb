/*
 * Counts the workdays between two dates, or finds the date a number of workdays away. Both start
 * with `workdayTest`, which turns the weekend and the holidays into one test per day, or into an
 * error that is returned at once. Dates pass through `toDay` before they are compared or stepped,
 * and `fromDay` turns a found day back into a result.
 */
import { FormulaError, WRONG_NUMBER, WRONG_VALUE } from "../../values/FormulaError.ts";
import { toGrid } from "../../values/grids.ts";
import type { Grid, Scalar, Value } from "../../values/Value.ts";
import type { CallContext, FunctionFamily } from "../FunctionBody.ts";
import { fromDay, toDay, weekdayOf } from "./calendar.ts";

type DayTest = (day: number) => boolean;

/**
 * Returns the days off in a week as a string like "0000011", starting on Monday. `weekend` is such a string, or a
 * number: from 1 on for two consecutive days, and from 11 on for a single day.
 */
function daysOff(weekend: Scalar): string | FormulaError {
  if (typeof weekend === "string") return /^[01]{7}$/.test(weekend) ? weekend : WRONG_VALUE;
  const number = Math.trunc(Number(weekend));
  const off = (...weekdays: number[]) => [0, 1, 2, 3, 4, 5, 6].map((day) => +weekdays.includes(day)).join("");
  // Index 0 is Monday, so 1 gives 5 and 6, "0000011", and 2 wraps around to 6 and 0, "1000001".
  if (number >= 1 && number <= 7) return off((number + 4) % 7, (number + 5) % 7);
  // A single day: 11 gives index 6, Sunday, and 12 gives index 0, Monday.
  return number >= 11 && number <= 17 ? off((number - 5) % 7) : WRONG_NUMBER;
}

function workdayTest(
  context: CallContext,
  weekend: Scalar = 1,
  holidays: Scalar | Grid = null,
): DayTest | FormulaError {
  const off = daysOff(weekend);
  if (off instanceof FormulaError) return off;
  const free = new Set<number>();
  let error: FormulaError | undefined;
  toGrid(holidays).walk((holiday) => {
    if (holiday instanceof FormulaError) error = holiday;
    else if (typeof holiday === "number") free.add(toDay(holiday, context));
    else if (holiday !== null) error = WRONG_VALUE;
    return error !== undefined;
  });
  // The shift by 6 moves Monday from weekday 1 to index 0 of `off`, and Sunday from 0 to 6.
  return error ?? ((day) => off[(weekdayOf(day) + 6) % 7] === "0" && !free.has(day));
}

function countWorkdays(context: CallContext, start: number, end: number, weekend?: Scalar, holidays?: Grid): Value {
  const isWorkday = workdayTest(context, weekend, holidays);
  if (isWorkday instanceof FormulaError) return isWorkday;
  const [from, to] = [toDay(start, context), toDay(end, context)];
  let count = 0;
  for (let day = Math.min(from, to); day <= Math.max(from, to); day++) if (isWorkday(day)) count++;
  // Both ends count, so Monday to Friday is 5, and -5 if the dates are swapped. If a day is `NaN`,
  // the loop does not run and this comparison fails, which gives the error.
  return from + to >= 0 ? count * (from <= to ? 1 : -1) : WRONG_NUMBER;
}

function workdayAfter(context: CallContext, start: number, days: number, weekend?: Scalar, holidays?: Grid): Value {
  const isWorkday = workdayTest(context, weekend, holidays);
  if (isWorkday instanceof FormulaError) return isWorkday;
  // In a week without workdays, the search below could not find one.
  if (weekend === "1111111") return WRONG_VALUE;
  const step = Math.sign(days);
  let day = toDay(start, context);
  for (let left = Math.abs(Math.trunc(days)); left > 0; left--) {
    // Moves before testing, so the start itself never counts: one workday after a Friday is
    // usually Monday. With zero days, the start is returned even if it is a day off.
    do day += step;
    while (fromDay(day, context) >= 0 && !isWorkday(day));
    if (Number.isNaN(fromDay(day, context))) return WRONG_NUMBER;
  }
  return fromDay(day, context);
}

export const workdays: FunctionFamily = {
  contextual: {
    NETWORKDAYS: (context, start: number, end: number, holidays?: Grid) =>
      countWorkdays(context, start, end, 1, holidays),
    "NETWORKDAYS.INTL": countWorkdays,
    WORKDAY: (context, start: number, days: number, holidays?: Grid) => workdayAfter(context, start, days, 1, holidays),
    "WORKDAY.INTL": workdayAfter,
  },
};
