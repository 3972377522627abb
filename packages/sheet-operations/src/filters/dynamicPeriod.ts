/*
 * Turns a relative date name into a half-open range of day serials for a given moment. The name's
 * prefix picks how many steps to go from the current period, its ending picks the unit, and both
 * bounds come from one start function.
 */
import { dayNumberOf, START_OF_1904 } from "@zorvy/formulas";
import type { SpreadsheetModel } from "@zorvy/workbook";

export const DYNAMIC_DATES = [
  "today",
  "tomorrow",
  "yesterday",
  "thisWeek",
  "nextWeek",
  "lastWeek",
  "thisMonth",
  "nextMonth",
  "lastMonth",
  "thisYear",
  "nextYear",
  "lastYear",
] as const;
export type DynamicDate = (typeof DYNAMIC_DATES)[number];

/** Returns the period that a name such as "lastWeek" means at `now`, as serial numbers. `maxVal` is exclusive. */
export function dynamicPeriod(
  { workbook }: SpreadsheetModel,
  type: DynamicDate,
  now: Date,
): { val: number; maxVal: number } {
  const [year, month, day] = [now.getFullYear(), now.getMonth(), now.getDate()];
  const shift = /^(next|tomorrow)/.test(type) ? 1 : /^(last|yesterday)/.test(type) ? -1 : 0;
  const startOf = (steps: number) => {
    if (type.endsWith("Year")) return dayNumberOf(year + steps, 0, 1);
    // In December "nextMonth" passes months 12 and 13, so this relies on `dayNumberOf` carrying
    // over into the next year.
    if (type.endsWith("Month")) return dayNumberOf(year, month + steps, 1);
    // Weeks begin on Monday.
    return type.endsWith("Week")
      ? dayNumberOf(year, month, day - ((now.getDay() + 6) % 7) + 7 * steps)
      : dayNumberOf(year, month, day + steps);
  };
  const origin = workbook.workbookPr?.date1904 ? START_OF_1904 : 0;
  return { val: startOf(shift) - origin, maxVal: startOf(shift + 1) - origin };
}
