import type { Size } from "@zorvy/graphics";

/** The space above, between and below the pages, in pixels at zoom 1. */
export const PAGE_GAP = 20;

/** The positions of pages that are displayed one below the other, in pixels at zoom 1. */
export class PageColumn<Page extends Size = Size> implements Size {
  readonly width: number = 0;
  readonly height: number = PAGE_GAP;
  readonly #tops: number[] = [];

  constructor(readonly pages: readonly Page[]) {
    for (const { width, height } of pages) {
      this.#tops.push(this.height);
      this.width = Math.max(this.width, width);
      this.height += height + PAGE_GAP;
    }
  }

  topOf(index: number): number {
    return this.#tops[index]!;
  }

  /** Narrow pages are centred. */
  leftOf(index: number): number {
    return (this.width - this.pages[index]!.width) / 2;
  }

  /**
   * Returns the index of the page at `y`, of the upper page for a position between two pages, or of the nearest page
   * outside the column.
   */
  indexAt(y: number): number {
    let low = 0;
    for (let high = this.#tops.length - 1; low < high; ) {
      const middle = (low + high + 1) >> 1;
      if (this.#tops[middle]! <= y) low = middle;
      else high = middle - 1;
    }
    return low;
  }
}
