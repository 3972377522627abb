import type { LineOffsets } from "../geometry/LineOffsets.ts";

/** The columns or the rows of a page. */
export interface PageBand {
  readonly first: number;
  readonly last: number;
  /** How much of the first one lies on earlier pages. */
  readonly offset: number;
  /** All that the page has of them. */
  readonly length: number;
}

/** What sums of widths may be off by. */
export const ROUNDING = 0.01;

/** Cuts lines into pages. One that is longer than a page goes on on the next; all others stay whole. */
export function splitIntoPageBands(offsets: LineOffsets, pageLength: number, first: number, last: number): PageBand[] {
  const bands: PageBand[] = [];
  let [line, printed] = [first, 0];
  while (line <= last) {
    const band = { first: -1, last: -1, offset: printed, length: 0 };
    for (; line <= last; line++, printed = 0) {
      const size = offsets.sizeOf(line);
      const [rest, free] = [size - printed, pageLength - band.length];
      if (rest <= 0) continue;
      const fits = rest <= free + ROUNDING;
      if (!fits && (size <= pageLength + ROUNDING || free <= ROUNDING)) break;
      if (band.first < 0) band.first = line;
      band.last = line;
      band.length += fits ? rest : free;
      if (fits) continue;
      printed += free;
      break;
    }
    if (band.first >= 0) bands.push(band);
  }
  return bands;
}
