import type { Span } from "@zorvy/ranges";
import type { LineOffsets } from "../geometry/LineOffsets.ts";

/** The rows or columns of a page. */
export interface PageBand {
  readonly first: number;
  readonly last: number;
  /** The part of the first row or column that is on earlier pages. */
  readonly offset: number;
  /** The total length on this page. */
  readonly length: number;
  /** The rows or columns that are repeated before them. They don't count for `length`. */
  readonly title?: Span;
}

export interface BandSettings {
  /** Repeated on all pages that begin after them. */
  readonly title?: Span;
  /** Rows or columns that begin a new page. */
  readonly breaks?: ReadonlySet<number>;
}

/** Tolerance for rounding errors in sums of widths. */
export const ROUNDING_TOLERANCE = 0.01;

/** Returns the length of the titles that are repeated on a page which begins with `line`. */
export function titleLengthBefore(offsets: LineOffsets, line: number, title: Span | undefined): number {
  return title && line > title[1] ? offsets.at(title[1] + 1) - offsets.at(title[0]) : 0;
}

/** Divides rows or columns into pages. Only a row or column that is longer than a page continues on the next one. */
export function splitIntoPageBands(
  offsets: LineOffsets,
  pageLength: number,
  first: number,
  last: number,
  { title, breaks }: BandSettings = {},
): PageBand[] {
  const bands: PageBand[] = [];
  let [line, printed] = [first, 0];
  while (line <= last) {
    const titleLength = titleLengthBefore(offsets, line, title);
    const hasTitle = titleLength > 0 && titleLength < pageLength;
    const space = hasTitle ? pageLength - titleLength : pageLength;
    const band = { first: -1, last: -1, offset: printed, length: 0 };
    for (; line <= last; line++, printed = 0) {
      if (band.first >= 0 && breaks?.has(line)) break;
      const size = offsets.sizeOf(line);
      const [rest, free] = [size - printed, space - band.length];
      if (rest <= 0) continue;
      const fits = rest <= free + ROUNDING_TOLERANCE;
      if (!fits && (size <= space + ROUNDING_TOLERANCE || free <= ROUNDING_TOLERANCE)) break;
      if (band.first < 0) band.first = line;
      band.last = line;
      band.length += fits ? rest : free;
      if (fits) continue;
      printed += free;
      break;
    }
    if (band.first >= 0) bands.push(hasTitle ? { ...band, title } : band);
  }
  return bands;
}
