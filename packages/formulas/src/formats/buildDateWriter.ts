/*
 * Turns the date and time items of a format section into a function that formats serial day
 * numbers. What each item means is decided once, when the writer is built, because a letter can
 * depend on its neighbours. For each value, the number is then rounded, split into a `Moment` and
 * passed to the writers of all items. The result has one entry per item, `undefined` where an item
 * shows no part of the date.
 */
import { calendarDayOf, START_OF_1904 } from "./calendar.ts";
import type { FormatItem, ItemWriter } from "./FormatItem.ts";
import { dateSeparatorOf, getLocaleDateNames, languageOfCode, separatorsOf } from "./formatLocales.ts";

const DAY_SECONDS = 86_400;
/** The maximum number of decimals for seconds. */
const MAX_DECIMALS = 3;
/** The serial number of the last supported day, counted from 1900. */
const END_OF_9999 = 2_958_465;

interface Moment {
  readonly year: number;
  /** Counted from 0. */
  readonly month: number;
  readonly day: number;
  /** Counted from Sunday. */
  readonly weekday: number;
  /** The total seconds since day 0. */
  readonly seconds: number;
  readonly subseconds: number;
}

const pad = (value: number, length: number) => `${value}`.padStart(length, "0");

/** Returns the writer for a section with a date or time, or `undefined`. */
export function buildDateWriter(
  items: readonly FormatItem[],
  locale: string,
  date1904: boolean,
): ItemWriter | undefined {
  const parts = items.filter(({ type }) => type === "date" || type === "elapsed");
  if (parts.length === 0) return;
  const letters = parts.map(({ value }) => value[0]!.toLowerCase());
  const code = items.find(({ type }) => type === "code")?.value ?? "";
  const language = languageOfCode(code) ?? locale;
  const { months, daysOfWeek } = getLocaleDateNames(language);
  // Weekdays such as "ddd" don't count, as only a day number selects the other form of the month's
  // name.
  const hasDay = parts.some(({ value }) => /^dd?$/i.test(value));
  const fullMonths = hasDay || /-FC|genlower/i.test(code) ? months.full : months.fullFirst;
  const hourOf = ({ seconds }: Moment) => Math.floor(seconds / 3600) % 24;
  // Digits are fractions of a second only directly after a point, in a section that has seconds:
  // "ss.00" gives two places.
  const isSubseconds = (at: number) =>
    letters.includes("s") && items[at]?.type === "numeric" && items[at - 1]?.type === "point";
  const places = Math.min(MAX_DECIMALS, items.find((_, at) => isSubseconds(at))?.value.length ?? 0);
  const hasTime = parts.some(({ type, value }) => type === "elapsed" || /^[hsa]/i.test(value));
  // A time is rounded to the displayed precision, but a date doesn't change before midnight.
  const roundsTo = hasTime ? places : MAX_DECIMALS;

  const writers = items.map((item, at): ((moment: Moment) => string) | undefined => {
    if (isSubseconds(at + 1)) return () => separatorsOf(locale).decimal;
    if (item.type === "fraction") return () => dateSeparatorOf(language);
    if (isSubseconds(at)) return ({ subseconds }) => pad(subseconds, places);
    const index = parts.indexOf(item);
    const letter = letters[index];
    const { length } = item.value;
    const short = Math.min(length, 2);
    // The letter must be the same, so "[h]" has no effect on a later "s".
    const isElapsed = (other: FormatItem, place: number) => other.type === "elapsed" && letters[place] === letter;
    // After a part like "[h]", which shows total hours, "h" and "s" show totals as well.
    if (item.type === "elapsed" || (/[hs]/.test(letter ?? "") && parts.slice(0, index).some(isElapsed))) {
      const unit = letter === "h" ? 3600 : letter === "m" ? 60 : 1;
      return ({ seconds }) => pad(Math.floor(seconds / unit), length);
    }
    switch (letter) {
      case "y":
        return ({ year }) => (length > 2 ? `${year}` : pad(year % 100, 2));
      case "d":
        if (length <= 2) return ({ day }) => pad(day, length);
        return ({ weekday }) => (length === 3 ? daysOfWeek.short : daysOfWeek.full)[weekday]!;
      case "h":
        // On a 12-hour clock, hours 0 and 12 both give 12, and 13 gives 1.
        return (moment) => pad(letters.includes("a") ? hourOf(moment) % 12 || 12 : hourOf(moment), short);
      case "s":
        return ({ seconds }) => pad(seconds % 60, short);
      case "a": {
        const halves = (length > 3 ? "AM/PM" : item.value).split("/");
        return (moment) => halves[hourOf(moment) < 12 ? 0 : 1]!;
      }
      case "m": {
        const names = length === 3 ? months.short : length === 5 ? months.singleLetter : fullMonths;
        // Three or more letters are a month even next to hours, so this comes before the check for
        // minutes.
        if (length > 2) return ({ month }) => names[month]!;
        const [before, after = ""] = [letters[index - 1], letters[index + 1]];
        // The neighbours are date parts, whatever text stands between them: "mm" means minutes in
        // "h:mm", but the month in "yyyy-mm-dd".
        const isMinutes = before === "h" || after === "s" || (before === "s" && !/[dy]/.test(after));
        return ({ month, seconds }) => pad(isMinutes ? Math.floor(seconds / 60) % 60 : month + 1, length);
      }
      default:
        return undefined;
    }
  });

  return (value) => {
    // Rounding comes before splitting, so that a carry reaches all parts. With whole seconds,
    // 0.999999 is 86399.91 seconds, which becomes 86400 and thus 0:00 on day 1. A section without
    // time keeps three decimals, so the same value stays on day 0.
    const ticks = Math.round(value * DAY_SECONDS * 10 ** roundsTo);
    const seconds = Math.floor(ticks / 10 ** roundsTo);
    // The shift for 1904 applies only to the calendar day. `seconds` stays without it, or total
    // hours would include those years.
    const days = Math.floor(seconds / DAY_SECONDS) + (date1904 ? START_OF_1904 : 0);
    if (days > END_OF_9999) return;
    const [year, month, day] = calendarDayOf(days);
    // Day 1 counts as a Sunday: (1 + 6) % 7 is 0.
    const moment = { year, month, day, weekday: (days + 6) % 7, seconds, subseconds: ticks % 10 ** roundsTo };
    return writers.map((write) => write?.(moment));
  };
}
