export interface TabStop {
  /**
   * The alignment of text at the tab stop: "left", "right", "decimal" and others. "clear" removes an inherited tab stop
   * at this position.
   */
  val?: string;
  /** The distance from the start of the text area in pixels. */
  pos: number;
  /** The character that fills the space before the tab stop: "none", "dot" and others. */
  leader?: string;
}
