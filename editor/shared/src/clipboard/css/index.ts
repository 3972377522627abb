/** Parsing of CSS in HTML that other programs have copied. */

export { type CssBorder, parseCssBorder, readBorders } from "./cssBorders.ts";
export { cssColor, cssLength, cssTokensOf, unquoteCss } from "./cssValues.ts";
export { type CssFontProperties, firstFontFamily, readFontProperties } from "./readFontProperties.ts";
export { type Declarations, htmlGeneratorOf, StyleSheets } from "./StyleSheets.ts";
