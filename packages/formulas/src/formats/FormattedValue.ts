import type { FormatItem } from "./FormatItem.ts";

/** The settings for formatting values. */
export interface FormatOptions {
  /** The user's language, such as "ru". */
  readonly locale: string;
  /** Whether dates of the workbook are counted from 1904. */
  readonly date1904: boolean;
}

/** A formatted value. */
export interface FormattedValue {
  /** The text without spaces and fill characters, which depend on the cell's width. */
  readonly value: string;
  /** The name of a colour in lowercase, or an index of the workbook's palette. */
  readonly color: string | number | undefined;
  readonly isString: boolean;
  /** The text, spaces and fill characters in order. */
  readonly renderedItems: readonly FormatItem[];
  /** Whether the format can't show the number, for example a date before the first one. */
  readonly isOutOfRange?: boolean;
  /**
   * Returns the text with at most `length` characters. Only set for numbers in the general format, which can have fewer
   * digits.
   */
  readonly shorten?: (length: number) => string;
}
