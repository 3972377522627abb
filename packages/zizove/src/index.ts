export { type ColorValues, resolveColor, resolveFill, type ThemeColors } from "./model/colors/resolveColor.ts";
export {
  buildFontString,
  defaultFontFamily,
  defaultFontSize,
  defaultTextColor,
  pixelsToPoints,
  pointsToPixels,
} from "./model/fonts/buildFontString.ts";
export { type CharacterStyles, FontString } from "./model/fonts/FontString.ts";
export {
  type FontAttributes,
  type FontStringHolder,
  type FontStringOptions,
  FontStyleResolver,
  fontStyleResolver,
  getFontSizeForDisplay,
} from "./model/fonts/FontStyleResolver.ts";
export { type FontDescription, parseFontSizeString, parseFontString } from "./model/fonts/parseFontString.ts";
export { formatNumber } from "./model/numbering/formatNumber.ts";
export { type RevisionDisplay, RevisionDisplayMode, revisionDisplays } from "./model/revisions/RevisionDisplayMode.ts";
