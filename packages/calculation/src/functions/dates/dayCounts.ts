import { type CalendarDate, dayOfDate, daysInMonth, isLastOfMonth, toDate } from "./calendar.ts";

const isLeap = (year: number) => daysInMonth(year, 2) === 29;

function countBy30(start: CalendarDate, startDay: number, end: CalendarDate, endDay: number): number {
  return (end.year - start.year) * 360 + (end.month - start.month) * 30 + endDay - startDay;
}

/** The days between two days in years of twelve months with 30 days each. */
export function days360(from: number, to: number, isEuropean: boolean): number {
  const [start, end] = [toDate(from), toDate(to)];
  if (isEuropean) return countBy30(start, Math.min(start.day, 30), end, Math.min(end.day, 30));
  const startDay = isLastOfMonth(start) ? 30 : start.day;
  return countBy30(start, startDay, end, end.day === 31 && startDay === 30 ? 30 : end.day);
}

/** The days between two days in years of twelve months with 30 days each, as American bonds count them. */
function bondDays(from: number, to: number): number {
  const [start, end] = [toDate(from), toDate(to)];
  const startsInFebruary = start.month === 2 && isLastOfMonth(start);
  const endsInFebruary = end.month === 2 && isLastOfMonth(end);
  const isEnd30 = (startsInFebruary && endsInFebruary) || (end.day === 31 && start.day >= 30);
  const startDay = startsInFebruary ? 30 : Math.min(start.day, 30);
  return countBy30(start, startDay, end, isEnd30 ? 30 : end.day);
}

/**
 * The days between two days for interest. The basis says how they are counted: 0 has months of 30 days in the American
 * way and 4 in the European one, and the others take days as they are.
 */
export function countDays(from: number, to: number, basis: number): number {
  if (basis === 0) return bondDays(from, to);
  return basis === 4 ? days360(from, to, true) : to - from;
}

/**
 * The part of a year between two days, in whichever order they come. Years have 360 days for the bases 0, 2 and 4, and
 * 365 for 3, and for 1 they are as long as they are. There is no other basis: NaN.
 */
export function yearFraction(first: number, second: number, basis: number): number {
  const [from, to] = first <= second ? [first, second] : [second, first];
  const kind = Math.trunc(basis);
  const days = countDays(from, to, kind);
  if (kind === 0 || kind === 2 || kind === 4) return days / 360;
  if (kind === 3) return days / 365;
  return kind === 1 ? days / yearLength(from, toDate(from), to, toDate(to)) : Number.NaN;
}

/**
 * How long a year is for a span of time: a leap one if the span holds a 29 February, and the average of its years if
 * it's longer.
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
