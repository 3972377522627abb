/** The attributes and values that are shared by writing and reading the HTML of copied cells. */

/** An attribute of the table with the CSS rules of its cells, because browsers remove style sheets from copied HTML. */
export const TABLE_CSS_ATTRIBUTE = "data-zrv-css";

/** An attribute of the table with the token of the copy. */
export const TABLE_TOKEN_ATTRIBUTE = "data-zrv-copy";

/** An attribute of a cell with its original address and its formula: `C7=SUM(C8:C14)`. */
export const CELL_FORMULA_ATTRIBUTE = "data-zrv-formula";

/** The CSS border styles by the border styles of the grid. */
export const cssBorderStyles: Readonly<Record<string, string | undefined>> = {
  single: "solid",
  double: "double",
  dotted: "dotted",
  shortDashes: "dotted",
  dashed: "dashed",
  dotDash: "dashed",
  dotDotDash: "dashed",
};

/** The number format that LibreOffice uses for booleans, with the values 0 and 1. */
export const BOOLEAN_FORMAT = "BOOLEAN";

/** The sizes 1 to 7 of the `font` element, in points. */
export const fontSizes = [8, 10, 12, 14, 18, 24, 36];

/** Returns the nearest size of the `font` element, from 1 to 7. */
export function fontSizeNumber(points: number): number {
  const distances = fontSizes.map((size) => Math.abs(size - points));
  return distances.indexOf(Math.min(...distances)) + 1;
}
