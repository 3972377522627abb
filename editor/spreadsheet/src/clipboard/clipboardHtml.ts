/** What the HTML that is written for cells and the one that is read have in common. */

/** On a table, the rules for its cells: browsers take style sheets out of what is copied. */
export const TABLE_CSS = "data-zrv-css";

/** On a table too, the token of its copy. */
export const TABLE_TOKEN = "data-zrv-copy";

/** On a cell, the address where it comes from and its formula there: `C7=SUM(C8:C14)`. */
export const CELL_FORMULA = "data-zrv-formula";

/** By the kinds of lines that are painted. */
export const cssBorderStyles: Readonly<Record<string, string | undefined>> = {
  single: "solid",
  double: "double",
  dotted: "dotted",
  shortDashes: "dotted",
  dashed: "dashed",
  dotDash: "dashed",
  dotDotDash: "dashed",
};

/** The format that stands for booleans, whose values are 0 and 1. */
export const BOOLEAN_FORMAT = "BOOLEAN";

/** The sizes of the `font` element, in points from 1 on. */
export const fontSizes = [8, 10, 12, 14, 18, 24, 36];

/** The nearest of the seven sizes that a `font` element knows. */
export function fontSizeNumber(points: number): number {
  const distances = fontSizes.map((size) => Math.abs(size - points));
  return distances.indexOf(Math.min(...distances)) + 1;
}
