/** An element of a section in a number format. */
export interface FormatItem {
  readonly type:
    | "general"
    | "text-format"
    /** Consecutive placeholders "0", "#" and "?" with their commas, or the fixed denominator of a fraction. */
    | "numeric"
    | "point"
    | "exponent"
    | "percent"
    /** The slash of a fraction. */
    | "fraction"
    /** A part of a date or time. */
    | "date"
    /** The total hours, minutes or seconds of a duration. */
    | "elapsed"
    | "text"
    /** A space with the width of a character. */
    | "space"
    /** A character that is repeated to fill the cell. */
    | "align"
    /** A currency symbol, a language, or both: "₽-419". */
    | "code"
    /** A colour or a condition. */
    | "meta";
  readonly value: string;
}

/**
 * Formats a number that isn't negative. Returns a string for each item that shows a part of it, or `undefined` if the
 * number can't be shown.
 */
export type ItemWriter = (value: number) => (string | undefined)[] | undefined;

/** Returns the indexes of the items with a type, within a part of a section. */
export function indexesOfType(
  items: readonly FormatItem[],
  type: FormatItem["type"],
  from = 0,
  to = items.length,
): number[] {
  return items.flatMap((item, at) => (item.type === type && at >= from && at < to ? [at] : []));
}
