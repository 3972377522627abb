export { compareTexts, groupKeyOf, indexKeyOf, isSameText } from "./compareTexts.ts";
export { createMessages } from "./createMessages.ts";
export { digitsLocale, formatDateTime, formatDay, formatTime, KAZAKH_MONTHS } from "./formatDate.ts";
export { type LanguageMark, languageOfText } from "./languageOfText.ts";
export { allowedLocales, getLocale, type Locale, resolveLocale, setLocale } from "./locale.ts";
export { textComparer } from "./textComparer.ts";
export { toCapitals } from "./toCapitals.ts";
