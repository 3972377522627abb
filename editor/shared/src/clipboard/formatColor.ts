/**
 * On the text of a number, the colour that its format gives it. Text keeps that, but to a cell it would stick whatever
 * number it gets, so sheets pass over it.
 */
export const FORMAT_COLOR = "data-zrv-format-color";
