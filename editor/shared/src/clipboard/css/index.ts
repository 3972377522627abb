/** Parsing of CSS in HTML that other programs have copied. */

export { type CssBorder, parseCssBorder, readBorders } from "./cssBorders.ts";
export { cssColor, cssLength, tokensOf, unquote } from "./cssValues.ts";
export { type CssFontProperties, firstFamily, readFontProperties } from "./readFontProperties.ts";
export { type Declarations, generatorOf, StyleSheets } from "./StyleSheets.ts";
