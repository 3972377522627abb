import type { FormatItem } from "./FormatItem.ts";

/** How values are shown. */
export interface FormatOptions {
  /** The user's language, such as "ru". */
  readonly locale: string;
  /** Whether the workbook counts its days from 1904. */
  readonly date1904: boolean;
}

/** A value in its format. */
export interface FormattedValue {
  /** Without the gaps and fills, which need a width. */
  readonly value: string;
  /** The name of a colour in lower case, or an index into the workbook's palette. */
  readonly color: string | number | undefined;
  readonly isString: boolean;
  /** The texts, gaps and fills in their order. */
  readonly renderedItems: readonly FormatItem[];
  /** The number has no form in its format, as a day before the first. */
  readonly isOutOfRange?: boolean;
  /** A number in the general format can do with fewer digits: this is its text in so many characters. */
  readonly shorten?: (length: number) => string;
}
