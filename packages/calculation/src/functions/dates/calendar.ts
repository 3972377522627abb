import { calendarDayOf, dayNumberOf, START_OF_1904 } from "@zorvy/formulas";
import type { CallContext } from "../FunctionBody.ts";

/** A day of the calendar. Months and days count from 1. */
export interface CalendarDate {
  readonly year: number;
  readonly month: number;
  readonly day: number;
}

const END_OF_9999 = 2_958_465;

/**
 * The day that a number means in its workbook, counted from 1900 as all functions here do. What is no day gives NaN,
 * which comes out of every calculation as "#NUM!".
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

export function toDate(day: number): CalendarDate {
  const [year, month, dayOfMonth] = calendarDayOf(day);
  return { year, month: month + 1, day: dayOfMonth };
}

/** Months and days may lie outside their year and month. */
export function dayOfDate(year: number, month: number, day: number): number {
  return dayNumberOf(year, month - 1, day);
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
