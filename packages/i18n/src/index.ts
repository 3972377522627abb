export { compareTexts, isSameText } from "./compareTexts.ts";
export { createMessages } from "./createMessages.ts";
export { foldCase, inAnyCase } from "./foldCase.ts";
export { digitsLocale, formatDateTime, formatDay, formatShortDay, formatTime, KAZAKH_MONTHS } from "./formatDate.ts";
export { isBritish, type LanguageMark, languageOfText } from "./languageOfText.ts";
export { allowedLocales, dateLocale, getLocale, type Locale, localeTag, resolveLocale, setLocale } from "./locale.ts";
export { textComparer } from "./textComparer.ts";
export { foldText, textFinder } from "./textFinder.ts";
export { toCapitals } from "./toCapitals.ts";
