/*
 * Implements the functions that split, build, shift and compare dates and times. Serial numbers
 * are first converted to days counted from 1900, all calculations use these days, and results that
 * are dates are converted back for the workbook. A date out of range becomes `NaN`, which passes
 * through the arithmetic instead of being checked in each function. Times are fractions of a day
 * and the same in both date systems, so their functions need no context.
 */
import { START_OF_1904 } from "@zorvy/formulas";
import { NUM_ERROR } from "../../values/FormulaError.ts";
import type { FunctionGroup } from "../FunctionImplementation.ts";
import {
  addMonths,
  dateOfDay,
  dayOfDate,
  dayOfSerialNumber,
  daysInMonth,
  serialNumberOfDay,
  weekdayOf,
} from "./calendar.ts";
import { days360, yearFraction } from "./dayCounts.ts";

const DAY_SECONDS = 86_400;

/** Returns the whole seconds since midnight. */
function secondsOf(time: number): number {
  // Rounding comes before the split into units, so hour, minute and second agree. 0.9999999 rounds
  // to 86400 seconds, and the last remainder turns that into midnight instead of hour 24.
  return time < 0 ? Number.NaN : Math.round((time % 1) * DAY_SECONDS) % DAY_SECONDS;
}

/** Returns the first day of the week for the type argument of WEEKDAY and WEEKNUM; 0 is Sunday. */
function firstWeekday(type: number): number {
  if (type === 1 || type === 2) return type - 1;
  // 11 gives 1 for Monday and 17 gives 0 for Sunday. `NaN` for other types makes the result an
  // error.
  return type >= 11 && type <= 17 ? (type - 10) % 7 : Number.NaN;
}

function weekOfYear(day: number, type: number): number {
  const firstDay = dayOfDate(dateOfDay(day).year, 1, 1);
  // Counts the days of the first week that fall before 1 January. If weeks start on Monday, 1
  // January 2023, a Sunday, has 6 such days; it is in week 1 and the next day in week 2.
  const daysBefore = (weekdayOf(firstDay) - firstWeekday(type) + 7) % 7;
  return Math.floor((day - firstDay + daysBefore) / 7) + 1;
}

/** An ISO week belongs to the year of its Thursday. */
function isoWeek(day: number): number {
  // Goes to the Thursday of the same week, counted from Monday. Friday, 1 January 2021 leads to 31
  // December 2020 and therefore to week 53.
  const thursday = day + 3 - ((weekdayOf(day) + 6) % 7);
  return Math.floor((thursday - dayOfDate(dateOfDay(thursday).year, 1, 1)) / 7) + 1;
}

function difference(from: number, to: number, unit: string): number {
  const [start, end] = [dateOfDay(from), dateOfDay(to)];
  const hasPassedDay = end.day >= start.day;
  // Only complete months count: from 15 June 2001 to 1 March 2003 there are 21 - 1 = 20, as day 15
  // isn't reached.
  const months = (end.year - start.year) * 12 + end.month - start.month - (hasPassedDay ? 0 : 1);
  const hasPassedDate = end.month > start.month || (end.month === start.month && hasPassedDay);
  // If the dates are reversed or one is `NaN`, this is `false`, which matches no unit and ends in
  // the default case.
  switch (from <= to && unit.toUpperCase()) {
    case "Y":
      return Math.floor(months / 12);
    case "M":
      return months;
    case "D":
      return to - from;
    case "YM":
      return months % 12;
    case "MD":
      // Counts from the start day in the previous month if it isn't reached yet: 15 February to 1
      // March 2003 is 14 days. In January, month 0 continues in the previous December.
      return hasPassedDay ? end.day - start.day : to - dayOfDate(end.year, end.month - 1, start.day);
    case "YD":
      return to - dayOfDate(end.year - (hasPassedDate ? 0 : 1), start.month, start.day);
    default:
      return Number.NaN;
  }
}

export const dateFunctions: FunctionGroup = {
  plain: {
    HOUR: (time: number) => Math.floor(secondsOf(time) / 3600),
    MINUTE: (time: number) => Math.floor(secondsOf(time) / 60) % 60,
    SECOND: (time: number) => secondsOf(time) % 60,
    TIME: (hour: number, minute: number, second: number) => {
      const seconds = Math.trunc(hour) * 3600 + Math.trunc(minute) * 60 + Math.trunc(second);
      // Full days are dropped: 27 hours become 3 hours, or 0.125.
      return seconds < 0 ? NUM_ERROR : (seconds % DAY_SECONDS) / DAY_SECONDS;
    },
  },
  contextual: {
    DATE: (context, year: number, month: number, day: number) => {
      const fullYear = Math.trunc(year) + (year >= 0 && year < 1900 ? 1900 : 0);
      return serialNumberOfDay(dayOfDate(fullYear, Math.trunc(month), Math.trunc(day)), context);
    },
    DATEDIF: (context, start: number, end: number, unit: string) =>
      difference(dayOfSerialNumber(start, context), dayOfSerialNumber(end, context), unit),
    DAY: (context, date: number) => dateOfDay(dayOfSerialNumber(date, context)).day,
    DAYS: (context, end: number, start: number) => dayOfSerialNumber(end, context) - dayOfSerialNumber(start, context),
    DAYS360: (context, start: number, end: number, isEuropean = false) =>
      days360(dayOfSerialNumber(start, context), dayOfSerialNumber(end, context), isEuropean),
    EDATE: (context, start: number, months: number) =>
      serialNumberOfDay(addMonths(dayOfSerialNumber(start, context), months), context),
    EOMONTH: (context, start: number, months: number) => {
      const { year, month } = dateOfDay(dayOfSerialNumber(start, context));
      // May be below 1 or above 12, as `dayOfDate` carries it into other years. One month before
      // January 1900 ends on day 0, which is still valid.
      const sought = month + Math.trunc(months);
      return serialNumberOfDay(dayOfDate(year, sought, daysInMonth(year, sought)), context);
    },
    ISOWEEKNUM: (context, date: number) => isoWeek(dayOfSerialNumber(date, context)),
    MONTH: (context, date: number) => dateOfDay(dayOfSerialNumber(date, context)).month,
    NOW: ({ now, date1904 }) => now - (date1904 ? START_OF_1904 : 0),
    TODAY: ({ now, date1904 }) => Math.floor(now) - (date1904 ? START_OF_1904 : 0),
    WEEKDAY: (context, date: number, type = 1) => {
      const weekday = weekdayOf(dayOfSerialNumber(date, context));
      const kind = Math.trunc(type);
      // Type 3 counts from 0 on Monday, the others from 1 on their first day. Adding 7 keeps the
      // remainder from being negative.
      return kind === 3 ? (weekday + 6) % 7 : ((weekday - firstWeekday(kind) + 7) % 7) + 1;
    },
    WEEKNUM: (context, date: number, type = 1) => {
      const kind = Math.trunc(type);
      return kind === 21
        ? isoWeek(dayOfSerialNumber(date, context))
        : weekOfYear(dayOfSerialNumber(date, context), kind);
    },
    YEAR: (context, date: number) => dateOfDay(dayOfSerialNumber(date, context)).year,
    YEARFRAC: (context, start: number, end: number, basis = 0) =>
      yearFraction(dayOfSerialNumber(start, context), dayOfSerialNumber(end, context), basis),
  },
};
