import type { ChartSeries } from "./readLayer.ts";
import type { SeriesValue } from "./readSeriesValues.ts";

const DAY_MS = 86_400_000;
/** More slots couldn't be told apart in a chart. */
const MAX_SLOTS = 32_000;

export type TimeUnit = "days" | "months" | "years";

/** The slots of a date axis, each of which is a day, month or year. */
export interface TimeSlots {
  /** The start of each slot, as a date serial number. */
  readonly dates: readonly number[];
  /** The slot of each category. */
  readonly slotOf: readonly (number | undefined)[];
}

/**
 * Creates a slot for each day, month or year from the first date to the last. Returns `undefined` if the dates are
 * consecutive already.
 */
export function createTimeSlots(
  dates: readonly SeriesValue[],
  date1904: boolean,
  unit: TimeUnit = finestUnit(dates),
): TimeSlots | undefined {
  const epoch = date1904 ? Date.UTC(1904, 0, 1) : Date.UTC(1899, 11, 30);
  const countUnits = (date: number) => {
    if (unit === "days") return Math.floor(date);
    const time = new Date(epoch + date * DAY_MS);
    return unit === "years" ? time.getUTCFullYear() : time.getUTCFullYear() * 12 + time.getUTCMonth();
  };
  const startOf = (count: number) => {
    if (unit === "days") return count;
    const [year, month] = unit === "years" ? [count, 0] : [Math.floor(count / 12), count % 12];
    return (Date.UTC(year, month, 1) - epoch) / DAY_MS;
  };
  const counts = dates.map((date) => (date === null ? undefined : countUnits(date)));
  let [first, last] = [Infinity, -Infinity];
  for (const count of counts) if (count !== undefined) [first, last] = [Math.min(first, count), Math.max(last, count)];
  const length = last - first + 1;
  if (!(length > 0) || length > MAX_SLOTS || counts.every((count, at) => count === first + at)) return undefined;
  return {
    dates: Array.from({ length }, (_, at) => startOf(first + at)),
    slotOf: counts.map((count) => (count === undefined ? undefined : count - first)),
  };
}

/** Moves the points of a series to their slots. The line is interrupted at a date without a value. */
export function spreadSeriesOverTime(series: ChartSeries, { dates, slotOf }: TimeSlots): ChartSeries {
  const spread = <T>(items: readonly T[], empty: T): T[] => {
    const spaced = Array<T>(dates.length).fill(empty);
    for (const [at, item] of items.entries()) if (slotOf[at] !== undefined) spaced[slotOf[at]] = item;
    return spaced;
  };
  const { values, pointColors, valueLabels, errorBars, color } = series;
  const points = Object.entries(valueLabels?.points ?? {}).flatMap(([at, own]) => {
    const slot = slotOf[Number(at)];
    return slot === undefined ? [] : [[slot, own]];
  });
  return {
    ...series,
    values: spread<SeriesValue>(values, null),
    breaks: slotOf.flatMap((slot, at) => (slot !== undefined && (values[at] ?? null) === null ? [slot] : [])),
    errorBars: errorBars.map((bars) => ({ ...bars, plus: spread(bars.plus, 0), minus: spread(bars.minus, 0) })),
    pointColors: pointColors && spread(pointColors, color),
    valueLabels: valueLabels && { ...valueLabels, points: Object.fromEntries(points) },
  };
}

/** Chooses the unit by the shortest time between two dates. */
function finestUnit(dates: readonly SeriesValue[]): TimeUnit {
  const sorted = dates.filter((date) => date !== null).sort((a, b) => a - b);
  const steps = sorted.slice(1).map((date, at) => date - sorted[at]!);
  const shortest = steps.reduce((least, step) => (step > 0 ? Math.min(least, step) : least), Infinity);
  return shortest >= 365 ? "years" : shortest >= 28 ? "months" : "days";
}
