import { type CalendarDate, dateOfDay, dayOfDate, daysInMonth, isLastOfMonth } from "./calendar.ts";

const isLeap = (year: number) => daysInMonth(year, 2) === 29;

function countBy30(start: CalendarDate, startDay: number, end: CalendarDate, endDay: number): number {
  return (end.year - start.year) * 360 + (end.month - start.month) * 30 + endDay - startDay;
}

/** Returns the days between two dates in years of twelve months with 30 days each. */
export function days360(from: number, to: number, isEuropean: boolean): number {
  const [start, end] = [dateOfDay(from), dateOfDay(to)];
  if (isEuropean) return countBy30(start, Math.min(start.day, 30), end, Math.min(end.day, 30));
  const startDay = isLastOfMonth(start) ? 30 : start.day;
  return countBy30(start, startDay, end, end.day === 31 && startDay === 30 ? 30 : end.day);
}

/**
 * Returns the days between two dates in years of twelve months with 30 days each, according to the rules for US bonds.
 */
function bondDays(from: number, to: number): number {
  const [start, end] = [dateOfDay(from), dateOfDay(to)];
  const startsInFebruary = start.month === 2 && isLastOfMonth(start);
  const endsInFebruary = end.month === 2 && isLastOfMonth(end);
  const isEnd30 = (startsInFebruary && endsInFebruary) || (end.day === 31 && start.day >= 30);
  const startDay = startsInFebruary ? 30 : Math.min(start.day, 30);
  return countBy30(start, startDay, end, isEnd30 ? 30 : end.day);
}

/**
 * Returns the days between two dates for interest calculations. `basis` 0 counts months of 30 days by US rules, and 4
 * by European ones; all others count actual days.
 */
export function countInterestDays(from: number, to: number, basis: number): number {
  if (basis === 0) return bondDays(from, to);
  return basis === 4 ? days360(from, to, true) : to - from;
}

/**
 * Returns the fraction of a year between two dates, in any order. A year has 360 days for the bases 0, 2 and 4, 365 for
 * 3, and its actual length for 1. Returns `NaN` for other bases.
 */
export function yearFraction(first: number, second: number, basis: number): number {
  const [from, to] = first <= second ? [first, second] : [second, first];
  const kind = Math.trunc(basis);
  const days = countInterestDays(from, to, kind);
  if (kind === 0 || kind === 2 || kind === 4) return days / 360;
  if (kind === 3) return days / 365;
  return kind === 1 ? days / yearLength(from, dateOfDay(from), to, dateOfDay(to)) : Number.NaN;
}

/**
 * Returns the length of a year for a period: 366 if it contains a 29 February, and the average of its years if it is
 * longer than a year.
 */
function yearLength(from: number, start: CalendarDate, to: number, end: CalendarDate): number {
  if (start.year === end.year) return isLeap(start.year) ? 366 : 365;
  const isWithinYear = end.month < start.month || (end.month === start.month && end.day <= start.day);
  if (end.year > start.year + 1 || !isWithinYear) {
    return (dayOfDate(end.year + 1, 1, 1) - dayOfDate(start.year, 1, 1)) / (end.year - start.year + 1);
  }
  const leapYear = [start.year, end.year].find(isLeap);
  const leapDay = leapYear === undefined ? Number.NaN : dayOfDate(leapYear, 2, 29);
  return from <= leapDay && leapDay <= to ? 366 : 365;
}
