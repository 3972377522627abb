import { getLocale } from "./locale.ts";

/**
 * A text in small letters, by which texts are compared regardless of case. Turkish has two letters: "I" is a capital
 * "ı" there, and "İ" a capital "i".
 */
export function foldCase(text: string, language: string = getLocale()): string {
  return (language === "tr" ? text.replaceAll("I", "ı").replaceAll("İ", "i") : text).toLowerCase();
}

/**
 * The source of a regular expression for texts in any case. It does without the flag "i", which knows nothing of
 * languages.
 */
export function inAnyCase(source: string): string {
  const language = getLocale();
  return source.replace(/\p{L}/gu, (letter) => {
    const forms = [letter, letter.toLocaleLowerCase(language), letter.toLocaleUpperCase(language)];
    return `(?:${forms.filter((form) => foldCase(form) === foldCase(letter)).join("|")})`;
  });
}
