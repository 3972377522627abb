/** A time as a part of a day, with the code that shows it as it was typed. */
export interface ParsedTime {
  readonly value: number;
  readonly formatCode: string;
}

const TIME = /^(\d+):([0-5]?\d)?(?::([0-5]?\d)?)?$/;
const TIME_OF_HALF_DAY = /^(0?\d|1[0-2])(?::([0-5]?\d)?(?::([0-5]?\d)?)?)?\s+([ap])m$/i;

/** Reads "14:30", "25:00:00" or "2:30 PM". Minutes and seconds can be left out behind their colon. */
export function parseTimeText(text: string): ParsedTime | undefined {
  const match = TIME.exec(text.trim()) ?? TIME_OF_HALF_DAY.exec(text.trim());
  if (!match) return;
  const [, hourText, minutes = 0, seconds = 0, half] = match;
  const hours = half ? (Number(hourText) % 12) + (half.toLowerCase() === "p" ? 12 : 0) : Number(hourText);
  const value = (hours * 3600 + Number(minutes) * 60 + Number(seconds)) / 86_400;
  const hasSeconds = match[3] !== undefined;
  if (!half && hours > 23) return { value, formatCode: "[h]:mm:ss" };
  return { value, formatCode: (hasSeconds ? "h:mm:ss" : "h:mm") + (half ? " AM/PM" : "") };
}
