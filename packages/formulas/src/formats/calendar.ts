/** The serial number of 1 January 1904, counted from 1900. */
export const START_OF_1904 = 1462;
const START_OF_1970 = 25_569;
const DAY_MILLISECONDS = 86_400_000;

/** Returns the date of a serial number, counted from 1900. Spreadsheets have a 0 January and a 29 February in 1900. */
export function calendarDayOf(days: number): [year: number, month: number, day: number] {
  if (days <= 60) return days <= 31 ? [1900, 0, days] : [1900, 1, days - 31];
  const date = new Date((days - START_OF_1970) * DAY_MILLISECONDS);
  return [date.getUTCFullYear(), date.getUTCMonth(), date.getUTCDate()];
}

/**
 * Returns the serial number of a date, counted from 1900. `month` is counted from 0. Values beyond the end of a year or
 * month continue in the next one.
 */
export function dayNumberOf(year: number, month: number, day: number): number {
  const first = Date.UTC(year, month) / DAY_MILLISECONDS + START_OF_1970;
  return (first > 60 ? first : first - 1) + day - 1;
}
