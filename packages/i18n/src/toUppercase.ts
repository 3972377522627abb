import { type LanguageMark, languageOfText } from "./languageOfText.ts";

/** Converts text to uppercase. In Turkish, the uppercase of "i" has a dot. */
export function toUppercase(text: string, mark?: LanguageMark): string {
  return languageOfText("Latn", mark) === "tr" ? text.toLocaleUpperCase("tr") : text.toUpperCase();
}
