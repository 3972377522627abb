import { type CalendarDate, dayOfDate, daysInMonth, isLastOfMonth, toDate } from "./calendar.ts";

/**
 * How days and years are counted for interest: 0 has months of 30 days in the American way and 4 in the European one, 1 takes
 * days and years as they are, 2 has years of 360 and 3 of 365 days.
 */
export type DayCountBasis = 0 | 1 | 2 | 3 | 4;

export function isDayCountBasis(basis: number): basis is DayCountBasis {
  return basis >= 0 && basis < 5;
}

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

/** The part of a year between two days, in whichever order they come. */
export function yearFraction(first: number, second: number, basis: DayCountBasis): number {
  const [from, to] = first <= second ? [first, second] : [second, first];
  if (basis === 2) return (to - from) / 360;
  if (basis === 3) return (to - from) / 365;
  if (basis === 4) return days360(from, to, true) / 360;
  const [start, end] = [toDate(from), toDate(to)];
  if (basis === 1) return (to - from) / yearLength(from, start, to, end);

  const startsInFebruary = start.month === 2 && isLastOfMonth(start);
  const startDay = startsInFebruary ? 30 : Math.min(start.day, 30);
  const endsInFebruary = end.month === 2 && isLastOfMonth(end);
  const isEnd30 = (startsInFebruary && endsInFebruary) || (end.day === 31 && start.day >= 30);
  return countBy30(start, startDay, end, isEnd30 ? 30 : end.day) / 360;
}

/** How long a year is for a span of time: a leap one if the span holds a 29 February, and the average of its years if it's longer. */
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
