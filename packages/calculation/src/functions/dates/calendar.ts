import { calendarDayOf, dayNumberOf, START_OF_1904 } from "@zorvy/formulas";
import type { CallContext } from "../FunctionImplementation.ts";

/** A date. Months and days are counted from 1. */
export interface CalendarDate {
  readonly year: number;
  readonly month: number;
  readonly day: number;
}

const END_OF_9999 = 2_958_465;

/**
 * Converts a serial number of the workbook to a day counted from 1900, as used by all functions here. Returns `NaN` if
 * it is out of range; any result calculated from that becomes "#NUM!".
 */
export function dayOfSerialNumber(number: number, { date1904 }: CallContext): number {
  const day = Math.floor(number) + (date1904 ? START_OF_1904 : 0);
  return number >= 0 && day <= END_OF_9999 ? day : Number.NaN;
}

/** Converts a day counted from 1900 to a serial number of the workbook. */
export function serialNumberOfDay(day: number, { date1904 }: CallContext): number {
  const number = day - (date1904 ? START_OF_1904 : 0);
  return number >= 0 && day <= END_OF_9999 ? number : Number.NaN;
}

export function dateOfDay(day: number): CalendarDate {
  const [year, month, dayOfMonth] = calendarDayOf(day);
  return { year, month: month + 1, day: dayOfMonth };
}

/** `month` and `day` may be out of range. They then continue in other years and months. */
export function dayOfDate(year: number, month: number, day: number): number {
  return dayNumberOf(year, month - 1, day);
}

export function daysInMonth(year: number, month: number): number {
  return dayOfDate(year, month + 1, 1) - dayOfDate(year, month, 1);
}

export function isLastOfMonth({ year, month, day }: CalendarDate): boolean {
  return day === daysInMonth(year, month);
}

/** Returns the same day of another month, or the last day of that month if it is shorter. */
export function addMonths(day: number, months: number): number {
  const date = dateOfDay(day);
  const month = date.month + Math.trunc(months);
  return dayOfDate(date.year, month, Math.min(date.day, daysInMonth(date.year, month)));
}

/** Returns the day of the week; 0 is Sunday. Assumes that 1 January 1900 was a Sunday, as spreadsheets do. */
export function weekdayOf(day: number): number {
  return (day + 6) % 7;
}
