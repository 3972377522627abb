/*
 * Counts the workdays between two dates and finds the date that is a given number of workdays
 * away. Both first combine weekend and holidays into one test for a day, and return its error
 * before they look at the dates. They then go through the calendar day by day, in days counted
 * from 1900.
 */
import { FormulaError, NUM_ERROR, VALUE_ERROR } from "../../values/FormulaError.ts";
import { toGrid } from "../../values/grids.ts";
import type { Scalar, Value, ValueGrid } from "../../values/Value.ts";
import type { CallContext, FunctionGroup } from "../FunctionImplementation.ts";
import { dayOfSerialNumber, serialNumberOfDay, weekdayOf } from "./calendar.ts";

type DayTest = (day: number) => boolean;

/**
 * Returns the days off in a week as a string like "0000011", starting on Monday. `weekend` is such a string, or a
 * number: from 1 on for two consecutive days, and from 11 on for a single day.
 */
function daysOff(weekend: Scalar): string | FormulaError {
  if (typeof weekend === "string") return /^[01]{7}$/.test(weekend) ? weekend : VALUE_ERROR;
  const number = Math.trunc(Number(weekend));
  const off = (...weekdays: number[]) => [0, 1, 2, 3, 4, 5, 6].map((day) => +weekdays.includes(day)).join("");
  // 1 gives positions 5 and 6, Saturday and Sunday; 7 gives 4 and 5, Friday and Saturday.
  if (number >= 1 && number <= 7) return off((number + 4) % 7, (number + 5) % 7);
  return number >= 11 && number <= 17 ? off((number - 5) % 7) : NUM_ERROR;
}

function workdayTest(
  context: CallContext,
  weekend: Scalar = 1,
  holidays: Scalar | ValueGrid = null,
): DayTest | FormulaError {
  const off = daysOff(weekend);
  if (off instanceof FormulaError) return off;
  // As a set, it counts a repeated holiday once. Holidays are converted like the dates, so both
  // can be compared.
  const free = new Set<number>();
  let error: FormulaError | undefined;
  toGrid(holidays).walk((holiday) => {
    if (holiday instanceof FormulaError) error = holiday;
    else if (typeof holiday === "number") free.add(dayOfSerialNumber(holiday, context));
    else if (holiday !== null) error = VALUE_ERROR;
    return error !== undefined;
  });
  // The string starts on Monday but `weekdayOf` on Sunday, hence the shift by 6.
  return error ?? ((day) => off[(weekdayOf(day) + 6) % 7] === "0" && !free.has(day));
}

function countWorkdays(
  context: CallContext,
  start: number,
  end: number,
  weekend?: Scalar,
  holidays?: ValueGrid,
): Value {
  const isWorkday = workdayTest(context, weekend, holidays);
  if (isWorkday instanceof FormulaError) return isWorkday;
  const [from, to] = [dayOfSerialNumber(start, context), dayOfSerialNumber(end, context)];
  let count = 0;
  // Both ends are included. With `NaN` the loop doesn't run, and the check below returns the
  // error.
  for (let day = Math.min(from, to); day <= Math.max(from, to); day++) if (isWorkday(day)) count++;
  return from + to >= 0 ? count * (from <= to ? 1 : -1) : NUM_ERROR;
}

function workdayAfter(
  context: CallContext,
  start: number,
  days: number,
  weekend?: Scalar,
  holidays?: ValueGrid,
): Value {
  const isWorkday = workdayTest(context, weekend, holidays);
  if (isWorkday instanceof FormulaError) return isWorkday;
  // No day could ever match, so the search would run to the end of the calendar.
  if (weekend === "1111111") return VALUE_ERROR;
  const step = Math.sign(days);
  let day = dayOfSerialNumber(start, context);
  for (let left = Math.abs(Math.trunc(days)); left > 0; left--) {
    // Moves before testing, so the start itself is never counted. Out of range, the comparison
    // with `NaN` is false and ends the search.
    do day += step;
    while (serialNumberOfDay(day, context) >= 0 && !isWorkday(day));
    if (Number.isNaN(serialNumberOfDay(day, context))) return NUM_ERROR;
  }
  return serialNumberOfDay(day, context);
}

export const workdayFunctions: FunctionGroup = {
  contextual: {
    // The weekend is fixed here because the third argument is the holidays, not the weekend as in
    // the variant below.
    NETWORKDAYS: (context, start: number, end: number, holidays?: ValueGrid) =>
      countWorkdays(context, start, end, 1, holidays),
    "NETWORKDAYS.INTL": countWorkdays,
    WORKDAY: (context, start: number, days: number, holidays?: ValueGrid) =>
      workdayAfter(context, start, days, 1, holidays),
    "WORKDAY.INTL": workdayAfter,
  },
};
