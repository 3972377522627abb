/**
 * An attribute for the text of a number whose format determines the colour. Text documents keep the colour, but
 * spreadsheets ignore it, because it would stay when the number changes.
 */
export const FORMAT_COLOR_ATTRIBUTE = "data-zrv-format-color";
