/** A piece of a section of a format code. */
export interface FormatItem {
  readonly type:
    | "general"
    | "text-format"
    /** A run of the placeholders "0", "#" and "?" with its commas, or the fixed denominator of a fraction. */
    | "numeric"
    | "point"
    | "exponent"
    | "percent"
    /** The stroke of a fraction. */
    | "fraction"
    /** A part of a date or a time. */
    | "date"
    /** All the hours, minutes or seconds of a span of time. */
    | "elapsed"
    | "text"
    /** A gap as wide as its character. */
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
 * Writes a number that isn't negative: a text for each item that shows a part of it, or nothing if it can't be shown.
 */
export type ItemWriter = (value: number) => (string | undefined)[] | undefined;

/** Where the items of a type stand, within some part of a section. */
export function placesOf(
  items: readonly FormatItem[],
  type: FormatItem["type"],
  from = 0,
  to = items.length,
): number[] {
  return items.flatMap((item, at) => (item.type === type && at >= from && at < to ? [at] : []));
}
