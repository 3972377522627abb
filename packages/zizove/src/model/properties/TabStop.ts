/** A place on the line that a tab character leads to. */
export interface TabStop {
  /** How text stands at it: "left", "right", "decimal"… "clear" takes away the stop that a style has at this place. */
  val?: string;
  /** The distance from the start of the text in pixels. */
  pos: number;
  /** What fills the way to it: "none", "dot"… */
  leader?: string;
}
