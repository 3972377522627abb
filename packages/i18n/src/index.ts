export { compareTexts, isSameText } from "./compareTexts.ts";
export { createMessages } from "./createMessages.ts";
export { createTextComparer } from "./createTextComparer.ts";
export { createTextFinder, foldText } from "./createTextFinder.ts";
export { caseInsensitivePattern, foldCase } from "./foldCase.ts";
export {
  formatDateTime,
  formatDay,
  formatShortDay,
  formatTime,
  KAZAKH_MONTHS,
  numericDateLocale,
} from "./formatDate.ts";
export { isBritish, type LanguageMark, languageOfText } from "./languageOfText.ts";
export { allowedLocales, dateLocale, getLocale, type Locale, localeTag, resolveLocale, setLocale } from "./locale.ts";
export { toUppercase } from "./toUppercase.ts";
