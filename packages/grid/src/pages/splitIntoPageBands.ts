import type { Span } from "@zorvy/ranges";
import type { LineOffsets } from "../geometry/LineOffsets.ts";

/** The columns or the rows of a page. */
export interface PageBand {
  readonly first: number;
  readonly last: number;
  /** How much of the first one lies on earlier pages. */
  readonly offset: number;
  /** All that the page has of them. */
  readonly length: number;
  /** The lines that are repeated before them. They aren't part of the length. */
  readonly title?: Span;
}

export interface BandSettings {
  /** Repeated on all pages that begin behind them. */
  readonly title?: Span;
  /** Each of these lines begins a page. */
  readonly breaks?: ReadonlySet<number>;
}

/** What sums of widths may be off by. */
export const ROUNDING = 0.01;

/** The length of the lines that are repeated on a page which begins with a line. */
export function titleLengthBefore(offsets: LineOffsets, line: number, title: Span | undefined): number {
  return title && line > title[1] ? offsets.at(title[1] + 1) - offsets.at(title[0]) : 0;
}

/** Cuts lines into pages. One that is longer than a page goes on on the next; all others stay whole. */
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
    const room = hasTitle ? pageLength - titleLength : pageLength;
    const band = { first: -1, last: -1, offset: printed, length: 0 };
    for (; line <= last; line++, printed = 0) {
      if (band.first >= 0 && breaks?.has(line)) break;
      const size = offsets.sizeOf(line);
      const [rest, free] = [size - printed, room - band.length];
      if (rest <= 0) continue;
      const fits = rest <= free + ROUNDING;
      if (!fits && (size <= room + ROUNDING || free <= ROUNDING)) break;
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
