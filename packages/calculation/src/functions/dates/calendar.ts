import type { CallContext } from "../FunctionBody.ts";

/** A day of the calendar. Months and days count from 1. */
export interface CalendarDate {
  readonly year: number;
  readonly month: number;
  readonly day: number;
}

const DAY = 86_400_000;
const START_OF_1904 = 1462;
const START_OF_1970 = 25_569;
const FIRST_OF_MARCH_1900 = 61;
const END_OF_9999 = 2_958_465;

/**
 * The day that a number means in its workbook, counted from 1900 as all functions here do. What is no day gives NaN, which
 * comes out of every calculation as "#NUM!".
 */
export function toDay(number: number, { date1904 }: CallContext): number {
  const day = Math.floor(number) + (date1904 ? START_OF_1904 : 0);
  return number >= 0 && day <= END_OF_9999 ? day : Number.NaN;
}

/** The number of a day in the workbook. */
export function fromDay(day: number, { date1904 }: CallContext): number {
  const number = day - (date1904 ? START_OF_1904 : 0);
  return number >= 0 && day <= END_OF_9999 ? number : Number.NaN;
}

/** Workbooks count a 0 January and a 29 February in 1900. */
export function toDate(day: number): CalendarDate {
  if (day < FIRST_OF_MARCH_1900) {
    return day < 32 ? { year: 1900, month: 1, day } : { year: 1900, month: 2, day: day - 31 };
  }
  const date = new Date((day - START_OF_1970) * DAY);
  return { year: date.getUTCFullYear(), month: date.getUTCMonth() + 1, day: date.getUTCDate() };
}

/** Months and days may lie outside their year and month. */
export function dayOfDate(year: number, month: number, day: number): number {
  const first = Date.UTC(year, month - 1) / DAY + START_OF_1970;
  return (first < FIRST_OF_MARCH_1900 ? first - 1 : first) + day - 1;
}

export function daysInMonth(year: number, month: number): number {
  return dayOfDate(year, month + 1, 1) - dayOfDate(year, month, 1);
}

export function isLastOfMonth({ year, month, day }: CalendarDate): boolean {
  return day === daysInMonth(year, month);
}

/** The same day of another month, or that month's last one. */
export function addMonths(day: number, months: number): number {
  const date = toDate(day);
  const month = date.month + Math.trunc(months);
  return dayOfDate(date.year, month, Math.min(date.day, daysInMonth(date.year, month)));
}

/** The day of the week, where 0 is the Sunday on which workbooks have 1900 begin. */
export function weekdayOf(day: number): number {
  return (day + 6) % 7;
}
