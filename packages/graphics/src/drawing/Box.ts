/**
 * A laid-out element, in pixels at zoom 1. Its position is relative to its container: a line's to its paragraph, a
 * paragraph's to its column or cell, a column's to the page.
 */
export interface Box {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
}
