/**
 * Something laid out, in pixels at zoom 1. Its place counts from the top left corner of what holds it: a line's from
 * its paragraph, a paragraph's from its column or cell, a column's from the page.
 */
export interface Box {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
}
