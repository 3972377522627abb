import { separatorsOf } from "../formats/formatLocales.ts";

/** A time as a fraction of a day, and the number format that shows it as it was typed. */
export interface ParsedTime {
  readonly value: number;
  readonly formatCode: string;
}

const TIME = /^(\d+):([0-5]?\d)?(?::([0-5]?\d)?)?$/;
const TIME_OF_HALF_DAY = /^(0?\d|1[0-2])(?::([0-5]?\d)?(?::([0-5]?\d)?)?)?\s+([ap])m$/i;
/** The fraction after the seconds. */
const FRACTION = /(?<=:\d+)[.,](\d+)/;
/** The maximum number of displayed decimals. */
const MAX_DECIMALS = 3;

/**
 * Parses "14:30", "25:00:00", "12:30:15,5", "30:15,5" or "2:30 PM". Minutes and seconds may be missing after their
 * colon.
 */
export function parseTimeText(text: string, locale: string): ParsedTime | undefined {
  const [separator, fraction = ""] = FRACTION.exec(text) ?? [];
  if (separator && !separator.startsWith(separatorsOf(locale).decimal)) return;
  const whole = text.replace(FRACTION, "").trim();
  const isWithoutHours = Boolean(separator) && /^\d+:\d+$/.test(whole);
  const match = TIME.exec(isWithoutHours ? `0:${whole}` : whole) ?? TIME_OF_HALF_DAY.exec(whole);
  if (!match || (separator && match[3] === undefined)) return;
  const [, hourText, minutes = 0, seconds = 0, half] = match;
  const hours = half ? (Number(hourText) % 12) + (half.toLowerCase() === "p" ? 12 : 0) : Number(hourText);
  const value = (hours * 3600 + Number(minutes) * 60 + Number(seconds) + Number(`0.${fraction}`)) / 86_400;
  const hasSeconds = match[3] !== undefined;
  const places = fraction && `.${"0".repeat(Math.min(fraction.length, MAX_DECIMALS))}`;
  if (isWithoutHours) return { value, formatCode: `mm:ss${places}` };
  if (!half && hours > 23) return { value, formatCode: `[h]:mm:ss${places}` };
  return { value, formatCode: (hasSeconds ? `h:mm:ss${places}` : "h:mm") + (half ? " AM/PM" : "") };
}
