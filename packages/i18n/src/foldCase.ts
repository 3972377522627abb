import { getLocale } from "./locale.ts";

/**
 * Converts a string to lowercase, for comparisons that ignore case. In Turkish, "I" is the uppercase of "ı", and "İ"
 * that of "i".
 */
export function foldCase(text: string, language: string = getLocale()): string {
  return (language === "tr" ? text.replaceAll("I", "ı").replaceAll("İ", "i") : text).toLowerCase();
}

/** Makes the source of a regular expression match any case. Needed because the flag "i" ignores the language. */
export function caseInsensitivePattern(source: string): string {
  const language = getLocale();
  return source.replace(/\p{L}/gu, (letter) => {
    const forms = [letter, letter.toLocaleLowerCase(language), letter.toLocaleUpperCase(language)];
    return `(?:${forms.filter((form) => foldCase(form) === foldCase(letter)).join("|")})`;
  });
}
