/** A value for each side of a frame. */
export interface Edges {
  readonly l?: number;
  readonly t?: number;
  readonly r?: number;
  readonly b?: number;
}
